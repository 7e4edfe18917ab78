#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "server/Items.h"

struct InitCharacterDescriptor;
class TableManager;

namespace server {

// What the server knows of one player. The JSON trees have the form in which the game reads and writes them.
class Account {
public:
    int id = 0;
    std::int64_t session = 0;  // of the last login
    std::string name;          // empty until the player has chosen one
    std::string address;       // from where the session has last been used
    std::size_t stored = 0;    // how long its state is on the disk

    // Everything else, as it is kept. A player who has nothing yet gets what the tables give at the start.
    void Load(const std::string& state, const TableManager& tables);
    std::string State() const;
    void Start(const TableManager& tables);
    void AddHero(const InitCharacterDescriptor& hero, int id, const TableManager& tables);
    // Tables change, accounts stay. The game relies on what it is told at its start, so it is told nothing that the
    // tables lack: that waits in `own`, and is there again when its record is.
    void FitTo(const TableManager& tables);
    Json Everything() const;  // for the game, at its start

    Json info;                  // "player_info": money, levels, and whatever else is a single value
    Json quests;                // "quest_info"
    Json heroes;                // "characters_info"
    Json records;               // "record_info"
    Json own = Json::object();  // what the game asks for later, or never
    Items bags{0, {}}, storage{0, {}};
    std::vector<Item> gems;  // in the sockets of equipment

    // Amounts of money and the like, by their names in `info`.
    int Amount(std::string_view name) const;
    void Add(std::string_view name, std::int64_t amount);  // stays within what the game can read
    void Earn(std::int64_t gold);                          // which counts for the rankings
    void Pay(std::string_view name, std::int64_t price);   // refused when there isn't so much

    int Level(const TableManager& tables) const;  // by the experience
    int MostDecompositions(const TableManager& tables) const;
    Json& Hero(int id);
    int LastHero() const;  // their ids are 1, 2 …; one that waits is missing

    // Puts it into the bags as the game does: first the stacks that have room are filled, then free slots, in the order
    // of the slots. The reply tells where.
    void Give(Item item, const TableManager& tables, Json& reply);
    void Take(Item::Type type, int kind, std::int64_t count);
    // What lies in the account's bags under this id, or is worn.
    Items::All::iterator Own(std::int64_t id, int count = 1);
    void Reduce(Items::All::iterator item, int count);  // the gems in its sockets go with the last
    // Gems come out of their sockets into the first free slots.
    Place FreeGem(Item& from, std::int64_t gem);
    void FreeGems(Item& from);

    Json& Daily(const char* name);      // null at the beginning of each day
    Json& LastOffer(const char* name);  // what Daily had: who looks at it at midnight still sees it
    void ForgetBossRun();               // the one that waits to be gone on with
    Json Outfits() const;               // what the heroes wear, for others to see

    // The game numbers the items that it makes, and calls them so until it knows the server's id. A name is kept as
    // long as its item.
    std::int64_t NewItemId();
    void Rename(std::int64_t made, std::int64_t id);
    std::int64_t Resolve(std::int64_t id) const;
    void ForgetNames();
    void ForgetNamesOfTheGone();
};

}  // namespace server
