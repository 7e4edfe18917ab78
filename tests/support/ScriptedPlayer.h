#pragma once

#include <deque>
#include <functional>
#include <map>
#include <optional>
#include <string>

#include "core/Grid.h"
#include "data/GridCell.h"
#include "engine/base/Enum.h"
#include "engine/base/Ref.h"

class Actor;
class SceneManagerGame;
class SkillDescriptor;
class StageInstance;

// A plain player of dungeons, floor after floor: goes to the nearest thing that matters, aims its skills at what there
// is to fight and strikes when they rest, pulls, kicks and opens the rest, picks up what falls, gets its breath back
// between fights, takes the stairs down, and goes home when nothing is left to do. It never runs, and never steps
// aside. It has the direction pad, a finger, the buttons of the HUD and the popups, and the back key; nothing else.
//
//   ScriptedPlayer player;                                          on a floor that has been entered
//   EXPECT_EQ(player.Play(), ScriptedPlayer::End::CLEARED) << player.Story();
class ScriptedPlayer {
public:
    // STUCK: the game stood still, or the turns were used up. LEFT: there was nothing to win, or no way to it.
    MEMBER_ENUM(End, int, STUCK = 0, CLEARED, FAILED, LEFT, STOPPED)

    int mostTurns = 2000;
    int resurrections = 1;                             // so often the hero gets up again
    bool spendsCrystals = true;                        // on the boxes that ask for them
    bool wearsFinds = false;                           // looks into its bag between fights
    std::function<void(const StageInstance&)> onTurn;  // after each
    std::function<void(const std::string&)> onMoment;  // worth a picture: every twentieth turn, each popup
    std::function<bool()> until;                       // it stops, and stays where it is, once this holds
    std::function<Direction()> advice;                 // before each turn: where to push the pad; NONE leaves it free
    std::function<float()> frame;                      // plays one in place of its own, and tells how long it took
    engine::Ref<Actor> errand;                         // comes before all else, while there is a way to it
    bool leavesPopups = false;                         // it stops at any, and doesn't answer

    ScriptedPlayer();
    virtual ~ScriptedPlayer() = default;
    End Play();  // until the hero has left the dungeon

    int Turns() const { return _turns; }
    int Floors() const { return _floors; }
    int Deaths() const { return _deaths; }
    float LowestLife() const { return _lowestLife; }  // while a boss fought, from 1 to 0
    std::string Story() const;                        // the last things that it did
    std::string Picture() const;                      // the floor, drawn as text

protected:
    // A thing to go to, or the stairs.
    struct Aim {
        int cost;
        GridCell cell;
        engine::Ref<Actor> actor;
        std::string name;
        int key = 0;
    };

    static constexpr int STAIRS = -1;  // as a key

    // How it goes about things.
    virtual void Arrive(StageInstance& floor);
    virtual bool IsReady(const StageInstance& floor) const;
    virtual bool LetGo() { return false; }          // of the floor, before it touches anything else: whether it had to
    virtual void Look(const StageInstance& floor);  // how far everything is
    virtual bool Knows(GridCell) const { return true; }
    virtual std::optional<Aim> Choose(const StageInstance& floor);
    virtual std::vector<Aim> EverythingOn(const StageInstance& floor);  // that matters
    virtual bool Push(StageInstance& floor, Direction dir);
    virtual bool Recover(StageInstance& floor, const Aim& next);
    virtual bool Fight(StageInstance& floor, const Aim& foe);

    void Frame();
    void Say(std::string what);

    Grid<int> _steps;  // from the hero; -1: there is no way

private:
    StageInstance* Floor() const;

    End HasLeft();
    void Watch(const StageInstance& floor);
    void AnswerPopup();
    void PressBack();

    void Act(StageInstance& floor);
    static std::vector<GridCell> Portals(const StageInstance& floor);
    int StepsTo(const StageInstance& floor, const Actor& actor, GridCell& from) const;
    bool GoTo(StageInstance& floor, const Aim& aim);
    bool Leave(const StageInstance& floor);
    void Wait(StageInstance& floor);

    std::optional<GridCell> BestCell(const StageInstance& floor, const SkillDescriptor& skill) const;
    bool Cast(StageInstance& floor, int button, GridCell cell);

    SceneManagerGame& _manager;
    engine::Ref<StageInstance> _floor;
    engine::Ref<engine::Object> _lastLoss;
    Grid<GridCell> _from;  // where the way comes from
    std::map<int, int> _tries;
    int _turns = 0, _floors = 0, _lastTurn = 0, _waits = 0, _answers = 0, _deaths = 0;
    float _waited = 0, _lowestLife = 1;
    bool _won = false, _fell = false, _recovers = false;
    std::deque<std::string> _story;
};
