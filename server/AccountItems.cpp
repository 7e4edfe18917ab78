/*
 * Moves items into and out of an account's bags, and gems out of their sockets. It leans on the
 * order of the map of places: the slots of a bag lie together and what is worn comes behind the
 * bags, so the loops can start and stop by place. Refusals are thrown, some of them after a part
 * is done, and nothing is undone here.
 */
#include <algorithm>

#include "data/store/TableManager.h"
#include "server/Account.h"
#include "server/Fields.h"

namespace server {

void Account::Give(Item item, const TableManager& tables, Json& reply) {
    const Bag bag = ItemDescriptor::BagOf(item.type);
    const int stack = item.Stack(tables);
    const auto tell = [&](const char* list, const Place& place, const Item& there) {
        if (!reply.contains(list)) reply[list] = Json::array();
        reply[list].push_back(there.Record(place));
    };
    for (auto there = bags.all.lower_bound({.bag = bag}); there != bags.all.end() && there->first.bag == bag; ++there) {
        auto& [place, known] = *there;
        if (place.slot >= bags.slots || item.count == 0) break;
        // With stacks of 10, 5 new ones that meet a stack of 7 leave 3 there; the other 2 go on to
        // the next stack or a free slot.
        const int more = std::min(item.count, stack - known.count);
        if (!known.IsLike(item) || more <= 0) continue;
        known.count += more;
        item.count -= more;
        tell("merged_items", place, known);
    }
    while (item.count > 0) {
        const auto place = bags.Free(bag);
        if (!place) throw Refused("the bag is full");
        Item one = item;
        one.id = NewItemId();
        one.count = std::min(item.count, stack);
        item.count -= one.count;
        tell("new_items", *place, one);
        bags.all.emplace(*place, std::move(one));
    }
}

void Account::Take(Item::Type type, int kind, std::int64_t count) {
    if (count < 0) throw Refused("a wrong count");
    // Reduce may erase the item, so `next` has to be past it by then. The loop ends at Bag::ES:
    // what heroes wear isn't taken.
    for (auto next = bags.all.begin(); next != bags.all.end() && next->first.bag < Bag::ES && count > 0;) {
        const auto item = next++;
        if (item->second.type != type || item->second.kind != kind) continue;
        const int taken = static_cast<int>(std::min<std::int64_t>(count, item->second.count));
        count -= taken;
        Reduce(item, taken);
    }
    if (count > 0) throw Refused("not enough materials");
}

Items::All::iterator Account::Own(std::int64_t id, int count) {
    const auto item = bags.Find(Resolve(id));
    if (item == bags.all.end()) throw Refused("no such item");
    if (item->second.count < count) throw Refused("not so many");
    return item;
}

void Account::Reduce(Items::All::iterator item, int count) {
    item->second.count -= count;
    if (item->second.count > 0) return;
    // Sockets hold only ids. The gems themselves would stay in `gems` without any gear.
    for (const Json& gem : item->second.more.value("sp", Json::array()))
        std::erase_if(gems, [&](const Item& one) { return one.id == gem; });
    bags.all.erase(item);
}

Place Account::FreeGem(Item& from, std::int64_t id) {
    const auto gem = std::find_if(gems.begin(), gems.end(), [id](const Item& one) { return one.id == id; });
    const auto place = bags.Free(Bag::NB);
    // Both refusals come before anything moves, so the gem is still in its socket then.
    if (gem == gems.end() || !from.HasGem(id)) throw Refused("no such gem");
    if (!place) throw Refused("the bag is full");
    bags.all.emplace(*place, std::move(*gem));
    gems.erase(gem);
    Json& sockets = from.more["sp"];
    sockets.erase(std::find(sockets.begin(), sockets.end(), id));
    return *place;
}

void Account::FreeGems(Item& from) {
    // A copy, since FreeGem erases from the list itself.
    const Json sockets = from.more.value("sp", Json::array());
    for (const Json& gem : sockets) FreeGem(from, gem);
}

}  // namespace server
