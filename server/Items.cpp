#include "server/Items.h"

#include <algorithm>

namespace server {

Bag Item::BagOf(Type type) {
    if (type == Type::EQUIPPABLE) return Bag::EB;
    if (type == Type::AVATAR) return Bag::AB;
    return type >= Type::USE && type <= Type::QUEST ? Bag::UB : Bag::NB;
}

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

Items::Items(int slots, const Json& records) : slots(slots) {
    for (const Json& record : records) {
        Place place{.hero = record.value("cd", 0), .slot = record.at("si")};
        EnumFromName(record.at("lo").get<std::string>(), place.bag);
        all.emplace(place, Item::From(record));
    }
}

Json Items::Records() const {
    Json records = Json::array();
    for (const auto& [place, item] : all) records.push_back(item.Record(place));
    return records;
}

Items::All::iterator Items::Find(std::int64_t id) {
    return std::find_if(all.begin(), all.end(), [id](const auto& one) { return one.second.id == id; });
}

std::optional<Place> Items::Free(Bag bag, bool behind) const {
    Place place{.bag = bag};
    const int end = behind ? 2 * slots : slots;
    for (auto next = all.lower_bound(place); place.slot < end; ++place.slot, ++next)
        if (next == all.end() || next->first != place) return place;
    return {};
}

void Items::BringForward() {
    for (const Bag bag : {Bag::EB, Bag::NB, Bag::UB, Bag::AB}) {
        for (auto item = all.lower_bound({.bag = bag, .slot = slots}); item != all.end() && item->first.bag == bag;) {
            const auto free = Free(bag);
            if (!free) break;
            auto moved = all.extract(item++);
            moved.key() = *free;
            all.insert(std::move(moved));
        }
    }
}

}  // namespace server
