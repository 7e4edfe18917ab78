#include "data/economy/Prices.h"
#include "data/store/TableManager.h"
#include "server/Account.h"
#include "server/Messages.h"

namespace server {

namespace {

// Whole slots, one after another, each into the first that is free on the other side, as the game does it. It may think
// of another slot than the item's: it is told then that it should log in again.
void Carry(const Call& call, Items& from, Items& to, const char* correct) {
    bool same = true;
    for (const Fields& target : call.asked.Objects("target_items")) {
        const auto item = from.Find(call.account.Resolve(target.Long("ud")));
        if (item == from.all.end()) throw Refused("no such item");
        const Place place = item->first;
        if (place.hero || place.bag == Bag::AB) throw Refused("the storage doesn't take this");
        same &= place.slot == target.Int("si");
        const auto free = to.Free(place.bag);
        if (!free) throw Refused("there is no room");
        to.all.emplace(*free, std::move(item->second));
        from.all.erase(item);
    }
    call.reply[correct] = same;
}

void PutIn(const Call& call) { Carry(call, call.account.bags, call.account.storage, "correct_inven"); }
void TakeOut(const Call& call) { Carry(call, call.account.storage, call.account.bags, "correct_storage"); }

void SortStorage(const Call& call) {
    call.account.storage.Rearrange(call.asked.Objects("all_items"), call.account, call.tables, 0);
}

void ExpandStorage(const Call& call) {
    if (call.account.storage.slots >= economy::LARGEST_STORAGE) throw Refused("there is no larger storage");
    call.Pay("need_crystal", "crystal", economy::StoragePrice(call.tables));
    call.account.storage.Expand(economy::EXPAND_STORAGE_SLOT_COUNT);
}

constexpr AccountMessage storageTable[] = {{"storage_input", PutIn},
                                           {"storage_output", TakeOut},
                                           {"storage_sync", SortStorage},
                                           {"storage_expand", ExpandStorage}};

}  // namespace

const std::span<const AccountMessage> storageMessages = storageTable;

}  // namespace server
