/*
 * Uses quest scrolls and recipes from a bag slot and follows the requests this causes. The slot
 * loses the item at once, the log of that loss is sent first, and the request for the quest or
 * recipe comes after it. The callback given to UseItem runs at the end of that chain. Something
 * that would bring nothing new is not used up.
 */
#include <nlohmann/json.hpp>

#include "account/AccountWorld.h"
#include "account/quests/QuestManager.h"

namespace use_item_test {

// The fighter uses what is in the bag.
class Uses : public AccountWorld {
protected:
    static constexpr int SCROLL = 24001, MAP_QUEST = 2001, RECIPE = 231113, CRAFT = 1113;

    void Use(ItemSlot& slot) {
        player.FindCharacter(71)->UseItem(slot.Item(), [this] { heard += "done "; });
    }
};

TEST_F(Uses, AScrollStartsItsQuestOnce) {
    ItemSlot& slot = Put(Item(Type::QUEST, SCROLL, 5000000001), 2);
    Use(slot);
    EXPECT_TRUE(player.Quest().IsCurrentQuest(MAP_QUEST));
    EXPECT_EQ(slot.Count(), 1);
    EXPECT_TRUE(Until([&] { return !heard.empty(); }));
    EXPECT_EQ(Names(), "userlog_sync quest_sync ");

    // The quest is already running, so the second scroll stays in the slot and the callback is not
    // called again.
    Use(slot);
    Settle();
    EXPECT_EQ(slot.Count(), 1);
    EXPECT_EQ(heard, "done ");
}

TEST_F(Uses, ARecipeIsLearnedOnceTheServerAgrees) {
    ItemSlot& slot = Put(Item(Type::RECIPE, RECIPE, 5000000002));
    const auto recipe = slot.Item();
    Use(slot);
    EXPECT_TRUE(slot.IsEmpty());
    // The slot is empty by now, but the recipe counts as learned only after the reply to
    // recipe_add.
    EXPECT_TRUE(player.Recipes().empty());
    EXPECT_TRUE(Until([&] { return !heard.empty(); }));
    EXPECT_EQ(player.Recipes(), (std::vector{CRAFT}));
    EXPECT_EQ(Names(), "userlog_sync recipe_add ");

    ItemSlot& another = Put(Item(Type::RECIPE, RECIPE, 5000000003));
    // CRAFT is known already, so this recipe must not be consumed.
    Use(another);
    EXPECT_FALSE(another.IsEmpty());
}

// The scroll is gone: what it brings must come.
TEST_F(Uses, ARecipeIsLearnedEvenIfTheServerRefusesTheLogAtFirst) {
    reply = {{"is_success", false}};
    Use(Put(Item(Type::RECIPE, RECIPE, 5000000002)));
    EXPECT_TRUE(Until([&] { return !Sent().empty(); }));
    // The first userlog_sync has been refused; the log is offered again by itself, and recipe_add
    // waits until it is accepted.
    reply = {{"is_success", true}};
    EXPECT_TRUE(Until([&] { return !heard.empty(); }));
    EXPECT_EQ(player.Recipes(), (std::vector{CRAFT}));
    EXPECT_EQ(Names(), "userlog_sync userlog_sync recipe_add ");
}

}  // namespace use_item_test
