#pragma once

#include "actors/actions/ActorAction.h"

// An opened chest throws out what is in it, piece by piece.
class ActorActionDropItem final : public ActorAction {
public:
    MEMBER_ENUM(Phase, int, ITEM_DROP = 0, COMPLETED)
    static constexpr float ITEM_DROP_DELAY = 0.2f;  // seconds between two pieces
    static constexpr int GOLD_PROP_ID = 100200001;
    // Rewards that fit the hero are drawn up to these levels: ordinary ones, and those of crystal boxes.
    static constexpr int SMART_DROP_LIMIT_LEVEL = 15, SMART_DROP_LIMIT_LEVEL_MAX = 50;

    explicit ActorActionDropItem(Actor* owner) : ActorAction(owner, ActionKind::REACTION) {}

    // Throws a piece onto a cell; the dying do the same.
    static void Drop(Actor& owner, const Actor::Loot& loot, GridCell cell);

    bool CanAcceptNextAction(ActionKind) const override { return false; }
    bool CanAcceptNextForceAction() const override { return false; }
    bool ExecuteAction() override;
    void FixedUpdateAction() override;
    void FinishAction() override;
    bool CheckCompleted() override;

private:
    Phase _phase = Phase::ITEM_DROP;
    std::vector<Actor::Loot> _dropItems;
    std::vector<GridCell> _dropCells;
    std::size_t _dropIndex = 0;
    float _itemDropTimeCount = 0;
};
