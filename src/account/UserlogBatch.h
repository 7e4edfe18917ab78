#pragma once

#include <unordered_set>

#include "account/Userlog.h"
#include "core/OrderedMap.h"
#include "engine/base/Json.h"

// What the lines of one request to the server come to: three coins found and five, that is eight; what was picked up
// and dropped again is left out.
class UserlogBatch {
public:
    void Merge(const Userlog& log);

    // The changes, and where the items lie now. Items that only this device knows are announced once: `announced` keeps
    // their ids.
    Json MakeJson(std::unordered_set<std::int64_t>& announced) const;

private:
    using Counts = OrderedMap<ItemKey, int>;
    using Moves = OrderedMap<ItemKey, bool>;

    void Merge(const Userlog::ItemAdd& itemAdd);
    void Merge(const Userlog::ItemDrop& itemDrop);
    void Move(Moves& moves, const ItemKey& key);

    int _addedGold = 0, _addedCrystal = 0, _addedExp = 0, _addedAdvExp = 0, _addedLevel = 0;
    Counts _addedItemKey2Count, _droppedItemKey2Count;  // no item is in both
    Moves _equipItemKey2State, _avatarItemKey2State;    // put on or taken off
};
