/*
 * Keeps the player's marks as lists of item ids in the device's preferences. An ItemMarks object
 * reads both lists once, when it is made, and Apply sets marks from them. The Store methods write
 * from the items themselves and leave an existing object as it was.
 */
#include "account/items/ItemMarks.h"

#include <algorithm>

#include "account/EgoPlayer.h"
#include "account/items/ItemBase.h"
#include "account/items/ItemSlotManager.h"
#include "core/DataError.h"
#include "core/StringHelper.h"
#include "engine/base/Log.h"
#include "engine/files/Preferences.h"

namespace {

std::vector<std::int64_t> StoredMarks(const char* key) {
    try {
        return StringHelper::ParseLongList(engine::Preferences::Current().GetString(EgoPlayer::Instance().OwnKey(key)),
                                           ';');
    } catch (const DataError& error) {
        engine::log::Warning(std::string(key) + " can't be read: " + error.what());
        return {};
    }
}

// Replaces the whole list. A marked item in a bag that isn't passed loses its stored mark, so the
// caller must hand over all bags that may hold one.
template <class IsMarked>
void Store(const char* key, const std::vector<const ItemSlotManager*>& bags, IsMarked isMarked) {
    std::vector<std::int64_t> ids;
    for (const ItemSlotManager* bag : bags)
        for (const auto& slot : bag->Slots())
            if (const auto item = slot->Item(); item && isMarked(*item)) ids.push_back(item->Id());
    engine::Preferences::Current().SetString(EgoPlayer::Instance().OwnKey(key), StringHelper::MakeListString(ids, ';'));
}

}  // namespace

ItemMarks::ItemMarks() : _locked(StoredMarks(LOCKED)), _hidden(StoredMarks(HIDDEN)) {}

// Only adds marks: an item that isn't listed keeps the state it has.
void ItemMarks::Apply(ItemBase& item) const {
    if (std::ranges::find(_locked, item.Id()) != _locked.end()) item.Lock(true);
    if (std::ranges::find(_hidden, item.Id()) != _hidden.end()) item.SetVisible(false);
}

void ItemMarks::StoreLocked(const std::vector<const ItemSlotManager*>& bags) {
    Store(LOCKED, bags, [](const ItemBase& item) { return item.IsLocked(); });
}

void ItemMarks::StoreHidden(const std::vector<const ItemSlotManager*>& bags) {
    Store(HIDDEN, bags, [](const ItemBase& item) { return !item.IsVisible(); });
}
