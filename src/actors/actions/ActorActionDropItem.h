#pragma once

#include "actors/actions/ActorAction.h"
#include "actors/actions/LootDrop.h"

// An opened chest throws out what is in it, piece by piece.
class ActorActionDropItem final : public ActorAction {
public:
    static constexpr float ITEM_DROP_DELAY = 0.2f;  // seconds between two pieces
    static constexpr int GOLD_PROP_ID = 100200001;
    // Rewards that fit the hero are drawn up to these levels: ordinary ones, and those of crystal boxes.
    static constexpr int SMART_DROP_LIMIT_LEVEL = 15, SMART_DROP_LIMIT_LEVEL_MAX = 50;

    explicit ActorActionDropItem(Actor* owner) : ActorAction(owner, ActionKind::REACTION) {}

    bool CanAcceptNextAction(ActionKind) const override { return false; }
    bool CanAcceptNextForceAction() const override { return false; }
    bool ExecuteAction() override;
    void FixedUpdateAction() override;
    void FinishAction() override;
    bool CheckCompleted() override;

private:
    LootDrop _loot;
    bool _completed = false;
};
