/*
 * Places loot on the owner's stage piece by piece, as gold props or item props. Step waits out the
 * delay and drops at most one piece per call, while DropRest drops what is left at once. Both
 * advance the same index, so no piece falls twice.
 */
#include "actors/actions/LootDrop.h"

#include "actors/actions/ActorActionDropItem.h"
#include "core/Well512.h"
#include "engine/Clock.h"
#include "stage/StageInstance.h"

void LootDrop::Setup(Items items, std::vector<GridCell> cells, bool atRandom) {
    _dropItems = std::move(items).value_or(std::vector<Actor::Loot>());
    _dropCells = std::move(cells);
    _atRandom = atRandom;
}

bool LootDrop::Step(Actor& owner) {
    _itemDropTime += engine::Clock::StepLength;
    if (_itemDropTime > ActorActionDropItem::ITEM_DROP_DELAY && _dropIndex < _dropItems.size()) {
        Drop(owner);
        _itemDropTime = 0;
    }
    return _dropIndex < _dropItems.size();
}

void LootDrop::DropRest(Actor& owner) {
    while (_dropIndex < _dropItems.size()) Drop(owner);
}

void LootDrop::Drop(Actor& owner) {
    // The cell must be chosen before the index moves on, since NextCell reads that index.
    const GridCell cell = NextCell(owner);
    const auto& [item, count] = _dropItems[_dropIndex++];
    StageInstance& stage = *owner.CurrentStage();
    if (item.IsGold)
        stage.AddProp(
            {.id = ActorActionDropItem::GOLD_PROP_ID, .capacity = count, .x = cell.x, .y = cell.y, .dir = owner.Dir()});
    else
        stage.AddItemProp(item.Type, item.Id, count, cell.x, cell.y, owner.Dir());
}

GridCell LootDrop::NextCell(const Actor& owner) const {
    // This bound holds for random throws too: with 3 cells and 5 pieces, the last 2 fall at the
    // owner.
    if (_dropIndex >= _dropCells.size()) return owner.Cell();
    return _atRandom ? Well512::Pick(_dropCells) : _dropCells[_dropIndex];
}
