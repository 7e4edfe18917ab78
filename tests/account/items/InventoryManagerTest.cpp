/*
 * Puts the inventory manager through requests and replies and compares the bags, gold and notes
 * that come of them. The first tests hand records straight to OnHandleResultItems. The later ones
 * fill bags with Put, set the reply, call a SendTo method and then Settle, which returns the
 * request; the effects of the reply are there to be checked only after that. Notes pile up in
 * heard over a whole test, so its final text also proves which callbacks stayed silent.
 */
#include "account/items/InventoryManager.h"

#include "account/AccountWorld.h"
#include "account/items/EquippableItem.h"
#include "account/items/SpinelItem.h"
#include "data/economy/CraftDescriptor.h"
#include "data/economy/Decomposition.h"
#include "data/economy/SpinelItemDescriptor.h"

namespace inventory_manager_test {

using engine::log::Level;

class InventoryRequests : public AccountWorld {
protected:
    // A record of a reply, as the server writes it.
    static Json Record(std::int64_t uid, const char* type, int id, const char* bag, int slot, int count = 1) {
        // Nothing is checked here, so a negative slot or an unknown bag goes into the record as it
        // is; NothingGetsLostWhereTheBagsDiffer relies on that.
        return {{"ud", uid}, {"t", type}, {"id", id}, {"lo", bag}, {"si", slot}, {"c", count}};
    }
    // Empty slots are left out and each entry ends with a blank, so "0:501x2 " means two of item
    // 501 in slot 0 and nothing elsewhere.
    std::string Bag(const ItemBag& bag) {
        std::string text;
        for (const auto& slot : bag.Slots())
            if (!slot->IsEmpty())
                text += std::to_string(slot->Index()) + ":" + std::to_string(slot->Item()->Id()) + "x" +
                        std::to_string(slot->Count()) + " ";
        return text;
    }
    InventoryManager& inven = player.Inven();
    // Catches messages from before the test body starts, so a warning raised by any step of a test
    // can be found.
    engine::log::Capture log;
};

// A treasure with two swords of one kind: each keeps what was rolled for it.
TEST_F(InventoryRequests, WhatWasMadeForARequestComesBackOnce) {
    // Neither sword has an id from the server yet; handing both over with the records is what ties
    // them to one.
    const auto first = InventoryManager::MakeNewItem(Type::EQUIPPABLE, SWORD);
    const auto second = InventoryManager::MakeNewItem(Type::EQUIPPABLE, SWORD);
    inven.OnHandleResultItems({{"new_items",
                                {Record(9001, "EQ", SWORD, "EB", 0), Record(9002, "EQ", SWORD, "EB", 1),
                                 Record(9003, "EQ", SWORD, "EB", 2)}}},
                              {first, second});
    // The two made swords serve the first two records in order. The third record finds none left,
    // so its sword is a new one.
    EXPECT_EQ(Bag(player.DefaultBag()), "0:9001x1 1:9002x1 2:9003x1 ");
    EXPECT_EQ(player.DefaultBag().GetSlot(0)->Item(), first);
    EXPECT_EQ(player.DefaultBag().GetSlot(1)->Item(), second);
    EXPECT_FALSE(first->NeedUpdate());
    EXPECT_TRUE(player.DefaultBag().GetSlot(2)->IsNew());
}

// A treasure with pairs of them: the server makes each pair alike, and tells them in its own order.
TEST_F(InventoryRequests, WhatWasMadeForARequestIsNotTakenForAnother) {
    // The last two kinds differ in nothing but the passive, so a match by attack alone would mix
    // them up.
    const std::pair<int, Json> kinds[] = {{1, Json::object()}, {2, Json::object()}, {2, {{"1222", 1.5}}}};
    for (const bool isReversed : {false, true}) {
        InventoryManager::ItemList made;
        Json records = Json::array();
        for (const auto& [attack, passives] : kinds) {
            const auto sword = std::make_shared<EquippableItem>(0, SWORD);
            sword->SetupAttributes({{"AN", attack}});
            sword->SetupPassives(passives);
            made.push_back(sword);
            Json record = Record(0, "EQ", SWORD, "EB", 0);
            record["at"] = {{"AN", attack}};
            if (!passives.empty()) record["pa"] = passives;
            // Each made sword faces two equal records. It can serve one of them, and the other
            // needs an item built from the record with the same numbers.
            for (int i = 0; i < 2; ++i) records.push_back(record);
        }
        if (isReversed) std::ranges::reverse(records);
        const int first = isReversed ? 6 : 0;
        // Numbered after the reversal, so slots and ids rise whatever the order of the kinds:
        // slots 0 to 5 with ids 9001 to 9006 first, then 6 to 11 with 9007 to 9012. The second
        // pass thus never meets the swords that the first one left in the bag.
        for (int i = 0; i < 6; ++i) records[i]["si"] = first + i, records[i]["ud"] = 9001 + first + i;
        inven.OnHandleResultItems({{"new_items", records}}, made);
        for (const Json& record : records) {
            const auto& slot = *player.DefaultBag().GetSlot(record["si"]);
            const auto sword = std::dynamic_pointer_cast<EquippableItem>(slot.Item());
            EXPECT_EQ(sword->MakeAttributeJson(), record["at"]) << record;
            // count gives 1 for a record with "pa" and 0 without, which works as a size because no
            // kind has more than one passive.
            EXPECT_EQ(sword->MakePassiveJson().size(), record.count("pa")) << record;
        }
    }
}

TEST_F(InventoryRequests, NewEquipmentHasTheNumbersOfItsRecord) {
    Json record = Record(9001, "EQ", SWORD, "EB", 0);
    record["at"] = {{"AN", 42}};
    inven.OnHandleResultItems({{"new_items", {record, Record(9002, "EQ", SWORD, "EB", 1)}}});
    const auto numbers = [&](int slot) {
        // The cast to a reference throws std::bad_cast if the slot holds another kind of item, so
        // a wrong item can't pass unnoticed.
        return dynamic_cast<EquippableItem&>(*player.DefaultBag().GetSlot(slot)->Item()).MakeAttributeJson();
    };
    EXPECT_EQ(numbers(0), (Json{{"AN", 42}}));
    EXPECT_TRUE(numbers(1).contains("AX")) << "without any, they are rolled here";
}

TEST_F(InventoryRequests, NothingGetsLostWhereTheBagsDiffer) {
    Put(Item(Type::MATERIAL, NAILS, 501), 10);
    // Slot 0 is taken by the nails, so gem 9001 moves on to slot 1 with a warning. The other new
    // records name slot -1 or 15, an unknown bag, an unknown item or the place of worn things, and
    // none of them ends up in the normal bag.
    inven.OnHandleResultItems(
        {{"new_items",
          {Record(9001, "SP", GEM, "NB", 0), Record(9002, "SP", GEM, "NB", -1), Record(9003, "SP", GEM, "NB", 15),
           Record(9004, "SP", GEM, "XX", 3), Record(9005, "SP", 4711, "NB", 4), Record(9006, "SP", GEM, "ES", 3)}},
         {"merged_items",
          {Record(501, "MA", NAILS, "NB", 0, 12), Record(501, "MA", NAILS, "NB", 1, 13),
           Record(502, "MA", NAILS, "NB", 0, 14), Record(501, "MA", NAILS, "XX", 0, 15)}}});
    // Two merged records apply, one after the other: 10 becomes 12 and then 13, though the second
    // names slot 1. The unknown stack 502 and the unknown bag change nothing.
    EXPECT_EQ(Bag(player.NormalBag()), "0:501x13 1:9001x1 ") << "a stack is known by its id, wherever it lies";
    EXPECT_TRUE(log.Has(Level::Warning, "Slot is occupied!"));
}

TEST_F(InventoryRequests, BuyingNeedsAPriceAndACount) {
    const auto pies = Item(Type::USE, PIE);
    // A count of 0 and a price of -10 each stop the purchase before anything is sent, and their
    // notes are never heard.
    inven.SendToBuyItem(*pies, 0, 10, 0, Note("none"));
    inven.SendToBuyItem(*pies, 1, -10, 0, Note("cheap"));
    inven.SendToBuyItem(*pies, 3, 10, 0, Note("bought"));
    // This can still be set after the call, as the reply isn't used before Settle.
    reply["new_items"] = Json::array({Record(9001, "US", PIE, "UB", 0, 3)});
    EXPECT_EQ(Settle()["item"], Json::parse(R"({"id": 20001, "t": "US", "c": 3, "sc": 20, "lo": "UB"})"));
    EXPECT_EQ(Sent().size(), 1u);
    EXPECT_EQ(heard, "bought ");
    EXPECT_EQ(Bag(player.UseBag()), "0:9001x3 ");
}

TEST_F(InventoryRequests, AnAttemptToEnhanceMayFail) {
    const auto sword = std::dynamic_pointer_cast<EquippableItem>(Item(Type::EQUIPPABLE, SWORD, 501));
    // Both flags are needed for the better outcome. A missing enhance_success counts as a failed
    // attempt, and a refused request counts as one even if enhance_success is true.
    for (const Json& outcome : {Json{{"is_success", true}, {"enhance_success", true}}, Json{{"is_success", true}},
                                Json{{"is_success", false}, {"enhance_success", true}}}) {
        reply = outcome;
        // Sword 502 is put in anew each round because the first two rounds burn it. After the
        // refusal it is still in the bag.
        const InventoryManager::SlotCounts materials{{&Put(Item(Type::EQUIPPABLE, SWORD, 502)), 1}};
        inven.SendToEnhanceItem({.targetItem = sword, .targetProb = 0.5f, .needGold = 30, .mtrlItemSlotMap = materials},
                                Note("better"), Note("worse"));
        EXPECT_EQ(Settle()["material_items"], Json::parse(R"([{"ud": 502}])"));
    }
    EXPECT_EQ(heard, "better worse worse ");
    EXPECT_EQ(sword->EnhanceLevel(), 1);
    // The failed second attempt is paid for like the first: 1000 - 2 x 30 = 940.
    EXPECT_EQ(player.Gold(), 1000 - 2 * 30) << "a refusal costs nothing";
    EXPECT_EQ(Bag(player.DefaultBag()), "0:502x1 ");
}

TEST_F(InventoryRequests, OnlyWhatTheServerKnowsIsTakenApart) {
    // The entries point to slots, not to items, so the first one stands for whatever lies in its
    // slot at the time of the call.
    InventoryManager::SlotCounts selected;
    selected.Add(&Put(Item(Type::EQUIPPABLE, SWORD, 501)), 1);
    Decomposition outcome;
    outcome.products = {{Type::MATERIAL, NAILS, 2}, {Type::SPINEL, GEM, 1}};
    outcome.gold = 5;
    const auto decompose = [&] { inven.SendToDecomposeItems(true, selected, outcome, Note("done"), Note("not")); };
    decompose();
    EXPECT_EQ(Settle()["src_items"], Json::parse(R"([{"ud": 501, "c": 1}])"));
    const Json products = Sent()[0]["result_items"];
    EXPECT_EQ(products[0], Json::parse(R"({"id": 41001, "t": "MA", "c": 2, "sc": 99, "lo": "NB"})"));
    EXPECT_GT(products[1]["oc"], 0) << "a gem has its own numbers";
    EXPECT_EQ(Bag(player.DefaultBag()), "");
    Put(Item(Type::EQUIPPABLE, SWORD, 502));  // into the same slot
    reply = {{"is_success", false}};
    decompose();
    Settle();
    // This sword has no id from the server, and one such entry holds back the whole selection: the
    // note is heard before Settle, and the number of requests stays at 2.
    selected.Add(&Put(Item(Type::EQUIPPABLE, SWORD)), 1);
    decompose();
    EXPECT_EQ(heard, "done not not! ");
    Settle();
    EXPECT_EQ(Sent().size(), 2u);
}

TEST_F(InventoryRequests, CraftingTurnsMaterialsIntoAThing) {
    Put(Item(Type::MATERIAL, NAILS, 501), 10);
    CraftDescriptor recipe;
    recipe._craftItemType = Type::EQUIPPABLE;
    recipe._craftItemId = SWORD;
    recipe._itemCount = 1;
    recipe._needRp = 3;
    auto& need = recipe._needItems.emplace_back();
    need._itemType = Type::MATERIAL;
    need._itemId = NAILS;
    need._itemCount = 4;

    // A refusal leaves all ten nails in place and calls no note, as heard holds nothing but
    // "crafted " later on.
    reply = {{"is_success", false}};
    inven.SendToCraftItem(recipe, 1, Note("refused"));
    Settle();
    EXPECT_EQ(Bag(player.NormalBag()), "0:501x10 ");

    reply = {{"is_success", true}, {"new_items", {Record(9001, "EQ", SWORD, "EB", 0)}}};
    // Costs grow with the count of 2: 2 x 3 = 6 rp and 2 x 4 = 8 nails, which leaves 10 - 8 = 2.
    // The recipe names no gold, so the request has no need_gold at all.
    inven.SendToCraftItem(recipe, 2, Note("crafted"));
    const Json request = Settle();
    EXPECT_EQ(request["need_rp"], 6);
    EXPECT_FALSE(request.contains("need_gold"));
    EXPECT_EQ(request["material_items"], Json::parse(R"([{"id": 41001, "t": "MA", "c": 8}])"));
    EXPECT_EQ(heard, "crafted ");
    EXPECT_EQ(Bag(player.NormalBag()), "0:501x2 ");
    const auto sword = std::dynamic_pointer_cast<EquippableItem>(player.FindItem(9001));
    // The record of 9001 has no "at", so equal numbers mean that the sword in the bag is the one
    // that was made for the request.
    EXPECT_EQ(request["craft_item"]["at"], sword->MakeAttributeJson()) << "what was rolled here is what the server has";
    EXPECT_EQ(player.LbCraft(), 1);

    // An unknown id ends the call before anything is sent.
    recipe._randomItemId = {4711};  // that there isn't
    inven.SendToCraftItem(recipe, 1, Note("nothing"));
    Settle();
    EXPECT_EQ(Sent().size(), 2u);
}

TEST_F(InventoryRequests, GemsGoIntoEquipmentAndBack) {
    const auto sword = std::dynamic_pointer_cast<EquippableItem>(Item(Type::EQUIPPABLE, SWORD, 501));
    // The request is given ids only, so the sword has to be found among the player's things, here
    // on a character and not in a bag.
    player.FindCharacter(71)->EquipBag().SetItem(0, sword, 1);
    Put(Item(Type::SPINEL, GEM, 502));
    const auto& gem = *TableManager::Instance().FindSpinelItem(GEM);

    inven.SendToPushSpinel(501, 502, Note("set"), Note("refused"));
    Settle();
    // The sword keeps just the id of the gem, while the gem itself moves from the bag to Tessaron.
    EXPECT_EQ(sword->SpinelItemIds(), std::vector<std::int64_t>{502});
    EXPECT_NE(player.Tessaron().FindSpinel(502), nullptr);
    EXPECT_EQ(Bag(player.NormalBag()), "");
    EXPECT_EQ(player.Gold(), 1000 - gem._mountPrice);

    // Something was picked up into the slot that the server has chosen.
    Put(Item(Type::MATERIAL, NAILS, 503), 1);
    // Slot 0 holds the nails by now, so the gem goes to slot 1 instead.
    reply["nb_index"] = 0;
    inven.SendToPopSpinel(501, 502, Note("free"), Note("refused"));
    Settle();
    EXPECT_EQ(Bag(player.NormalBag()), "0:503x1 1:502x1 ");
    EXPECT_EQ(player.Gold(), 1000 - gem._mountPrice - gem._removePrice);
    // The server had chosen slot 0, so a further request tells it where the gem really lies.
    EXPECT_EQ(Sent().back()["equip_items"][0]["si"], 1);

    inven.SendToPushSpinel(501, 502, Note("set"), Note("refused"));
    Settle();
    // Slot 3 is free, so this time the choice of the server stands.
    reply["nb_index"] = 3;
    inven.SendToPopSpinel(501, 502, Note("free"), Note("refused"));
    Settle();
    EXPECT_EQ(Bag(player.NormalBag()), "0:503x1 3:502x1 ");
    EXPECT_EQ(player.Gold(), 1000 - 2 * gem._mountPrice - 2 * gem._removePrice);
    EXPECT_TRUE(sword->SpinelItemIds().empty());

    // Item 503 is nails. Neither note is heard for it, unlike the refusal by the server that
    // follows, which also leaves the gem in slot 3.
    inven.SendToPushSpinel(501, 503, Note("no gem"), Note("refused"));
    Settle();
    reply = {{"is_success", false}};
    inven.SendToPushSpinel(501, 502, Note("set"), Note("refused"));
    Settle();
    EXPECT_EQ(Bag(player.NormalBag()), "0:503x1 3:502x1 ");
    EXPECT_EQ(heard, "set free set free refused ");
}

}  // namespace inventory_manager_test
