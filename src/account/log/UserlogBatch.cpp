/*
 * Boils a run of log lines down to one JSON record: sums, net item counts, and what was put on or
 * taken off. Merge has to get the lines in the order in which they happened, because a later line
 * can cancel an earlier one. MakeJson then looks up where the remaining items lie at that moment,
 * so the places it reports are the current ones and not those at the time of logging.
 */
#include "account/log/UserlogBatch.h"

#include <nlohmann/json.hpp>
#include <unordered_map>

#include "account/EgoPlayer.h"
#include "account/items/ItemInstanceInfo.h"
#include "account/log/UserlogManager.h"

namespace {

// The names are picked by the variant's index, so they must keep the order of SubLog's kinds. The
// assertion below checks only their number.
constexpr const char* NAMES[] = {"goldAdd", "crystalAdd", "expAdd",    "advExpAdd",  "levelAdd",
                                 "itemAdd", "itemDrop",   "itemEquip", "avatarEquip"};
static_assert(std::size(NAMES) == std::variant_size_v<Userlog::SubLog>);

// What comes cancels what went, and only the rest counts.
void Net(OrderedMap<ItemKey, int>& to, OrderedMap<ItemKey, int>& opposite, const ItemKey& key, int count) {
    // With 5 in `opposite` and 3 coming, 2 stay there and `to` gets nothing. With 8 coming, the
    // entry is removed and `to` gets 3.
    if (int* before = opposite.Find(key)) {
        const int cancelled = std::min(*before, count);
        count -= cancelled;
        *before -= cancelled;
        if (*before == 0) opposite.Remove(key);
    }
    // A count that was cancelled entirely makes no entry, so no record with zero pieces is sent.
    if (count > 0) to[key] += count;
}

// Where every item of the account lies, by its id.
class Places {
public:
    // The map points straight at the slots, so it holds only while the bags stay as they are.
    // MakeJson builds a new one each time.
    Places() {
        const EgoPlayer& player = EgoPlayer::Instance();
        Add(player.DefaultBag(), "EB");
        Add(player.NormalBag(), "NB");
        Add(player.UseBag(), "UB");
        Add(player.AvatarBag(), "AB");
        for (const auto& hero : player.Heroes()) {
            Add(hero->EquipBag(), "ES", hero->CharId());
            Add(hero->AvatarEquipBag(), "AS", hero->CharId());
        }
    }

    bool Has(const ItemKey& key) const { return _places.contains(key.InstanceId()); }
    // The server's record of it; none, and a word to the developers, when it lies nowhere.
    Json MakeRecord(const ItemKey& key) const {
        const auto found = _places.find(key.InstanceId());
        if (found != _places.end())
            return ItemInstanceInfo::MakeRecord(*found->second.slot, found->second.location, found->second.characterId);
        UserlogManager::DebugError("slot is null");
        return {};
    }

private:
    struct Place {
        const ItemSlot* slot;
        const char* location;
        int characterId;
    };
    void Add(const ItemBag& bag, const char* location, int characterId = 0) {
        // Should an id turn up twice, the place added first wins: the account's bags come before
        // those of the heroes.
        for (const auto& slot : bag.Slots())
            if (!slot->IsEmpty()) _places.try_emplace(slot->Item()->Id(), slot.get(), location, characterId);
    }
    std::unordered_map<std::int64_t, Place> _places;
};

}  // namespace

void UserlogBatch::Merge(const Userlog& log) {
    // Counted before the check below, so a line that is refused there still shows in log_count.
    ++_logCount;
    const auto merge = [&](const auto& line) {
        // Only kinds with a count are checked; putting on or taking off has none and goes straight
        // to its overload.
        if constexpr (requires { line._count; })
            if (line._count <= 0)
                return UserlogManager::DebugError(std::string(NAMES[log.Data().index()]) + "'s count is 0");
        Merge(line);
    };
    std::visit(merge, log.Data());
}

void UserlogBatch::Merge(const Userlog::ItemAdd& log) {
    Net(_addedItemKey2Count, _droppedItemKey2Count, log._key, log._count);
}

void UserlogBatch::Merge(const Userlog::ItemDrop& log) {
    Net(_droppedItemKey2Count, _addedItemKey2Count, log._key, log._count);
    // An item put on and then dropped is reported as dropped only.
    _equipItemKeys.Remove(log._key);
    _avatarItemKeys.Remove(log._key);
}

void UserlogBatch::MergeMove(Keys& moved, const ItemKey& key) {
    // Only a drop that still counts gets in the way. One that merely cancelled an earlier gain has
    // left no entry here.
    if (_droppedItemKey2Count.Has(key))
        return UserlogManager::DebugError("an item was dropped before it was put on: " +
                                          std::to_string(key.InstanceId()));
    moved[key] = true;
}

Json UserlogBatch::MakeJson(std::unordered_set<std::int64_t>& announced) const {
    Json batch = {{"log_count", _logCount}};
    const std::pair<const char*, int> sums[] = {{"added_gold", _addedGold},
                                                {"added_crystal", _addedCrystal},
                                                {"added_exp", _addedExp},
                                                {"added_advexp", _addedAdvExp},
                                                {"added_level", _addedLevel}};
    for (const auto& [name, sum] : sums)
        if (sum > 0) batch[name] = sum;

    const Places places;
    const auto list = [&](const char* name, const auto& items, auto makeRecord) {
        // An empty list leaves its field out of the request altogether.
        if (items.empty()) return;
        Json& records = batch[name] = Json::array();
        for (const auto& [key, value] : items)
            if (Json record = makeRecord(key, value); !record.is_null()) records.push_back(std::move(record));
    };
    list("added_items", _addedItemKey2Count, [&](const ItemKey& key, int count) {
        Json record = places.MakeRecord(key);
        if (record.is_null()) return record;
        record["c"] = count;
        // The id goes into `announced` only if the record calls the item new, as the right side
        // isn't reached otherwise. When a later batch has the same id, the insertion fails and "n"
        // becomes false.
        record["n"] = record["n"] == true && announced.insert(key.InstanceId()).second;
        return record;
    });
    list("dropped_items", _droppedItemKey2Count, [&](const ItemKey& key, int count) {
        // "p" tells whether nothing of the item is left: 4 dropped from a stack of 10 give "c" 4
        // and "p" false.
        return Json{{"c", count},
                    {"ud", key.InstanceId()},
                    {"id", key.DescId()},
                    {"t", EnumName(key.Type())},
                    {"p", !places.Has(key)}};
    });
    const auto place = [&](const ItemKey& key, bool) {
        const Json record = places.MakeRecord(key);
        // Stays null when the item lies nowhere, and `list` then skips it.
        Json moved;
        for (const char* field : {"ud", "lo", "cd", "si"})
            if (const auto found = record.find(field); found != record.end()) moved[field] = *found;
        return moved;
    };
    list("equip_items", _equipItemKeys, place);
    list("avatar_items", _avatarItemKeys, place);
    return batch;
}
