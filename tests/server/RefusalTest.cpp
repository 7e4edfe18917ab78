/*
 * Sends a server a long table of requests that it has to turn down, and checks after each that the
 * reply says no more than that and that the account reads as it did before. The account first gets
 * money and five items, then a snapshot is taken that every case is compared with. Small lambdas
 * build the request bodies around the ids of those items, so that a case shows little more than
 * its lie. The last request comes from a second player and names an item of the first.
 */
#include "server/ServerAccount.h"

namespace refusal_test {

using ServerRefuses = ServerAccount;

// A game that lies about prices, counts, places and what is whose: each is refused, and nothing has changed.
TEST_F(ServerRefuses, WhatIsntThePlayersOrDoesntAddUp) {
    // Enough for the modest prices below, such as 30'000 gold or 20 crystals, so that those cases
    // aren't refused for want of money.
    WinMoney(100'000, 500);
    // The ids are the server's, as the requests have to name them. The ore is a stack of 3, one
    // fewer than the 4 that a craft below claims to use, and the gem's "oc" of 99 is what makes it
    // too much for the sword.
    const std::int64_t sword = Win("EQ", 1112, 1, "EB", 0), other = Win("EQ", 1111, 1, "EB", 1),
                       ore = Win("MA", 41001, 3, "NB", 0), gem = Win("SP", 1000001, 1, "NB", 1, {{"oc", 99}}),
                       ring = Win("EQ", 2611, 1, "EB", 2);
    Player bo = LogIn("bo");
    const std::int64_t nobodys = ring + 1000;
    // Has to come before the snapshot, so that whatever opening the market changes is already in
    // it.
    Done("blackmarket_open", {{"item_indices", Json::array({0})}, {"refresh", false}});
    const Json before = All(), worn = before["inventory_info"].back();

    // The last two fields are the same for each claimed item, so the cases differ in type, id and
    // count alone.
    const auto item = [](const char* type, int id, int count) {
        return Json{{"id", id}, {"t", type}, {"c", count}, {"sc", 99}, {"lo", "NB"}};
    };
    // The count is Json and so can be zero or negative. Where the price isn't the point the cases
    // claim 12 gold apiece: 24 for two of an item that is there once.
    const auto sold = [](std::int64_t id, const Json& count, int gold) {
        return Json{{"sold_items", {{{"ud", id}, {"c", count}, {"p", true}}}}, {"reward_gold", gold}};
    };
    // Copies the snapshot's list and overwrites fields of its first item alone, so that everything
    // else in the request is true.
    const auto sorted = [&](const Json& change) {
        Json items = before["inventory_info"];
        items[0].update(change);
        return Json{{"foreground", true}, {"all_items", items}, {"merged", true}};
    };
    const auto stored = [](std::int64_t id) { return Json{{"target_items", {{{"ud", id}, {"si", 0}, {"lo", "EB"}}}}}; };
    // Chances and level stay the same, so what differs is the material, and in the last of these
    // cases the gold.
    const auto enhanced = [&](std::int64_t target, std::int64_t material, int gold) {
        return Json{{"target_item", {{"ud", target}}},
                    {"material_items", {{{"ud", material}}}},
                    {"target_prob", 1.0},
                    {"additional_prob", 1.0},
                    {"enhance_level", 1},
                    {"need_gold", gold}};
    };
    const auto sockets = [](std::int64_t target, std::int64_t spinel) {
        return Json{{"equipable_item_id", target}, {"spinel_item_id", spinel}};
    };
    const auto decomposed = [](std::int64_t id, const Json& results, int rp) {
        return Json{{"blacksmith", false},
                    {"src_items", {{{"ud", id}, {"c", 1}}}},
                    {"result_items", results},
                    {"need_gold", 3},
                    {"reward_rp", rp}};
    };

    // No case may change the account, so their order doesn't matter. The huge purchase adds up, as
    // 80 x 100'000'000 is 8'000'000'000, but that is beyond 32 bits: cut down to a signed int it
    // would be -589'934'592, a price that anybody could pay. The 41 swords for 3280 gold could be
    // paid for, but a new account has 40 slots. For the same reason slot 40 is one past the end
    // when sorting, as slots count from 0.
    const std::pair<const char*, Json> cases[] = {
        {"items_sell", sold(nobodys, 1, 0)},
        {"items_sell", sold(other, 2, 24)},
        {"items_sell", sold(other, -1, 0)},
        {"items_sell", sold(other, 0, 0)},
        {"items_sell", sold(other, 1, 1'000'000)},
        {"items_sell", {{"sold_items", {{{"ud", other}, {"c", 1}}, {{"ud", other}, {"c", 1}}}}, {"reward_gold", 24}}},
        {"item_buy", {{"need_gold", 0}, {"need_crystal", 0}, {"item", item("EQ", 1111, 1)}}},
        {"item_buy", {{"need_gold", -80}, {"need_crystal", 0}, {"item", item("EQ", 1111, 1)}}},
        {"item_buy", {{"need_gold", 30'000}, {"need_crystal", 0}, {"item", item("EQ", 1153, 1)}}},  // no shop has it
        {"item_buy", {{"need_gold", 80}, {"need_crystal", 0}, {"item", item("XX", 1111, 1)}}},
        {"item_buy", {{"need_gold", 8'000'000'000}, {"need_crystal", 0}, {"item", item("EQ", 1111, 100'000'000)}}},
        {"item_buy", {{"need_gold", 80 * 41}, {"need_crystal", 0}, {"item", item("EQ", 1111, 41)}}},  // no room
        {"item_craft", {{"craft_item", item("EQ", 1112, 1)}, {"material_items", Json::array()}}},
        {"item_craft",
         {{"craft_item", item("EQ", 1112, 1)},
          {"need_gold", 60},
          {"material_items", {item("MA", 41001, 4), item("MA", 42001, 2), item("MA", 44004, 2)}}}},
        {"item_enhance", enhanced(sword, sword, 0)},
        {"item_enhance", enhanced(sword, nobodys, 0)},
        {"item_enhance", enhanced(sword, ore, 0)},
        {"item_enhance", enhanced(sword, worn["ud"], 0)},
        {"item_enhance", enhanced(sword, other, 1)},
        {"items_decompose", decomposed(nobodys, Json::array(), 0)},
        {"items_decompose", decomposed(other, {item("EQ", 1153, 1)}, 0)},
        {"items_decompose", decomposed(other, Json::array(), 1'000'000)},
        {"spinel_push", sockets(sword, gem)},  // it costs more than the sword can bear
        {"spinel_push", sockets(sword, ore)},
        {"spinel_push", sockets(gem, gem)},
        {"spinel_push", sockets(nobodys, gem)},
        {"spinel_pop", sockets(sword, gem)},
        {"inven_sync", sorted({{"ud", nobodys}})},
        {"inven_sync", sorted({{"ud", other}})},
        {"inven_sync", sorted({{"c", 2}})},
        {"inven_sync", sorted({{"si", 1}})},
        {"inven_sync", sorted({{"si", 40}})},
        {"inven_sync", sorted({{"si", -1}})},
        {"inven_sync", sorted({{"lo", "NB"}})},
        {"inven_sync", sorted({{"lo", "ES"}, {"cd", 3}})},
        {"storage_input", stored(nobodys)},
        {"storage_input", stored(worn["ud"])},
        {"storage_output", stored(sword)},
        {"storage_sync", {{"all_items", before["inventory_info"]}, {"merged", false}}},
        {"storage_expand", {{"need_crystal", 1}}},
        {"expand_inven_slot", {{"need_crystal", -10}}},
        {"purchase_portal", {{"need_crystal", 20}, {"kind", 3}}},
        {"gold_buy", {{"level", 1}, {"crystal", 5}, {"gold", 5'000'000}, {"lb_gold", 0}}},
        {"gold_buy", {{"level", 1}, {"crystal", 0}, {"gold", 500}, {"lb_gold", 0}}},
        {"rest", {{"need_gold", 0}}},
        {"resurrect", {{"need_crystal", 0}, {"need_gold", 0}, {"lb_revival", 0}}},
        {"unlock_chain_slot", {{"need_gold", 3000}, {"chain_slot", 3}}},
        {"treasure_box_open",
         {{"need_crystal", 0}, {"boss_type", 0}, {"reward_gold", 9}, {"reward_items", Json::array()}}},
        {"shop_upgrade", {{"shop_id", 1001011}, {"need_gold", 600}, {"material_items", Json::array()}}},
        {"shop_upgrade", {{"shop_id", 4711}, {"need_gold", 0}, {"material_items", Json::array()}}},
        {"recipe_add", {{"recipe_id", 4711}}},
        {"skill_add", {{"character_id", 1}, {"skill_id", 12301014}}},
        {"skill_upgrade",
         {{"character_id", 3}, {"old_skill_id", 12101011}, {"old_skill_level", 1}, {"new_skill_id", 12101014}}},
        {"adv_expup", {{"rp", 1}, {"exp", 134}}},
        {"adv_expup", {{"rp", -1}, {"exp", -134}}},
        {"adv_levelup", {{"adv_level", 1}, {"req_exp", 0}}},
        {"blackmarket_purchase", {{"gold", 0}, {"crystal", 0}, {"index", 0}, {"item", item("EQ", 1153, 1)}}},
        {"blackmarket_purchase", {{"gold", 0}, {"crystal", 0}, {"index", 50}, {"item", item("EQ", 1153, 1)}}},
        {"questboard_complete", {{"quest_id", 3001}, {"gold", 200}, {"crystal", 0}, {"reward_items", Json::array()}}},
        {"mails_receive", {{"mails", {{{"id", 7}}}}}},
        {"mails_receive", {{"mails", {{{"id", 1}, {"reward_item", item("EQ", 1153, 1)}}}}}},
        {"level_clear", {{"dungeon_id", 1}, {"level_id", 10}, {"boss_id", 1}, {"rank", "GOLD"}}},
        {"submit_ranking", {{"type", 5}, {"class", "FIGHTER"}, {"score", 10}}},
        {"login_change", {{"uuid", "bo"}, {"new_login_id", "mine"}}},
        // Only developers may write into their account.
        {"player_sync", {{"gold", 1'000'000}}},
        {"data_all_save", {{"player_info", before["player_info"]}, {"inventory_info", Json::array()}}},
        {"all_reset", {{"fighter_id", 1}, {"archer_id", 2}}},
        {"skill_sync_all", {{"data", Json::array()}}},
        {"record_reset", Json::object()},
        {"all_dungeons_clear", {{"dungeon_infos", Json::array()}}},
    };
    for (const auto& [name, fields] : cases) {
        // The whole reply is compared, so a refusal that also carried items or money would fail
        // here.
        EXPECT_EQ(Do(name, fields), (Json{{"is_success", false}})) << name << " " << fields;
        // Stops at the first change, as all later cases would differ from the snapshot too and
        // hide which request did it.
        ASSERT_EQ(All(), before) << name << " " << fields;
    }
    // An honest sale if al sent it, and the loop has shown that the item is still there, so the
    // sender is all that is wrong.
    EXPECT_EQ(Ask(bo, "items_sell", sold(other, 1, 12))["is_success"], false) << "somebody else's";
}

}  // namespace refusal_test
