/*
 * Answers what a game reports from its dungeons: entering, saving a boss run, resurrection, the
 * daily crystal box and cleared levels. The game names prices and results itself; prices and
 * levels are checked against the tables, and a mismatch raises Refused. What passes changes
 * call.account, and call.reply carries the answer. FreeBox and OpenBox share the account's daily
 * "box" entry, and ClearLevel keeps the best rank for each boss.
 */
#include <algorithm>

#include "data/economy/Prices.h"
#include "data/store/TableManager.h"
#include "data/world/DungeonDescriptor.h"
#include "data/world/DungeonLevelDescriptor.h"
#include "data/world/WorldDescriptor.h"
#include "server/Account.h"
#include "server/Accounts.h"
#include "server/Messages.h"

namespace server {

namespace {

void Enter(const Call& call) {
    constexpr int bossRun = 2, rulerOfMine = 3, mostModes = 10;
    const int mode = call.asked.Int("mode", 0, mostModes);
    // A boss run that isn't continued starts without what SaveBossRun had stored.
    if (mode == bossRun && !call.asked.Bool("continuing")) call.account.ForgetBossRun();
    if (mode != rulerOfMine) return;
    // The best players stand there as they are dressed.
    call.reply["best_ranking"] = Json::array();
    // Week 0 is the ranking of all time, and Best() gives ten players unless told otherwise.
    for (const Accounts::Score& best : call.accounts.Best(adventureBoard, 0)) {
        Json player = call.accounts.Outfits(best.player);
        player["name"] = best.name;
        call.reply["best_ranking"].push_back(std::move(player));
    }
}

void SaveBossRun(const Call& call) {
    constexpr std::size_t mostBuffs = 100;
    const std::vector<int> buffs = call.asked.Ints("buff_ids", mostBuffs);
    for (const auto& [saved, field] : {std::pair("bossrun_start_floor_id", "floor_id"),
                                       {"bossrun_saved_char_id", "char_id"},
                                       {"bossrun_saved_score", "score"},
                                       {"bossrun_saved_hp", "hp"}})
        call.account.info[saved] = call.asked.Int(field);
    call.account.info["bossrun_saved_buff_ids"] = buffs;
}

// The price rises with each time on one floor, which the server doesn't see: any of them is accepted.
void Resurrect(const Call& call) {
    const economy::Price asked{call.asked.Int("need_gold"), call.asked.Int("need_crystal")};
    const auto price = [&, level = call.account.Level(call.tables)](int times) {
        return economy::ResurrectionPrice(call.tables, level, times);
    };
    // Tries the first time, the second and so on. Two equal prices in a row count as the top,
    // where the search gives up; without that, a wrong price would keep it running. Were the
    // prices 10, 20, 30, 30, then 30 would pass at the third try, while 25 would be refused there.
    for (int times = 1; price(times) != asked; ++times)
        if (price(times) == price(times + 1)) throw Refused("a wrong price");
    call.account.Pay("crystal", asked.crystal);
    call.Pay("need_gold", "gold", asked.gold);
    call.account.Add("lb_revival", 1);
}

// One crystal box a day is free.
void FreeBox(const Call& call) { call.reply["free"] = call.account.Daily("box").empty(); }

void OpenBox(const Call& call) {
    constexpr std::size_t mostItems = 5;
    const int price = call.asked.Int("need_crystal");
    if (!economy::IsTreasureBoxPrice(call.tables, price)) throw Refused("a wrong need_crystal");

    Json& opened = call.account.Daily("box");
    call.reply["free"] = opened.empty();
    if (!opened.empty()) call.account.Pay("crystal", price);
    // Any entry makes "box" non-empty, which is what marks today's free box as used. So the reply
    // and the payment above must look at it first.
    opened["free"] = false;
    call.account.Earn(call.asked.Int("reward_gold"));
    const auto items = call.asked.Objects("reward_items");
    if (items.size() > mostItems) throw Refused("a wrong reward_items");
    for (const Fields& item : items) call.account.Give(Item::Asked(item, call.tables), call.tables, call.reply);
}

Json& FindOrAdd(Json& list, const char* key, int id) {
    const auto found = std::find_if(list.begin(), list.end(), [&](const Json& one) { return one[key] == id; });
    // A list that doesn't exist yet is a null Json, which emplace_back turns into an array. The
    // reference holds only until the list grows again.
    return found == list.end() ? list.emplace_back(Json{{key, id}}) : *found;
}

void ClearLevel(const Call& call) {
    constexpr std::string_view ranks[] = {"NONE", "BRONZE", "SILVER", "GOLD"};
    // The place in `ranks` is the height, from 0 for NONE to 3 for GOLD; an unknown word gives the
    // end and is refused below.
    const auto height = [&](const std::string& rank) { return std::find(std::begin(ranks), std::end(ranks), rank); };
    const int dungeon = call.asked.Int("dungeon_id"), level = call.asked.Int("level_id"),
              boss = call.asked.Int("boss_id");
    const std::string rank = call.asked.Text("rank", 1, 10);
    const DungeonDescriptor* place = call.tables.World()._dungeons.Find(dungeon);
    if (!place || !place->_levelDict.Has(level) || height(rank) == std::end(ranks))
        throw Refused("there is no such level");

    // Missing steps are made on the way: a first SILVER against boss 7 on level 2 of dungeon 4
    // leaves {"dd": 4, "lv": [{"id": 2, "tr": [{"boss_id": 7, "rank": "SILVER"}]}]}.
    Json& trophies = FindOrAdd(FindOrAdd(call.account.records, "dd", dungeon)["lv"], "id", level)["tr"];
    Json& trophy = FindOrAdd(trophies, "boss_id", boss);
    // A rank only rises: BRONZE after SILVER compares 2 < 1 and changes nothing. The reply still
    // names the rank just reached, not the best.
    if (!trophy.contains("rank") || height(trophy["rank"]) < height(rank)) trophy["rank"] = rank;
    call.reply.update({{"dungeon_id", dungeon}, {"level_id", level}, {"boss_id", boss}, {"rank", rank}});
}

constexpr AccountMessage dungeonTable[] = {
    {"enter_level", Enter},          {"bossrun_save", SaveBossRun},  {"resurrect", Resurrect},
    {"treasure_box_ready", FreeBox}, {"treasure_box_open", OpenBox}, {"level_clear", ClearLevel},
};

}  // namespace

const std::span<const AccountMessage> dungeonMessages = dungeonTable;

}  // namespace server
