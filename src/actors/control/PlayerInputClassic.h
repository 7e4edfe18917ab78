#pragma once

#include "actors/control/PlayerInputStrategy.h"

class Actor;

// Two thumbs: a direction pad, and a button that hits. A tap on somebody makes that one the target of the button.
class PlayerInputClassic final : public PlayerInputStrategy {
public:
    std::shared_ptr<ActorActionBase> ProcessInput() override;
    void ForgetTarget() override;

private:
    std::optional<GridCell> FindTarget(int range) const override;
    void HideController() override;
    void ShowController() override;

    Actor* Target() const;
    void SelectTarget(int range);
    void Mark(Actor& target, int range, bool overwrite);
    void FollowPad();

    engine::Ref<BlockTile> _touchedTile;  // under the finger when it came down
    float _mouseDownTime = 0;             // seconds
    int _targetId = 0;                    // 0: none
    Direction _padDir = Direction::NONE;  // the last one that was pressed
};
