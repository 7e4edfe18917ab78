#pragma once

#include "support/ScriptedPlayer.h"
#include "support/Walker.h"

// The same in a hurry: takes the first stairs that it sees, keeps its thumb down, and knows of a floor only what the
// screen has shown. It strikes whoever stands beside it, rests only when half of its life is gone,
// and cares for a room until its doors open.
class HastyPlayer final : public ScriptedPlayer {
public:
    explicit HastyPlayer(Walker::Control control) : _thumb(control) { resurrections = 2; }  // one costs gold

private:
    void Arrive(StageInstance& floor) override;
    bool IsReady(const StageInstance& floor) const override;  // also while the hero walks
    bool LetGo() override;
    void Look(const StageInstance& floor) override;
    bool Knows(GridCell cell) const override { return _seen(cell.x, cell.y); }
    std::optional<Aim> Choose(const StageInstance& floor) override;
    std::vector<Aim> EverythingOn(const StageInstance& floor) override;
    bool Push(StageInstance& floor, Direction dir) override;
    bool Recover(StageInstance& floor, const Aim& next) override;
    bool Fight(StageInstance& floor, const Aim& foe) override;

    bool IsUnknown(const StageInstance& floor, GridCell cell) const;
    void AddUnknown(const StageInstance& floor, std::vector<Aim>& aims) const;  // from where there is more to see

    Walker _thumb;
    Grid<char> _seen;      // of this floor; empty until the first look
    int _goal = 0;         // what it went for last
    int _turnOfThumb = 0;  // in which it moved
    bool _rests = false;
};
