/*
 * Checks the use of scrolls and recipes from the bag, and how the smith's stock of free work is
 * refilled by the server. The Uses tests look at the slot and the player both before and after the
 * answer arrives. The Smithy tests set the clock and run short frames until the player asks for
 * more, which shows in Charging.
 */
#include <nlohmann/json.hpp>

#include "account/AccountWorld.h"
#include "account/QuestManager.h"
#include "engine/Clock.h"

namespace {

// The fighter uses what is in the bag.
class Uses : public AccountWorld {
protected:
    static constexpr int SCROLL = 24001, MAP_QUEST = 2001, RECIPE = 231113, CRAFT = 1113;

    void Use(ItemSlot& slot) {
        player.FindCharacter(71)->UseItem(slot.Item(), [this] { heard += "done "; });
    }
    std::string Names() {
        std::string names;
        for (const Json& request : Sent()) names += request["name"].get<std::string>() + " ";
        return names;
    }
};

TEST_F(Uses, AScrollStartsItsQuestOnce) {
    ItemSlot& slot = Put(Item(Type::QUEST, SCROLL, 5000000001), 2);
    Use(slot);
    EXPECT_TRUE(player.Quest().IsCurrentQuest(MAP_QUEST));
    EXPECT_EQ(slot.Count(), 1);
    EXPECT_TRUE(Until([&] { return !heard.empty(); }));
    EXPECT_EQ(Names(), "userlog_sync quest_sync ");

    // The quest is already running, so the second scroll is neither spent nor reported as done.
    Use(slot);
    Settle();
    EXPECT_EQ(slot.Count(), 1);
    EXPECT_EQ(heard, "done ");
}

TEST_F(Uses, ARecipeIsLearnedOnceTheServerAgrees) {
    ItemSlot& slot = Put(Item(Type::RECIPE, RECIPE, 5000000002));
    const auto recipe = slot.Item();
    Use(slot);
    // The recipe leaves the bag at once, but is known only after the answer.
    EXPECT_TRUE(slot.IsEmpty());
    EXPECT_TRUE(player.Recipes().empty());
    EXPECT_TRUE(Until([&] { return !heard.empty(); }));
    EXPECT_EQ(player.Recipes(), (std::vector{CRAFT}));
    EXPECT_EQ(Names(), "userlog_sync recipe_add ");

    ItemSlot& another = Put(Item(Type::RECIPE, RECIPE, 5000000003));
    // A recipe that is already known stays in the bag.
    Use(another);
    EXPECT_FALSE(another.IsEmpty());
}

// The smith takes three of ten items apart for nothing.
class Smithy : public AccountWorld {
protected:
    // Ticks are 100 nanoseconds long: 600 seconds times 10,000,000 make 6,000,000,000.
    static constexpr std::int64_t NOW = 17'000'000'000'000'000, TEN_MINUTES = 6'000'000'000;

    Smithy() {
        engine::Clock::Current().SetWallClock(engine::Clock::UnixEpochTicks + NOW, 0);
        player.ShopLevelDict()[1001011] = 1;
        // One tick more than ten minutes have gone by, the smallest span for which the player
        // asks.
        player.LastDecomposeTick = NOW - TEN_MINUTES - 1;
    }
    // Whether the server is asked for more within this time.
    bool Asks(float seconds) {
        // Stops at the first frame in which a request is under way; otherwise 3 seconds are about
        // 150 frames.
        for (; seconds > 0 && !player.Charging; seconds -= 0.02f) {
            runtime.Frame(0.02f);
            player.Update();
        }
        return player.Charging;
    }
    bool Answered() {
        return Until([&] { return !player.Charging; });
    }
};

TEST_F(Smithy, AsksForMoreWhenTenMinutesAreOver) {
    // Now it is ten minutes to the tick, which isn't enough yet. After that, a full stock of ten
    // and work in progress each hold the request back too.
    player.LastDecomposeTick += 1;
    EXPECT_FALSE(Asks(3));
    player.LastDecomposeTick -= 1;
    player.ChargedDecomposeCount = 10;
    EXPECT_FALSE(Asks(3));
    player.ChargedDecomposeCount = 3;
    player.Decomposing = true;
    EXPECT_FALSE(Asks(3));
    player.Decomposing = false;

    // The request falls between 0.9 and 1.2 seconds, so the player doesn't ask in the very first
    // frame.
    EXPECT_FALSE(Asks(0.9f));
    reply = {{"is_success", true}, {"decompose_count", 4}, {"last_decompose_tick", NOW}};
    EXPECT_TRUE(Asks(0.3f));
    EXPECT_TRUE(Answered());
    EXPECT_EQ(player.ChargedDecomposeCount, 4);
    // The answer has moved the last tick to NOW, so a new span of ten minutes has to pass first.
    EXPECT_FALSE(Asks(3));
    EXPECT_EQ(Sent().back()["unit_time"], TEN_MINUTES);
}

TEST_F(Smithy, AsksLessOftenWhenItFails) {
    reply = {{"is_success", false}};
    // Each failure doubles the pause. For 2 seconds, nothing may be sent in the first 1.9 and
    // something must be within the next 0.3.
    for (const float pause : {1, 2, 4}) {
        EXPECT_FALSE(Asks(pause - 0.1f)) << pause;
        EXPECT_TRUE(Asks(0.3f)) << pause;
        EXPECT_TRUE(Answered());
    }
    EXPECT_EQ(player.ChargedDecomposeCount, 3);
}

}  // namespace
