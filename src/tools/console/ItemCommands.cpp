/*
 * Creates items by id, empties bags and passes item searches on. The create commands meet in
 * Create, which uses AddItems to fill the bags and write the user log, then syncs that log and
 * reports from the callback. AddItems is also there for other command files, which must sync for
 * themselves.
 */
#include <algorithm>

#include "account/EgoPlayer.h"
#include "account/items/InventoryManager.h"
#include "account/log/UserlogManager.h"
#include "core/EventManager.h"
#include "core/StringHelper.h"
#include "tools/console/Command.h"
#include "tools/console/ConsolePopup.h"

namespace console {

using Type = ItemDescriptor::ItemType;

bool AddItems(Type type, int id, int count) {
    const auto item = InventoryManager::MakeNewItem(type, id);
    if (!item) return false;
    const EgoPlayer::SlotCounts filled = EgoPlayer::Instance().AddItemLikeServer(item, count);
    // One stack may be spread over several slots, and each filled slot gets its own log entry with
    // the number added there.
    for (const auto& [slot, added] : filled)
        UserlogManager::Instance().AddUserlog(Userlog::ItemAdd(*slot->Item(), added), true);
    return !filled.empty();
}

namespace {

// It counts only as the last word of the line.
int CountAt(const Call& call, std::size_t word) {
    // For "/ci 500 3" word is 2 and there are 3 words, so the count is 3. "/ci 500 3 x" has 4
    // words and gives 1, as do a missing count, a zero and a word that is no number.
    return call.words.size() == word + 1 ? std::max(call.NumberOr(word, 1), 1) : 1;
}

void Create(Type type, int id, int count) {
    if (!AddItems(type, id, count)) return;
    UserlogManager::Instance().SendToSyncUserlog(false, [id] { Say(std::to_string(id) + " item is added."); });
}

void CreateOfType(const Call& call) {
    // Starts as UNKNOWN, so that the type has a defined value even if the word matches none.
    Type type = Type::UNKNOWN;
    StringHelper::StringToEnum(call.words[1], type);
    if (const std::optional<int> id = call.Number(2)) Create(type, *id, CountAt(call, 3));
}

void ClearInventory() {
    // The bags are emptied in the callback, after the pending log has been sent. The skill bag
    // isn't among them, so learned skills stay.
    UserlogManager::Instance().SendToSyncUserlog(false, [] {
        EgoPlayer& player = EgoPlayer::Instance();
        for (ItemBag* bag : {&player.DefaultBag(), &player.NormalBag(), &player.UseBag()}) bag->ClearAllItem();
        player.SendDataAllSave(false, {});
        Say("Clear All Items");
    });
}

// Only raises the event; the search itself is up to whoever listens.
void FindItem(const Call&, int id) {
    EventManager::Instance().DispatchEvent({ConsolePopup::REQUEST_FIND_ITEM, {{"itemId", id}}});
}

constexpr Command ITEM_TABLE[] = {
    {"/ci /createitem", AtLeast(2), Needs::Account,
     [](const Call& call, int id) { Create(Type::EQUIPPABLE, id, CountAt(call, 2)); }},
    {"/csi /createspinelitem", AtLeast(2), Needs::Account,
     [](const Call& call, int id) { Create(Type::SPINEL, id, CountAt(call, 2)); }},
    {"/cti /createtypeitem", AtLeast(3), Needs::Account, CreateOfType},
    {"/createbook", AtLeast(2), Needs::Account, [](const Call&, int id) { Create(Type::SKILL, id, 1); }},
    {"/createquest /createrecipe", AtLeast(2), Needs::Account, [](const Call&, int id) { Create(Type::USE, id, 1); }},
    {"/clearinventory", Any, Needs::Account, ClearInventory},
    {"/fi /finditem", AtLeast(2), Needs::Nothing, FindItem},
};

}  // namespace

const std::span<const Command> itemCommands = ITEM_TABLE;

}  // namespace console
