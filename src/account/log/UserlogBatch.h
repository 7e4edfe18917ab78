#pragma once

#include <unordered_set>

#include "account/log/Userlog.h"
#include "core/OrderedMap.h"
#include "engine/base/Json.h"

// What the lines of one request come to: three coins found and five, that is eight; what was picked up and dropped
// again is left out.
class UserlogBatch {
public:
    void Merge(const Userlog& log);

    // The sums, and where the items lie now. An item that only this device knows is announced to the server once:
    // `announced` has the ids of those before.
    Json MakeJson(std::unordered_set<std::int64_t>& announced) const;

private:
    using Counts = OrderedMap<ItemKey, int>;
    using Keys = OrderedMap<ItemKey, bool>;

    void Merge(const Userlog::GoldAdd& log) { _addedGold += log._count; }
    void Merge(const Userlog::CrystalAdd& log) { _addedCrystal += log._count; }
    void Merge(const Userlog::ExpAdd& log) { _addedExp += log._count; }
    void Merge(const Userlog::AdvExpAdd& log) { _addedAdvExp += log._count; }
    void Merge(const Userlog::LevelAdd& log) { _addedLevel += log._count; }
    void Merge(const Userlog::ItemAdd& log);
    void Merge(const Userlog::ItemDrop& log);
    void Merge(const Userlog::ItemEquip& log) { MergeMove(_equipItemKeys, log._key); }
    void Merge(const Userlog::ItemAvatar& log) { MergeMove(_avatarItemKeys, log._key); }
    void MergeMove(Keys& moved, const ItemKey& key);

    int _logCount = 0;
    int _addedGold = 0, _addedCrystal = 0, _addedExp = 0, _addedAdvExp = 0, _addedLevel = 0;
    Counts _addedItemKey2Count, _droppedItemKey2Count;  // no item is in both
    Keys _equipItemKeys, _avatarItemKeys;               // what was put on or taken off
};
