/*
 * Keeps the items of an account in a map from place to item, and turns them into JSON and back.
 * Item::Asked reads an item as a request describes it, while From and Record read and write the
 * full record with its id. The map's order matters: Free and BringForward walk along a bag slot by
 * slot and need its entries side by side. Slots numbered from the bag's size up lie behind it and
 * hold what isn't in the bag proper.
 */
#include "server/Items.h"

#include <algorithm>

#include "data/store/TableManager.h"
#include "server/Account.h"
#include "server/Fields.h"

namespace server {

Item Item::Asked(const Fields& record, const TableManager& tables) {
    constexpr std::size_t mostPassives = 20;
    Item item{.type = ItemDescriptor::ServerToClientType(record.Text("t", 2, 2)),
              .kind = record.Int("id", 1),
              .count = record.Int("c", 1)};
    // Called for its refusal alone, so an item that the tables don't have stops here.
    item.Desc(tables);
    // Only these names are let through. "en" isn't among them, and "sp" isn't read at all, so a
    // request can't bring its own enhancement or socketed gems.
    if (item.type == Type::EQUIPPABLE)
        item.more["at"] = record.Has("at") ? record.Numbers("at", {"AN", "AX", "DE", "HP", "CR"}) : Json::object();
    if (item.type == Type::SPINEL && record.Has("oc")) item.more["oc"] = record.Int("oc");
    if (record.Has("pa")) item.more["pa"] = record.NumbersById("pa", mostPassives);
    return item;
}

bool Item::IsIn(const TableManager& tables) const { return type != Type::UNKNOWN && tables.FindItem(type, kind); }

const ItemDescriptor& Item::Desc(const TableManager& tables) const {
    if (!IsIn(tables)) throw Refused("there is no such item");
    return *tables.FindItem(type, kind);
}

int Item::Enhancement() const {
    const auto numbers = more.find("at");
    return numbers == more.end() ? 0 : numbers->value("en", 0);
}

bool Item::HasGem(std::int64_t gem) const {
    const auto gems = more.find("sp");
    return gems != more.end() && std::find(gems->begin(), gems->end(), gem) != gems->end();
}

int Item::Stack(const TableManager& tables) const { return std::max(Desc(tables)._stackCount, 1); }

Item Item::From(const Json& record) {
    Item item{.id = record.at("ud"),
              .type = ItemDescriptor::ServerToClientType(record.at("t").get<std::string>()),
              .kind = record.at("id"),
              .count = record.at("c"),
              .more = Json::object()};
    for (const char* name : {"at", "sp", "oc", "pa"})
        if (const auto field = record.find(name); field != record.end()) item.more[name] = *field;
    return item;
}

Json Item::Record(const Place& place) const {
    Json record = {{"ud", id},        {"n", false},
                   {"c", count},      {"t", ItemDescriptor::ClientToServerType(type)},
                   {"id", kind},      {"lo", EnumName(place.bag)},
                   {"si", place.slot}};
    if (place.hero) record["cd"] = place.hero;
    if (more.is_object()) record.update(more);
    return record;
}

Place Place::From(const Json& record) {
    Place place{.hero = record.value("cd", 0), .slot = record.at("si")};
    EnumFromName(record.at("lo").get<std::string>(), place.bag);
    return place;
}

Items::Items(int slots, const Json& records) : slots(slots) {
    for (const Json& record : records) all.emplace(Place::From(record), Item::From(record));
}

Json Items::Records() const {
    Json records = Json::array();
    for (const auto& [place, item] : all) records.push_back(item.Record(place));
    return records;
}

Items::All::iterator Items::Find(std::int64_t id) {
    return std::find_if(all.begin(), all.end(), [id](const auto& one) { return one.second.id == id; });
}

std::optional<Place> Items::Free(Bag bag, int from, int to) const {
    Place place{.bag = bag, .slot = from};
    // Slots and entries advance together, and the first slot without its entry is free: with 0, 1
    // and 3 taken, slot 2 meets the entry of 3 and is returned. The slot numbered to is no longer
    // tried.
    for (auto next = all.lower_bound(place); place.slot < to; ++place.slot, ++next)
        if (next == all.end() || next->first != place) return place;
    return {};
}

void Items::BringForward() {
    for (const Bag bag : {Bag::EB, Bag::NB, Bag::UB, Bag::AB}) {
        for (auto item = all.lower_bound({.bag = bag, .slot = slots}); item != all.end() && item->first.bag == bag;) {
            const auto free = Free(bag);
            if (!free) break;
            // The iterator moves on before its entry is taken out, which would leave it invalid.
            // The new slot lies further forward, so the loop doesn't meet the item again.
            auto moved = all.extract(item++);
            moved.key() = *free;
            all.insert(std::move(moved));
        }
    }
}

void Items::Expand(int more) {
    std::vector<std::pair<Bag, Item>> behind;
    // What lies behind the bag must be lifted out before the bag grows: with 30 slots and 10 more,
    // an item at 30 would otherwise turn up inside. What heroes wear stays where it is.
    std::erase_if(all, [&](auto& one) {
        auto& [place, item] = one;
        if (place.hero || place.slot < slots) return false;
        behind.emplace_back(place.bag, std::move(item));
        return true;
    });
    slots += more;
    for (auto& [bag, item] : behind) all.emplace(*FreeBehind(bag), std::move(item));
}

Place Items::Wanted(const Fields& record, const Item& item, int heroes) const {
    constexpr int wornSlots = 13;
    Bag bag{};
    if (!EnumFromName(record.Text("lo", 2, 2), bag)) throw Refused("no such bag");
    const Bag own = ItemDescriptor::BagOf(item.type);
    if (bag == own) return {.bag = bag, .slot = record.Int("si", 0, slots - 1)};
    if ((own == Bag::EB && bag == Bag::ES) || (own == Bag::AB && bag == Bag::AS))
        return {.bag = bag, .hero = record.Int("cd", 1, heroes), .slot = record.Int("si", 0, wornSlots - 1)};
    throw Refused("a wrong bag");
}

void Items::Rearrange(const std::vector<Fields>& records, const Account& account, const TableManager& tables,
                      int heroes) {
    // Tells how much of each kind may still be handed out, so stacks can be merged or split but
    // their sum can't grow.
    std::map<std::pair<Item::Type, int>, std::int64_t> left;  // by kind, and not yet found again
    for (const auto& [place, item] : all) left[{item.type, item.kind}] += item.count;

    Items sorted(slots, {});
    for (const Fields& record : records) {
        const auto known = Find(account.Resolve(record.Long("ud")));
        if (known == all.end()) throw Refused("no such item, or twice");
        Item item = known->second;
        // A stack may be filled up to its usual size, or keep its count when that is larger
        // already.
        item.count = record.Int("c", 1, std::max(item.count, item.Stack(tables)));
        const Place place = Wanted(record, item, heroes);
        if ((left[{item.type, item.kind}] -= item.count) < 0) throw Refused("more than there was");
        if (!sorted.all.emplace(place, std::move(item)).second) throw Refused("two items in one place");
        // Erased so that the same id isn't found a second time, and so that only what the game
        // didn't name is left for the next loop.
        all.erase(known);
    }
    for (auto& [place, item] : all) {
        std::int64_t& rest = left[{item.type, item.kind}];
        // With stacks of 6 and 4 and the first named as 10, nothing is left and the second
        // vanishes, merged. Had the first been named as 7, the second would keep 3 and go behind
        // the bag.
        item.count = static_cast<int>(std::min<std::int64_t>(item.count, rest));
        rest -= item.count;
        if (item.count == 0) continue;
        // The item's own bag is used even if a hero wore it, so worn things that aren't named come
        // off.
        const auto behind = sorted.FreeBehind(ItemDescriptor::BagOf(item.type));
        if (!behind) throw Refused("no room for what isn't named");
        sorted.all.emplace(*behind, std::move(item));
    }
    all = std::move(sorted.all);
}

}  // namespace server
