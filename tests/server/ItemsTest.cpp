/*
 * Checks where things end up when they are bought, crafted, taken apart, improved, stored or
 * sorted. A test first wins items into chosen slots, then sends the game's messages and compares
 * the replies, and often the listing from Lies, with what the rules give. In short, stacks are
 * filled first, and the rest takes the lowest free slot. The constructor provides gold and crystal
 * beforehand, so that the purchases and the work can be paid for.
 */
#include <gmock/gmock.h>

#include "server/ServerAccount.h"

namespace items_test {

using testing::StartsWith;

// What the game asks for at a shop, a forge or a store. It puts things into the same slots itself, so the server must
// choose them exactly so.
class ServerItems : public ServerAccount {
protected:
    ServerItems() { WinMoney(100'000, 500); }

    // No slot is named: choosing one is the server's part.
    static Json Asked(const char* type, int id, int count) {
        return {{"id", id}, {"t", type}, {"c", count}, {"sc", 99}, {"lo", "NB"}};
    }
    Json BuyDust(int count, int crystal) {
        return Done("item_buy", {{"need_gold", 0}, {"need_crystal", crystal}, {"item", Asked("MA", 50001, count)}});
    }
    // Gives a copy of the item, or null when it isn't in the inventory, so a test can compare with
    // nullptr to see that it is gone.
    Json Find(std::int64_t id) {
        const Json items = All()["inventory_info"];
        for (const Json& item : items)
            if (item["ud"] == id) return item;
        return nullptr;
    }
};

TEST_F(ServerItems, FillStacksAndThenFreeSlots) {
    Win("MA", 50001, 95, "NB", 1);
    Win("MA", 41001, 1, "NB", 2);
    const Json reply = BuyDust(20, 80);
    // 95 and 4 make the full stack of 99. The other 16 of the 20 go into slot 0, the lowest that
    // is free.
    EXPECT_EQ(reply["merged_items"][0]["c"], 99);
    EXPECT_EQ(reply["merged_items"][0]["si"], 1);
    EXPECT_EQ(reply["new_items"][0]["c"], 16);
    EXPECT_EQ(reply["new_items"][0]["si"], 0);
    EXPECT_EQ(Info("crystal"), 50 + 500 - 80);
    // The reply was lost: the game asks again, and has bought once.
    EXPECT_EQ(Ask(al, "item_buy", Json::object(), al.pindex - 1), reply);
    EXPECT_THAT(Lies(), StartsWith("NB 0: 50001 x 16\nNB 1: 50001 x 99\nNB 2: 4"));
}

TEST_F(ServerItems, AreMadeOfTheirMaterials) {
    Win("MA", 41001, 4, "NB", 0);
    Win("MA", 42001, 5, "NB", 1);
    Win("MA", 44004, 2, "NB", 2);
    Json knife = Asked("EQ", 1112, 1);
    knife["at"] = {{"AN", 5}, {"AX", 7}};
    const Json materials = {{{"t", "MA"}, {"id", 41001}, {"c", 4}},
                            {{"t", "MA"}, {"id", 42001}, {"c", 2}},
                            {{"t", "MA"}, {"id", 44004}, {"c", 2}}};
    const Json made = Done("item_craft", {{"craft_item", knife}, {"need_gold", 60}, {"material_items", materials}});
    const std::int64_t id = made["new_items"][0]["ud"];
    // 5 less 2 leaves 3 of 42001. The other two stacks are used up, so slots 0 and 2 are free for
    // what follows.
    EXPECT_THAT(Lies(), StartsWith("EB 0: 1112 x 1\nNB 1: 42001 x 3\nE"));

    // A gem in its socket. Taken apart, the knife gives the gem back first, and then what it was made of.
    const std::int64_t gem = Win("SP", 1000001, 1, "NB", 0, {{"oc", 3}, {"pa", {{"1012", 2.5}}}});
    const Json sockets = {{"equipable_item_id", id}, {"spinel_item_id", gem}};
    Done("spinel_push", sockets);
    // A gem in a socket is kept in a list of its own with its properties, and the knife names it
    // by its id.
    EXPECT_EQ(All()["tessaron_info"][0]["pa"], (Json{{"1012", 2.5}}));
    EXPECT_EQ(Find(id)["sp"], Json::array({gem}));
    EXPECT_EQ(Done("spinel_pop", sockets)["nb_index"], 0);
    Done("spinel_push", sockets);
    Done("items_decompose", {{"blacksmith", true},
                             {"src_items", {{{"ud", id}, {"c", 1}}}},
                             {"result_items", {Asked("MA", 41001, 2)}},
                             {"need_gold", 6},
                             {"reward_rp", 5}});
    // Slot 0 shows the order: given out first, the material would have taken it, and the gem would
    // be in slot 2.
    EXPECT_THAT(Lies(), StartsWith("NB 0: 1000001 x 1\nNB 1: 42001 x 3\nNB 2: 41001 x 2\nES 4: "));
    EXPECT_EQ(All()["tessaron_info"], Json::array());
    EXPECT_EQ(Info("rp"), 5);
    EXPECT_EQ(Info("decompose_count"), 9);
}

TEST_F(ServerItems, GiveAsManyResearchPointsAsHeroesGetOutOfThem) {
    const auto thorough = [](double factor) { return Json{{"cd", 1}, {"pa", {{"1222", factor}}}}; };
    const std::int64_t knife = Win("EQ", 1112, 1, "EB", 0);
    // The knife gave 5 in the test before, so 25 is five times as much. A refusal must leave it
    // whole, as the same knife is offered three times.
    const auto givesFiveTimesItsOwn = [&] {
        return Do("items_decompose", {{"blacksmith", true},
                                      {"src_items", {{{"ud", knife}, {"c", 1}}}},
                                      {"result_items", Json::array()},
                                      {"need_gold", 6},
                                      {"reward_rp", 25}})["is_success"];
    };
    EXPECT_EQ(givesFiveTimesItsOwn(), false);
    // Ring and gem carry the same property, 3.4 and 2.6. The ring alone isn't enough; the claim
    // passes once the gem sits in it, which makes 6.0 together.
    const std::int64_t ring = Win("EQ", 2611, 1, "ES", 9, thorough(3.4));
    EXPECT_EQ(givesFiveTimesItsOwn(), false);
    const std::int64_t gem = Win("SP", 3000003, 1, "NB", 0, thorough(2.6));
    Done("spinel_push", {{"equipable_item_id", ring}, {"spinel_item_id", gem}});
    EXPECT_EQ(givesFiveTimesItsOwn(), true);
}

TEST_F(ServerItems, GetBetterWithOthersOfTheirKind) {
    const std::int64_t sword = Win("EQ", 1111, 1, "EB", 0), other = Win("EQ", 1111, 1, "EB", 1);
    const Json reply = Done("item_enhance", {{"target_item", {{"ud", sword}}},  // the first level never fails
                                             {"material_items", {{{"ud", other}}}},
                                             {"target_prob", 0.0},
                                             {"additional_prob", 0.0},
                                             {"enhance_level", 1},
                                             {"need_gold", 15}});
    EXPECT_EQ(reply["enhance_success"], true);
    EXPECT_EQ(Find(sword)["at"]["en"], 1);
    EXPECT_EQ(Find(other), nullptr);
}

TEST_F(ServerItems, GoIntoTheStorageAndComeBack) {
    const std::int64_t ore = Win("MA", 41001, 4, "NB", 5), sword = Win("EQ", 1111, 1, "EB", 3);
    // Both ways name the slots in which the things lay at the start, 3 and 5. In the storage each
    // lies in slot 0 of its part, so on the way back the named slots don't fit.
    const auto carry = [&](const char* message) {
        return Do(message, {{"target_items",
                             {{{"ud", sword}, {"si", 3}, {"lo", "EB"}}, {{"ud", ore}, {"si", 5}, {"lo", "NB"}}}}});
    };
    EXPECT_EQ(carry("storage_input")["correct_inven"], true);
    EXPECT_EQ(Lies("storage_info"), "EB 0: 1111 x 1\nNB 0: 41001 x 4\n");
    EXPECT_EQ(carry("storage_output")["correct_storage"], false) << "the game thinks of other slots, but it is done";
    EXPECT_THAT(Lies(), StartsWith("EB 0: 1111 x 1\nNB 0: 41001 x 4\n"));
}

TEST_F(ServerItems, AreSortedAndPutTogether) {
    const std::int64_t first = Win("MA", 41001, 60, "NB", 7), second = Win("MA", 41001, 70, "NB", 3);
    Win("MA", 41002, 5, "NB", 1);
    Json items = All()["inventory_info"];
    const auto at = [&](std::int64_t id) {
        return std::find_if(items.begin(), items.end(), [id](const Json& item) { return item["ud"] == id; });
    };
    // 60 and 70 are 130, which the game puts together as 99 and 31. The sum is the same, and the
    // server takes this arrangement over.
    at(first)->update({{"si", 0}, {"c", 99}});
    at(second)->update({{"si", 2}, {"c", 31}});
    Done("inven_sync", {{"foreground", true}, {"all_items", items}, {"merged", true}});
    EXPECT_THAT(Lies(), StartsWith("NB 0: 41001 x 99\nNB 1: 41002 x 5\nNB 2: 41001 x 31\n"));

    // What the game forgets isn't lost, even if a hero wears it. It waits behind the others until the game starts
    // again.
    items.erase(at(second));
    ASSERT_EQ(items.back()["lo"], "ES");
    // What a hero wore is last in the list. Left out of the next message, it has to turn up in the
    // bag, in slot 0 of EB.
    const std::string worn = "EB 0: " + items.back()["id"].dump() + " x 1\n";
    items.erase(items.size() - 1);
    Done("inven_sync", {{"foreground", true}, {"all_items", items}, {"merged", true}});
    EXPECT_THAT(Lies(), StartsWith(worn + "NB 0: 41001 x 99\nNB 1: 41002 x 5\nNB 2: 41001 x 31\n"));
}

}  // namespace items_test
