/*
 * Puts gems into the sockets of an item and takes them out again, for gold. A socketed gem is
 * recorded in two places that must agree: the gem itself lies in account.gems, and the item's "sp"
 * list holds its id. Push moves it there from the bags once CheckRoom has passed, and Pop hands it
 * to FreeGem for the way back.
 */
#include <algorithm>

#include "data/economy/EnhancedGear.h"
#include "data/economy/EquippableItemDescriptor.h"
#include "data/economy/SpinelItemDescriptor.h"
#include "data/store/TableManager.h"
#include "server/Account.h"
#include "server/Messages.h"

namespace server {

namespace {

const SpinelItemDescriptor& Gem(const Call& call, const Item& item) {
    const auto* desc = item.type == Item::Type::SPINEL ? call.tables.FindSpinelItem(item.kind) : nullptr;
    if (!desc) throw Refused("this is no gem");
    return *desc;
}

// Whether the item has a socket for one more, and can bear what all its gems cost together.
void CheckRoom(const Call& call, const Item& item, const Item& gem) {
    const auto* desc = call.tables.FindEquippableItem(item.kind);
    if (item.type != Item::Type::EQUIPPABLE || !desc) throw Refused("this has no sockets");
    if (!Gem(call, gem).HasMountKind(desc->_kind)) throw Refused("the gem doesn't fit");

    const EnhancedGear gear(call.tables, *desc, item.Enhancement());
    // With 10 to spend, a gem of 5 in place and a new one of 4, 1 is left and it fits; a new one
    // of 6 gives -1. A gem without "oc" costs nothing.
    int sockets = gear.Sockets(), cost = gear.OptionCost() - gem.more.value("oc", 0);
    for (const Item& other : call.account.gems) {
        if (!item.HasGem(other.id)) continue;
        --sockets;
        cost -= other.more.value("oc", 0);
        // Category 0 never clashes, so several such gems can share an item.
        const int category = Gem(call, gem)._category;
        if (category && category == Gem(call, other)._category) throw Refused("there is such a gem already");
    }
    if (sockets < 1 || cost < 0) throw Refused("no room for the gem");
}

void Push(const Call& call) {
    Account& account = call.account;
    const auto item = account.Own(call.asked.Long("equipable_item_id"));
    const auto gem = account.Own(call.asked.Long("spinel_item_id"));
    CheckRoom(call, item->second, gem->second);
    account.Pay("gold", Gem(call, gem->second)._mountPrice);
    // The id is read before the gem is moved from, and the emptied entry is erased last. CheckRoom
    // has made sure that item and gem are of different types, so they can't be the same entry.
    item->second.more["sp"].push_back(gem->second.id);
    account.gems.push_back(std::move(gem->second));
    account.bags.all.erase(gem);
}

void Pop(const Call& call) {
    Account& account = call.account;
    const auto item = account.Own(call.asked.Long("equipable_item_id"));
    const std::int64_t id = call.asked.Long("spinel_item_id");
    const auto gem =
        std::find_if(account.gems.begin(), account.gems.end(), [id](const Item& one) { return one.id == id; });
    if (gem == account.gems.end() || !item->second.HasGem(id)) throw Refused("no such gem");
    account.Pay("gold", Gem(call, *gem)._removePrice);
    call.reply["nb_index"] = account.FreeGem(item->second, id).slot;
}

constexpr AccountMessage gemTable[] = {{"spinel_push", Push}, {"spinel_pop", Pop}};

}  // namespace

const std::span<const AccountMessage> gemMessages = gemTable;

}  // namespace server
