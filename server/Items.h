#pragma once

#include <cstdint>
#include <map>
#include <nlohmann/json.hpp>
#include <optional>
#include <vector>

#include "data/economy/ItemDescriptor.h"
#include "engine/base/Json.h"

class TableManager;

namespace server {

class Account;
class Fields;

using Bag = ItemDescriptor::Bag;  // materials are looked for in their order

// Where an item lies. No two lie in one place.
struct Place {
    Bag bag = Bag::NB;
    int hero = 0;  // who wears it; 0 in the account's own bags
    int slot = 0;
    static Place From(const Json& record);
    auto operator<=>(const Place&) const = default;
};

struct Item {
    using Type = ItemDescriptor::ItemType;

    // One that the game has made, or wants to have: its kind must stand in the tables. It has no id yet.
    static Item Asked(const Fields& record, const TableManager& tables);
    // A record as the game reads and writes it. What makes this item differ from others of its kind stands in `more`:
    // "at", "sp", "oc", "pa".
    static Item From(const Json& record);
    Json Record(const Place& place) const;

    bool IsIn(const TableManager& tables) const;
    const ItemDescriptor& Desc(const TableManager& tables) const;  // refused when it isn't
    int Stack(const TableManager& tables) const;  // how many lie in one slot
    int Enhancement() const;
    bool HasGem(std::int64_t gem) const;
    bool IsLike(const Item& other) const { return type == other.type && kind == other.kind; }

    std::int64_t id = 0;
    Type type = Type::UNKNOWN;
    int kind = 0;  // the id of its record in the tables
    int count = 1;
    Json more = Json::object();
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
    // The first slot that is free.
    std::optional<Place> Free(Bag bag) const { return Free(bag, 0, slots); }
    // A bag has as many slots again, behind those that the game shows. What it doesn't know of waits there for its next
    // start, when it comes forward as far as there is room.
    std::optional<Place> FreeBehind(Bag bag) const { return Free(bag, slots, 2 * slots); }
    void BringForward();
    void Expand(int more);

    // Where the game says that this item lies: refused when nothing of its kind can lie there, or there is no such
    // place. A storage has no heroes.
    Place Wanted(const Fields& record, const Item& item, int heroes) const;
    // The game has sorted everything: other places, and stacks put together. No more may come out than there was; what
    // it doesn't name waits behind.
    void Rearrange(const std::vector<Fields>& records, const Account& account, const TableManager& tables, int heroes);

private:
    std::optional<Place> Free(Bag bag, int from, int to) const;
};

}  // namespace server
