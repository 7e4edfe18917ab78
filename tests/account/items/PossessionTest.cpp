/*
 * Counts, uses up and adds items directly in the bags of a player, with no reply to wait for. All
 * tests start from the same few stacks in bags of four slots. Nails shows the counts slot by slot,
 * so that the order in which stacks are emptied and filled can be seen and not just the total.
 */
#include <nlohmann/json.hpp>

#include "account/EgoPlayer.h"
#include "account/items/ItemBase.h"
#include "data/economy/ItemSlotDescriptor.h"
#include "support/FreshWorld.h"
#include "support/PlayerInfo.h"
#include "support/Tables.h"

namespace possession_test {

using enum ItemDescriptor::ItemType;

constexpr int SWORD = 1112, NAILS = 41001;  // 99 nails in a slot

// Bags of four slots: a sword that is worn and one that isn't, and nails in two slots.
class Possessions : public FreshWorld {
protected:
    Possessions() {
        SampleGame();
        // The size of the bags and character 71 are set before the inventory, whose records use
        // slots up to 3 and a sword worn by that character.
        player.Setup(PlayerInfo({{"inven_slot_count", 4}}));
        player.AddCharacter({{"character_id", 71}, {"class_type", "FIGHTER"}, {"skills", Json::array()}});
        player.SetupInventory(Json::parse(R"([
            {"ud": 1, "t": "EQ", "id": 1112, "lo": "ES", "si": 4, "cd": 71},
            {"ud": 2, "t": "EQ", "id": 1112, "lo": "EB", "si": 0},
            {"ud": 3, "t": "MA", "id": 41001, "lo": "NB", "si": 1, "c": 3},
            {"ud": 4, "t": "MA", "id": 41001, "lo": "NB", "si": 3, "c": 5}])"));
    }
    std::string Nails() const {
        std::string counts;
        for (const auto& slot : player.NormalBag().Slots())
            counts += slot->IsEmpty() ? "- " : std::to_string(slot->Count()) + " ";
        return counts;
    }
    EgoPlayer& player = EgoPlayer::Instance();
};

TEST_F(Possessions, AreCountedLikeTheServerDoes) {
    // Receives the number found, also when it is too small: 3 + 5 = 8. The last argument decides
    // whether worn items count, and only with it are there two swords.
    int count;
    EXPECT_TRUE(player.HasItemLikeServer(NAILS, MATERIAL, 8, count, false));
    EXPECT_FALSE(player.HasItemLikeServer(NAILS, MATERIAL, 9, count, true));
    EXPECT_EQ(count, 8);
    EXPECT_FALSE(player.HasItemLikeServer(SWORD, EQUIPPABLE, 2, count, false));
    EXPECT_TRUE(player.HasItemLikeServer(SWORD, EQUIPPABLE, 2, count, true));
}

TEST_F(Possessions, AreUsedUpSlotBySlot) {
    // Lower slots go first: all 3 from slot 1, then 1 of the 5 in slot 3.
    EXPECT_TRUE(player.UseItemLikeServer(NAILS, MATERIAL, 4));
    EXPECT_EQ(Nails(), "- - - 4 ");
    EXPECT_TRUE(player.UseItemLikeServer(NAILS, MATERIAL, 0));
    const engine::log::Capture log;
    // Only 4 are left, and the failing call takes them all the same; the missing 2 appear as the
    // rest in the log. A caller that must not lose them has to count first.
    EXPECT_FALSE(player.UseItemLikeServer(NAILS, MATERIAL, 6));
    EXPECT_EQ(Nails(), "- - - - ");
    EXPECT_TRUE(log.Has(engine::log::Level::Error, "descId: 41001, type: MATERIAL, start count: 6, rest count: 2"));
}

TEST_F(Possessions, NeedRoom) {
    const auto rewards = [](int count) {
        ItemSlotDescriptor nail;
        nail._type = MATERIAL;
        nail._id = NAILS;
        nail._count = 1;
        return std::vector(count, nail);
    };
    // Slots 0 and 2 are free, and each entry of the list claims a slot of its own. Three nails as
    // one item need just one.
    EXPECT_TRUE(player.CanAddItems(rewards(2)));
    EXPECT_FALSE(player.CanAddItems(rewards(3)));  // though they would all fit on a stack
    EXPECT_TRUE(player.CanAddItem(MATERIAL, NAILS, 3));

    const auto nail = ItemBase::CreateItem(0, MATERIAL, NAILS);
    // Stacks that are already there are filled first: 96 go to slot 1 and 94 to slot 3, and the
    // last 10 open slot 0. That makes three slots touched.
    EXPECT_EQ(player.AddItemLikeServer(nail, 200).size(), 3);
    EXPECT_EQ(Nails(), "10 99 - 99 ");
    EXPECT_TRUE(player.AddItemLikeServer(nullptr, 1).empty());
    EXPECT_EQ(player.AddItem(nullptr, 1, true), nullptr);
}

}  // namespace possession_test
