/*
 * Checks the requests that the player and the black market send, and what becomes of the account
 * once the answer is in. Each test sets `reply`, makes a call and then settles. Settle() hands
 * back the last request that arrived, so that its fields can be compared, while `heard` gathers
 * the callbacks that ran. The server reads `reply` when a request comes in, so it must be set
 * before the call, and it holds for later requests until it is changed.
 */
#include "account/AccountWorld.h"
#include "account/BlackMarket.h"
#include "core/EventManager.h"
#include "data/economy/CraftMaterialDescriptor.h"

namespace account_requests_test {

class Requests : public AccountWorld {};

TEST_F(Requests, ANameMustSuitTheGameAndTheServer) {
    // The one-syllable name takes three bytes in UTF-8 and must be refused as "A" is, so a length
    // in bytes would not show that it is too short.
    for (const char* name : {"", "A", "ABCDEFGHI", "A B", "A_B", "A\\B", "가"})
        EXPECT_FALSE(player.SendToChangeName(name)) << name;
    // A request that was queued by mistake gets the time to arrive, so that the empty list means
    // that none was sent.
    Settle();
    EXPECT_TRUE(Sent().empty());

    EXPECT_TRUE(player.SendToChangeName("가나"));
    EXPECT_EQ(Settle()["player_name"], "가나");
    EXPECT_EQ(player.Name(), "가나");
    // A refusal must keep the old name and raise the event for a taken name once.
    reply = {{"is_success", false}};
    int taken = 0;
    EventManager::Instance().AddEventListener(EgoPlayer::PLAYER_NAME_ALREADY_EXIST, [&](CustomEvent&) { ++taken; });
    player.SendToChangeName("Wren");
    Settle();
    EXPECT_EQ(player.Name(), "가나");
    EXPECT_EQ(taken, 1);
}

TEST_F(Requests, TheBlackMarketIsPaidAsItSays) {
    BlackMarket& market = BlackMarket::Instance();
    // Index 5 comes as bought already, so that the purchase below has a list to add to.
    reply.update({{"item_indices", {4, 5}}, {"purchase_indices", {5}}});
    market.SendToBlackMarketOpen({4, 5}, true, Note("open"));
    EXPECT_EQ(Settle()["refresh"], true);
    EXPECT_EQ(market.BlackMarketItemIndices(), (std::vector{4, 5}));
    EXPECT_EQ(market.BlackMarketRefresh(), -1);

    // The assignment drops both lists from the reply, so the device itself must put the bought
    // index 4 behind the 5 that it knows from the opening.
    reply = {{"is_success", true}};
    // Three nails for 0 gold and 20 crystal at index 4: the gold stays at 1000 and the crystal
    // falls from 100 to 80.
    market.SendToBlackMarketPurchase(Item(Type::MATERIAL, NAILS), 3, 0, 20, 4, Note("bought"));
    const Json sent = Settle();
    EXPECT_EQ(sent["item"]["c"], 3);
    EXPECT_EQ(player.Gold(), 1000);
    EXPECT_EQ(player.Crystal(), 80);
    EXPECT_EQ(market.BlackMarketPurchaseIndices(), (std::vector{5, 4}));
    reply = {{"is_success", false}};
    // The price of 500 gold could be paid, so only the refusal keeps the gold at 1000. The
    // callback stays silent: `heard` has no "refused".
    market.SendToBlackMarketPurchase(Item(Type::MATERIAL, NAILS), 3, 500, 0, 4, Note("refused"));
    Settle();
    EXPECT_EQ(player.Gold(), 1000);
    EXPECT_EQ(heard, "open bought ");
}

// What each of the others sends, and whom it tells.
TEST_F(Requests, ScreensHearHowItWent) {
    CraftMaterialDescriptor nails;
    nails._itemType = Type::MATERIAL;
    nails._itemId = NAILS;
    nails._itemCount = 8;
    // For calls whose callback takes no answer; it writes to `heard` in the same form as Note().
    const auto done = [this](const char* what) { return [this, what] { heard += std::string(what) + " "; }; };
    const auto ok = Note("ok"), failed = Note("failed");
    Put(Item(Type::MATERIAL, NAILS, 500), 8);
    reply["amount"] = 9;
    const struct {
        std::function<void()> send;
        // `fields` names just the part of the request that the case is about. An empty `ifRefused`
        // says that a refusal is met with silence.
        const char *fields, *ifAgreed, *ifRefused;
    } cases[] = {
        {[&] { player.SendToUpgradeShop(1001011, 600, {nails}, done("upgraded")); },
         R"({"shop_id": 1001011, "need_gold": 600, "material_items": [{"id": 41001, "t": "MA", "c": 8}]})", "upgraded ",
         ""},
        {[&] { player.SendToAddRecipe(1113, done("learned")); }, R"({"recipe_id": 1113})", "learned ", ""},
        {[&] { player.SendToEnterLevel(1301, 1, 2, StagePlayMode::BOSSRUN, true, ok, failed); },
         R"({"spot_id": 1301, "level_id": 1, "floor_id": 2, "mode": 2, "refresh": false, "continuing": true})", "ok ",
         "failed "},
        {[&] { player.SendToAdvExpUp(5, 9, ok, failed); }, R"({"rp": 5, "exp": 9})", "ok ", "failed "},
        {[&] { player.SendToSubmitRanking(EgoPlayer::RankingType::BOSSRUN_RANKING_FIGHTER, 77, ok, failed, true); },
         R"({"type": 7, "class": "FIGHTER", "score": 77})", "ok ", "failed "},
        {[&] { player.SendToGetRanking(EgoPlayer::RankingType::ADVLEVEL_RANKING, ok, failed); }, R"({"type": 9})",
         "ok ", "failed "},
        {[&] { player.SendToShowPlayer(8, ok, failed); }, R"({"show_player_id": 8})", "ok ", "failed "},
    };
    for (const auto& [send, fields, ifAgreed, ifRefused] : cases) {
        const Json expected = Json::parse(fields);
        for (const bool agreed : {true, false}) {
            reply["is_success"] = agreed;
            heard.clear();
            send();
            const Json sent = Settle();
            for (const auto& [name, value] : expected.items()) EXPECT_EQ(sent[name], value) << sent;
            EXPECT_EQ(sent["player_id"], 7);
            // Of these requests, only the one that shows another player goes without the instance
            // id.
            EXPECT_EQ(sent.contains("player_instance_id"), sent["name"] != "show_player");
            // Note() writes a "!" when it is given null, so "ok " and "failed " also prove that
            // the callback got an answer.
            EXPECT_EQ(heard, agreed ? ifAgreed : ifRefused) << sent;
        }
    }
    // The recipe was agreed to once and refused once, and only the first may add it.
    EXPECT_EQ(player.Recipes(), std::vector{1113});
}

// Which can happen when a hero was never made: the others begin anew all the same.
TEST_F(Requests, AnAccountCanBeginAnew) {
    reply["new_items"] = {{{"ud", 900}, {"t", "EQ"}, {"id", SWORD}, {"c", 1}, {"lo", "EB"}, {"si", 2}}};
    // Nails, gold and shop level all differ from those of a new account, so that each one that
    // outlived the reset would show.
    Put(Item(Type::MATERIAL, NAILS, 500), 7);
    player.SetGold(50'000);
    player.ShopLevelDict()[1001011] = 3;
    player.Reset();
    const Json sent = Settle();
    EXPECT_EQ(sent["fighter_id"], 71);
    EXPECT_EQ(sent["archer_id"], 72);
    EXPECT_EQ(player.Gold(), 1000);
    EXPECT_EQ(player.ShopLevelDict().Get(1001011), 1);
    EXPECT_EQ(player.FindItem(500), nullptr);
    // The bag was emptied, so the first free slot would be 0; the sword must lie where `si` of the
    // reply puts it.
    EXPECT_EQ(player.FindSlot(900)->Index(), 2);
}

TEST_F(Requests, SavedItemsGetTheIdsOfTheServer) {
    const auto known = Item(Type::MATERIAL, NAILS), unknown = Item(Type::EQUIPPABLE, SWORD);
    Put(known, 7);
    Put(unknown);
    // The keys are the ids that the items have on the device, the values those of the server. An
    // id of 0, a key that is no number and a key that no item has must not disturb the one good
    // pair.
    reply["newly_saved_item"] = {
        {std::to_string(known->Id()), 900}, {std::to_string(unknown->Id()), 0}, {"x", 1}, {"12345", 5}};
    const auto oldId = unknown->Id();
    bool saved = false;
    player.SendDataAllSave(false, [&] { saved = true; });
    const Json sent = Settle();
    EXPECT_EQ(sent["player_info"]["inven_slot_count"], 15);
    EXPECT_FALSE(sent["player_info"].contains("adv_level"));
    EXPECT_EQ(sent["inventory_info"].size(), 2);
    EXPECT_EQ(known->Id(), 900);
    EXPECT_EQ(unknown->Id(), oldId);
    // Without an id from the server, the sword keeps its own and stays marked for an update.
    EXPECT_TRUE(unknown->NeedUpdate());
    EXPECT_TRUE(saved);
}

}  // namespace account_requests_test
