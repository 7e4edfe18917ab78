/*
 * Tests what props give, to whom and how often. Chests, items and gold are touched by heroes and
 * slimes, and the tests then compare the stage's props with the account and its logs. Crystal
 * boxes are not opened: their rewards are read directly and must agree with what the box promises.
 * Tests that try many boxes clear the cell after each one.
 */
#include "data/economy/EquippableItemDescriptor.h"
#include "data/economy/Prices.h"
#include "units/Things.h"

namespace prop_test {

using Props = Things;
using ItemType = ItemDescriptor::ItemType;

TEST_F(Props, ThatAreChestsGiveTheirLootOnce) {
    Draw({"...", "...", "..."});
    Unit& hero = AddHero(0, 1);
    Prop& chest = AddProp(CHEST, 1, 1);
    // Touches the chest directly, without asking CanInteract first, and returns how many props lie
    // on the stage afterwards. Before the opening that must be the chest alone, and later the loot
    // must not grow.
    const auto openAgain = [&] {
        chest.Interact(&hero);
        EXPECT_GE(Wait([&] { return IsIdle(chest); }), 0);
        return stage.Props().size();
    };
    EXPECT_EQ(openAgain(), 1u) << "it is shut";
    ASSERT_TRUE(chest.CanInteract(&hero));
    Use(chest, hero);
    const std::size_t things = stage.Props().size();
    EXPECT_GE(things, 3u) << "the chest, gold, and something else";
    EXPECT_FALSE(chest.CanInteract(&hero));
    EXPECT_EQ(openAgain(), things);
}

TEST_F(Props, ThatAreItemsFlyToTheHero) {
    Draw({"....."});
    Unit &hero = AddHero(4, 0), &slime = AddUnit(2101, 0, 0);
    Prop& nails = *stage.AddItemProp(ItemType::MATERIAL, NAILS, 3, 1, 0, Direction::BOTTOM);
    nails.Interact(&slime);
    EXPECT_EQ(Logged("added_items"), "");
    // The second touch comes while the nails are still on the stage, and must not add another
    // three.
    for (int touch = 0; touch < 2; ++touch) nails.Interact(&hero);
    int count = 0;
    account.HasItemLikeServer(NAILS, ItemType::MATERIAL, 1, count, false);
    EXPECT_EQ(count, 3);
    EXPECT_NE(Logged("added_items").find("41001"), std::string::npos);

    // After 0.48 seconds the nails are still above their own cell. The flight to the hero comes
    // after that.
    Pass(0.48f);
    EXPECT_EQ(PlaceOf(nails).x, StageInstance::GetActorPosition(1, 0).x);
    EXPECT_LT(Wait([&] { return stage.Props().empty(); }), 1.6f);
    EXPECT_LT(glm::distance(PlaceOf(nails), PlaceOf(hero) + vec3(0, 1, 0)), 0.9f);
}

TEST_F(Props, ThatHaveNoRoomInTheBagStay) {
    Draw({".."});
    Unit& hero = AddHero(0, 0);
    // The bag full to the last slot, at 99 pieces each. Adding one less leaves space for a single
    // nail, so of the three on the floor two remain.
    const int room = economy::EXPAND_INVENTORY_SLOT_COUNT * 99;
    account.AddItemLikeServer(ItemBase::CreateItem(0, ItemType::MATERIAL, NAILS), room - 1);
    Prop& nails = *stage.AddItemProp(ItemType::MATERIAL, NAILS, 3, 1, 0, Direction::BOTTOM);
    for (int touch = 0; touch < 2; ++touch) nails.Interact(&hero);
    EXPECT_EQ(nails.Capacity(), 2);
    // Longer than the flight in the test above can take, so nails that had been picked up would be
    // gone by now.
    Pass(2.5f);
    EXPECT_EQ(stage.Props().size(), 1u);
}

TEST_F(Props, ThatAreGoldArePickedUpOnce) {
    Draw({".."});
    Unit &hero = AddHero(0, 0), &slime = AddUnit(2101, 1, 0);
    const int before = account.Gold();
    Prop& gold = AddProp(GOLD, 1, 0);
    gold.SetCapacity(35);
    // The slime gets nothing and the hero's second touch adds nothing, so the account grows by 35
    // and not by 70.
    for (Actor* actor : {&slime, &hero, &hero}) gold.Interact(actor);
    EXPECT_EQ(account.Gold(), before + 35);
    runtime.Frame(0.02f);
    EXPECT_TRUE(stage.Props().empty());
}

TEST_F(Props, ThatAreCrystalBoxesKeepWhatIsInThemUntilTheyAreOpened) {
    Draw({".."});
    Prop& box = AddProp(130000010, 0, 0);
    EXPECT_EQ(box.GetCrystalCountToOpen(), 10);
    const auto rewards = box.BoxRewards();
    ASSERT_FALSE(rewards.empty());
    // Asking twice must not draw new rewards.
    const auto again = box.BoxRewards();
    ASSERT_EQ(again.size(), rewards.size());
    EXPECT_EQ(again[0].count, rewards[0].count);
}

TEST_F(Props, ThatAreSpecialBoxesHoldSomethingSpecial) {
    Draw({"."});
    const auto isSpecial = [](const Actor::Loot& loot) {
        const auto* piece = TableManager::Instance().FindEquippableItem(loot.item.Id);
        // The type is checked before piece is followed, because the lookup is made for every
        // reward, equippable or not.
        return loot.item.Type == ItemType::EQUIPPABLE &&
               piece->_iconType == EquippableItemDescriptor::ItemIconType::REGION;
    };
    int special = 0;
    // Whether a box is special is left to chance. In each of the 500 the promise must match the
    // contents, and at least one has to be special for the test to mean something.
    for (int i = 0; i < 500; ++i) {
        Prop& box = AddProp(130000010, 0, 0);
        const bool promised = box.IsSpecialItemBox();
        special += promised;
        ASSERT_EQ(promised, std::ranges::any_of(box.BoxRewards(), isSpecial));
        stage.ReleaseGrid(box);
        stage.RemoveProp(&box);
    }
    EXPECT_GT(special, 0);
}

TEST_F(Props, ThatAreGrandCrystalBoxesHoldNothingButTheBest) {
    Draw({".."});
    for (const int level : {1, 6, 12, 18, 24}) {
        Prop& box = AddProp(130000011, 0, 0, level);
        int things = 0;
        for (const auto& [item, count] : box.BoxRewards()) {
            // Gold comes on top of the two things and has no rarity to look up.
            if (item.IsGold) continue;
            ++things;
            EXPECT_GE(TableManager::Instance().FindItem(item.Type, item.Id)->_rarity, ItemDescriptor::ItemRarity::RARE);
        }
        EXPECT_EQ(things, 2);
        stage.ReleaseGrid(box);
        stage.RemoveProp(&box);
    }
}

TEST_F(Props, ThatNobodyKnowsAreRefused) {
    const engine::log::Capture log;
    // An unknown id must make Setup return false and leave a warning that names it.
    EXPECT_FALSE(Make("Prop").Add<Prop>().Setup(&stage, 7, Direction::TOP, ActorTeam::NEUTRAL, 1, false));
    EXPECT_TRUE(log.Has(engine::log::Level::Warning, "id 7 prop does NOT EXIST !!"));
}

}  // namespace prop_test
