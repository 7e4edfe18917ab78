/*
 * Checks what CrystalManager asks of the server, what it does with the answer and which callbacks
 * it runs. Each test sets `reply`, sends a request and settles, which hands back the last request
 * that arrived. `reply` and `heard` last for a whole test, so a later step sees what an earlier
 * one left.
 */
#include "account/CrystalManager.h"

#include "account/AccountWorld.h"
#include "account/SmithCharges.h"
#include "account/items/InventoryManager.h"
#include "engine/base/Xml.h"

namespace crystal_manager_test {

class CrystalRequests : public AccountWorld {
protected:
    CrystalManager& crystals = player.CrystalMgr();
};

TEST_F(CrystalRequests, ARestBringsFreeDecompositions) {
    // The rows build on each other. The refusal leaves the count at 3 although it carries a 9; the
    // agreed 9 is taken over, but the charging goes on and nobody is told; the 10 ends the
    // charging and runs the callback.
    const struct {
        Json reply;
        int count;
        bool charging;
        const char* heard;
    } cases[] = {
        {{{"is_success", false}, {"decompose_count", 9}}, 3, false, ""},
        {{{"is_success", true}, {"decompose_count", 9}}, 9, true, ""},
        {{{"is_success", true}, {"decompose_count", 10}, {"last_decompose_tick", 5}}, 10, false, "rested "},
    };
    const SmithCharges& charges = SmithCharges::Instance();
    for (const auto& c : cases) {
        reply = c.reply;
        crystals.SendToRest(20, Note("rested"));
        EXPECT_TRUE(charges.Charging) << "meanwhile the server is asked for no more";
        Settle();
        EXPECT_EQ(charges.ChargedDecomposeCount, c.count);
        EXPECT_EQ(charges.Charging, c.charging) << c.reply;
        EXPECT_EQ(heard, c.heard);
    }
}

TEST_F(CrystalRequests, ATreasureIsInTheBagsBeforeItIsShown) {
    const auto sword = InventoryManager::MakeNewItem(Type::EQUIPPABLE, SWORD);
    reply["new_items"] = {{{"ud", 9001}, {"t", "EQ"}, {"id", SWORD}, {"lo", "EB"}, {"si", 0}, {"c", 1}}};
    crystals.SendTreasureBoxOpen(5, 2, 300, {{sword, 1}}, engine::Bind(&player, [&](const Json&) {
                                     // This compares the object and not its values: the sword that
                                     // was handed in must itself have the id 9001 by the time the
                                     // callback runs.
                                     heard += player.FindItem(9001) == sword ? "there" : "missing";
                                 }));
    const Json request = Settle();
    EXPECT_EQ(heard, "there");
    EXPECT_EQ(request["reward_items"].size(), 1u);
    EXPECT_EQ(request["reward_gold"], 300);
    // A box without items must send an empty list, not null, and must do without a callback.
    reply.erase("new_items");
    crystals.SendTreasureBoxOpen(5, 2, 300, {}, {});
    EXPECT_EQ(Settle()["reward_items"], Json::array());
}

TEST_F(CrystalRequests, OnlyTheTreasureBoxTellsOfARefusal) {
    reply = {{"is_success", false}};
    crystals.SendToResurrect(5, 0, Note("revived"));
    Settle();
    // This call takes a second callback for the refusal, so "locked" is heard, while the
    // resurrection before it ended in silence.
    crystals.SendTreasureBoxReady(Note("ready"), Note("locked"));
    Settle();
    EXPECT_EQ(heard, "locked ");
}

TEST_F(CrystalRequests, AGoldPackHasItsBonus) {
    const auto document = engine::ParseXml(R"(<t level="2" crystal="30" gold="1000" bonus="200"/>)");
    crystals.SendToBuyGold(ResourceShopDescriptor::ResourceTier(document->document_element()), Note("rich"));
    const Json request = Settle();
    // Gold and bonus go out as one sum: 1000 and 200 make 1200.
    EXPECT_EQ(request["gold"], 1200);
    EXPECT_EQ(request["crystal"], 30);
    EXPECT_EQ(heard, "rich ");
}

}  // namespace crystal_manager_test
