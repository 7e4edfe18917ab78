#pragma once

#include <cstdint>
#include <map>
#include <nlohmann/json.hpp>
#include <optional>

#include "data/economy/ItemDescriptor.h"
#include "engine/base/Json.h"

namespace server {

// The bags of an account, or of its storage, by what they hold; then what a hero wears. Materials are looked for in
// this order.
ENUM(Bag, int, EB, NB, UB, AB, ES, AS)

// Where an item lies. No two lie in one place.
struct Place {
    Bag bag = Bag::NB;
    int hero = 0;  // who wears it; 0 in the account's own bags
    int slot = 0;
    auto operator<=>(const Place&) const = default;
};

struct Item {
    using Type = ItemDescriptor::ItemType;

    static Bag BagOf(Type type);

    // A record as the game reads and writes it. What makes this item differ from others of its kind stands in `more`:
    // "at", "sp", "oc", "pa".
    static Item From(const Json& record);
    Json Record(const Place& place) const;

    std::int64_t id = 0;
    Type type = Type::UNKNOWN;
    int kind = 0;  // the id of its record in the tables
    int count = 1;
    Json more;
};

// What lies in the bags of an account, or in its storage.
class Items {
public:
    using All = std::map<Place, Item>;
    static constexpr std::int64_t firstId = 1LL << 31;  // the game numbers what it makes itself from 1 on

    Items(int slots, const Json& records);
    Json Records() const;

    int slots;  // of each bag
    All all;

    All::iterator Find(std::int64_t id);
    // The first slot that is free. A bag has room for as many again behind those that the game shows: there lies what
    // the game says it has put where something else lies.
    std::optional<Place> Free(Bag bag, bool behind = false) const;
    // Brings what lies behind to the front, as far as there is room.
    void BringForward();
};

}  // namespace server
