/*
 * Fills the storage from a login item list, moves stacks between it and the bags, and enlarges it.
 * A transfer turns the selected slots into a request; bags and storage change, and the callback
 * runs, once the reply says is_success true. Which tab a thing belongs to follows its type, so the
 * tests watch the default, normal and use tabs separately.
 */
#include "account/items/StorageManager.h"

#include "account/AccountWorld.h"
#include "account/items/EquippableItem.h"

namespace storage_manager_test {

class Storage : public AccountWorld {
protected:
    StorageManager& storage = player.Storage();
};

TEST_F(Storage, IsFilledByTheLogin) {
    // Of the three entries for the normal tab only 502 remains: 504, with id 4711, and 505, at
    // slot 25, are dropped without stopping the rest. In "sp" only whole numbers count, so "602"
    // and 6.5 are skipped.
    storage.SetupItems(Json::parse(R"([
        {"ud": 501, "c": 1, "t": "EQ", "id": 1112, "lo": "EB", "si": 2, "at": {}, "sp": [601, "602", 6.5, 603]},
        {"ud": 502, "c": 9, "t": "MA", "id": 41001, "lo": "NB", "si": 0},
        {"ud": 503, "c": 1, "t": "AV", "id": 50101, "lo": "AB", "si": 1},
        {"ud": 504, "c": 1, "t": "MA", "id": 4711, "lo": "NB", "si": 1},
        {"ud": 505, "c": 1, "t": "MA", "id": 41001, "lo": "NB", "si": 25}])"));
    const auto sword = std::dynamic_pointer_cast<EquippableItem>(storage.Default().GetSlot(2)->Item());
    EXPECT_EQ(sword->SpinelItemIds(), (std::vector<std::int64_t>{601, 603}));
    EXPECT_EQ(storage.Default().GetSlot(1)->Item()->Id(), 503);
    EXPECT_EQ(storage.Normal().GetSlot(0)->Count(), 9);
    EXPECT_EQ(storage.Normal().GetUsedSlotCount(), 1);
    EXPECT_TRUE(player.HasEquipItem(SWORD));
}

TEST_F(Storage, TakesWhatTheServerKnows) {
    // The second sword gets no id from the server, so the request leaves it out and it stays in
    // its bag, even though it was selected.
    const auto sword = Item(Type::EQUIPPABLE, SWORD, 501), found = Item(Type::EQUIPPABLE, SWORD);
    StorageManager::SelectedItemMaps selected;
    selected[0].Add(&Put(found), 1);
    selected[0].Add(&Put(sword), 1);
    selected[2].Add(&Put(Item(Type::USE, PIE, 502), 7), 7);

    reply = {{"is_success", false}};
    storage.SendToInput(selected, Note("refused"));
    EXPECT_EQ(Settle()["target_items"],
              Json::parse(R"([{"ud": 501, "si": 1, "lo": "EB"}, {"ud": 502, "si": 0, "lo": "UB"}])"));
    EXPECT_EQ(storage.Default().GetUsedSlotCount(), 0);

    reply = {{"is_success", true}};
    storage.SendToInput(selected, Note("stored"));
    Settle();
    EXPECT_EQ(storage.Default().GetSlot(0)->Item(), sword);
    EXPECT_EQ(storage.Use().GetSlot(0)->Count(), 7);
    EXPECT_EQ(player.DefaultBag().GetSlot(0)->Item(), found);
    EXPECT_TRUE(player.UseBag().GetSlot(0)->IsEmpty());

    selected = {};
    selected[0].Add(storage.Default().GetSlot(0), 1);
    storage.SendToOutput(selected, Note("back"));
    Settle();
    // The sword returns to slot 1, the first free one, because the other sword never left slot 0.
    EXPECT_EQ(player.DefaultBag().GetSlot(1)->Item(), sword);
    EXPECT_TRUE(storage.Default().GetSlot(0)->IsEmpty());
    EXPECT_EQ(heard, "stored back ");
}

TEST_F(Storage, GrowsForCrystals) {
    for (int i = 0; i < 2; ++i) {
        storage.SendToExpand(30, {});
        Settle();
    }
    // Each step costs the 30 crystals passed in.
    EXPECT_EQ(player.Crystal(), 40);
    EXPECT_EQ(storage.Normal().MaxSlotNumber(), 75);
}

}  // namespace storage_manager_test
