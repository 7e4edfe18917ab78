/*
 * Lets a game overwrite what its account holds: the values, the items, the records, or nearly
 * everything at once. Each handler takes a Call, changes call.account in place and puts what the
 * game must learn into call.reply. SetPlayer and SetAll share SetValues; they differ in where the
 * values stand in the request. The table at the end ties each message name to its handler.
 */
#include "data/store/TableManager.h"
#include "data/world/WorldDescriptor.h"
#include "server/Account.h"
#include "server/Messages.h"

namespace server {

namespace {

// The values that the console can set, all at once.
void SetValues(Account& account, const Fields& asked, const TableManager& tables) {
    constexpr std::size_t most = 1000;
    constexpr int mostSlots = 1000;
    // A field that the request leaves out keeps its present amount.
    for (const char* value : {"gold", "crystal", "rp", "exp", "adv_level", "adv_exp", "decompose_count", "lb_gold",
                              "lb_rp", "lb_craft", "lb_revival", "lb_boss", "lb_puzzle"})
        account.info[value] = asked.IntOr(account.Amount(value), value);
    // Not taken from the request: the account works it out, and only after the loop has stored the
    // new values.
    account.info["level"] = account.Level(tables);
    account.info["last_decompose_tick"] = asked.Long("last_decompose_tick");
    account.info["shop_levels"] = asked.NumbersById("shop_levels", most);
    account.info["recipe_ids"] = asked.Ints("recipe_ids", most);
    account.bags.slots = asked.Int("inven_slot_count", 1, mostSlots);
}

void SetPlayer(const Call& call) { SetValues(call.account, call.asked, call.tables); }

// All items but costumes in their bag, which the game leaves out. It may name some that it has made itself.
void SetAll(const Call& call) {
    Account& account = call.account;
    SetValues(account, call.asked.Object("player_info"), call.tables);
    // Copied before the bags are emptied, because the "sp" of known items is looked up in it
    // below.
    const Items before = account.bags;
    std::erase_if(account.bags.all, [](const auto& one) { return one.first.bag != Bag::AB; });
    for (const Fields& record : call.asked.Objects("inventory_info")) {
        const std::int64_t id = record.Long("ud");
        Item item = Item::Asked(record, call.tables);
        if (record.Bool("n")) {
            item.id = account.NewItemId();
            account.Rename(id, item.id);
            // Tells the game which number its own item has now: if it sent "ud" 7 and the account
            // gave 5001, the reply holds "7": 5001.
            call.reply["newly_saved_item"][std::to_string(id)] = item.id;
        } else {
            item.id = account.Resolve(id);
        }
        if (item.type == Item::Type::EQUIPPABLE && record.Object("at").Has("en"))
            item.more["at"]["en"] = record.Object("at").Int("en");
        // The "sp" comes from the item held before, whatever the request says. The search goes by
        // id, as the item may have moved to another place. The check with contains() is needed,
        // for a constant Json can't be asked for a missing key.
        for (const auto& [place, known] : before.all)
            if (known.id == item.id && known.more.contains("sp")) item.more["sp"] = known.more["sp"];
        // Two records that want the same place don't add up: the later one replaces the earlier.
        account.bags.all.insert_or_assign(account.bags.Wanted(record, item, account.LastHero()), std::move(item));
    }
}

// What the game resets, and no more: the storage, the slots, the portals, the records and the adventure level stay.
void Reset(const Call& call) {
    Account& account = call.account;
    // A copy that is started anew, so that the parts to reset can be taken from it one by one
    // while the account keeps the others.
    Account fresh = account;
    fresh.Start(call.tables);
    for (const char* value : {"rp", "level", "exp", "recipe_ids", "shop_levels"})
        account.info[value] = fresh.info[value];
    for (const auto& [value, amount] :
         {std::pair("gold", 1000), {"crystal", 0}, {"decompose_count", 10}, {"chain_slot", 2}})
        account.info[value] = amount;
    account.quests = std::move(fresh.quests);
    account.heroes = std::move(fresh.heroes);
    account.own = std::move(fresh.own);  // which has numbered the new weapons
    account.own.erase("waiting");
    // This ends only because Reduce removes an entry whose whole count is taken. The old items
    // must all be gone before the fresh ones move in.
    for (auto& items = account.bags.all; !items.empty();) account.Reduce(items.begin(), items.begin()->second.count);
    account.bags.all = std::move(fresh.bags.all);
    call.reply["new_items"] = account.bags.Records();
}

void ForgetRecords(const Call& call) { call.account.records = Json::array(); }

void ClearAllDungeons(const Call& call) {
    constexpr std::size_t most = 1000;
    // Built apart and stored at the end, so a request that is refused halfway leaves the old
    // records in place. Dungeon 3 with levels 1 and 2 becomes {"dd": 3, "lv": [{"id": 1, "tr":
    // []}, {"id": 2, "tr": []}]}. Dungeons that aren't named lose their records.
    Json records = Json::array();
    for (const Fields& dungeon : call.asked.Objects("dungeon_infos")) {
        Json levels = Json::array();
        for (const int level : dungeon.Ints("level_ids", most))
            levels.push_back({{"id", level}, {"tr", Json::array()}});
        records.push_back({{"dd", dungeon.Int("id")}, {"lv", std::move(levels)}});
    }
    call.reply["record"] = call.account.records = std::move(records);
}

constexpr AccountMessage developerTable[] = {{"player_sync", SetPlayer, true},
                                             {"data_all_save", SetAll, true},
                                             {"all_reset", Reset, true},
                                             {"record_reset", ForgetRecords, true},
                                             {"all_dungeons_clear", ClearAllDungeons, true}};

}  // namespace

const std::span<const AccountMessage> developerMessages = developerTable;

}  // namespace server
