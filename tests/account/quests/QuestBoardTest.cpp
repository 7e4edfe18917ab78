/*
 * Plays through the daily quest board: asking the server for the offer, taking quests within the
 * limit, proposing quests, and handing one in. The server's reply to questboard_open sets the
 * offer, the count and the refresh value, and without a count no daily quest may be taken. Handing
 * in sends what is given and what is earned, and bags, quests and count change only after a reply
 * that agrees. The gained items then feed other quests, which report their progress in a
 * quest_sync.
 */
#include <gmock/gmock.h>

#include "account/quests/QuestWorld.h"
#include "core/Well512.h"
#include "data/economy/QuestBoardDescriptor.h"

using testing::ElementsAre;
using testing::IsEmpty;

namespace quest_board_test {

class Board : public QuestWorld {
protected:
    Board() {
        std::string all;
        // Each quest wants a kill of the monster with its own number, so a single kill can finish
        // exactly one of these nine.
        for (int id = 1; id <= 9; ++id) {  // 1 and 2 are of one category
            all += "<quest type='DAILY' id='" + std::to_string(id) + "' category='" + std::to_string(id == 2 ? 1 : id) +
                   "'><objectives><o id='1' step='1'><condition type='KILL_MONSTER' monsterId='" + std::to_string(id) +
                   "'/></o></objectives></quest>";
        }
        Load(all + "<quest type='TREASURE' id='50'/>" + R"(
            <quest type="DAILY" id="10"><objectives><o id="1" step="1"><reward gold="50" crystal="2"/>
              <condition type="DELIVER_ITEM" itemType="MATERIAL" itemId="44002" count="3"/></o></objectives></quest>
            <quest type="TREASURE" id="20"><objectives><o id="1" step="1">
              <condition type="GET_ITEM" itemType="MATERIAL" itemId="44001" count="9"/></o></objectives></quest>)");
    }
    // What the server says of the board.
    void Open(int count, const Json& ids = Json::array()) {
        reply = {
            {"is_success", true}, {"daily_quest_ids", ids}, {"daily_quest_count", count}, {"daily_quest_refresh", 1}};
        quests.SendToQuestboardOpen(offer, Note("open"));
        // While the request is under way the count is 0, so nothing can be taken on the strength
        // of an old value.
        EXPECT_EQ(quests.DailyQuestCount(), 0);
        Settle();
    }
    // The vector is shared with the manager: it goes out as the present offer and is overwritten
    // with the one in the reply.
    const QuestManager::QuestIds offer = std::make_shared<std::vector<int>>(std::vector{1, 3});
};

TEST_F(Board, TheServerDecidesWhatItOffers) {
    Open(4, {5, "six", 7});
    EXPECT_EQ(heard, "open ");
    EXPECT_EQ(LastSent("questboard_open")["daily_quest_ids"], (std::vector{1, 3}));
    // "six" is not a number and is skipped; the ids around it are kept.
    EXPECT_THAT(*offer, ElementsAre(5, 7));
    EXPECT_EQ(quests.DailyQuestCount(), 4);
    EXPECT_EQ(quests.DailyQuestRefresh(), 1);
}

TEST_F(Board, NobodyTakesMoreThanCanBeHandedIn) {
    // The board has not been opened, so the count is still 0.
    EXPECT_FALSE(quests.CanAddDailyQuest(1));
    Open(3);
    quests.AddQuest(1);
    quests.AddQuest(50);  // doesn't count
    // Quest 1 is refused because it is already taken, not for lack of room: two more fit, as the
    // next steps show.
    EXPECT_FALSE(quests.CanAddDailyQuest(1));
    quests.AddQuest(3);
    EXPECT_TRUE(quests.CanAddDailyQuest(4));
    quests.AddQuest(4);
    EXPECT_FALSE(quests.CanAddDailyQuest(5));
    Open(9);
    quests.AddQuest(5);
    EXPECT_TRUE(quests.CanAddDailyQuest(6));
    quests.AddQuest(6);
    // The server allows nine, but 1, 3, 4, 5 and 6 are under way, and five at once is the most,
    // whatever the count says.
    EXPECT_FALSE(quests.CanAddDailyQuest(7));
}

TEST_F(Board, AProposalBeginsWithWhatIsUnderWay) {
    TableManager::Instance().LoadTable("questBoardData", PackedAsset<QuestBoardDescriptor>(R"(
        <boards><board id="1001"><band playerLv="5">
            <slot count="1"><q questId="50" prob="0.5"/><q questId="6" prob="0.5"/></slot>
            <slot count="3"><q questId="2" prob="0.5"/><q questId="7" prob="0.3"/></slot></band></board></boards>)"));
    // The slots are drawn at random; a fixed seed makes the draw repeatable.
    Well512::Seed(1);
    // The only band starts at level 5, so level 4 gets no proposal.
    EXPECT_THAT(quests.PickupQuests(1001, 4), IsEmpty());
    for (const int id : {1, 3, 4}) quests.AddQuest(id);
    // The kill completes quest 4, which moves it ahead of 1 and 3. The slots then add 6 and 7; the
    // second slot asks for three quests but yields just one, since 2 shares its category with the
    // running quest 1.
    trigger.UpdateKillMonster(4, 0, 0, 0);
    EXPECT_THAT(quests.PickupQuests(1001, 5), ElementsAre(4, 1, 3, 6, 7));  // 2 is like 1
}

TEST_F(Board, HandingInTakesAndGives) {
    const QuestObjectiveDescriptor& objective = TableManager::Instance().FindQuest(10)->_objectives[0];
    Open(5);
    quests.AddQuest(10);
    Put(Item(Type::MATERIAL, 44002), 4);
    const auto rewarded = Item(Type::MATERIAL, 44001);
    const auto handIn = [&] {
        // Emptied for each attempt, so that the checks below see only the callback of the latest
        // one.
        heard.clear();
        EXPECT_TRUE(quests.SendToQuestboardComplete(10, objective._condition.get(), objective._reward.get(),
                                                    {{rewarded, 2}}, Note("handed in")));
        Settle();
    };

    reply = {{"is_success", false}};
    handIn();
    const Json request = LastSent("questboard_complete");
    EXPECT_EQ(request["gold"], 50);
    EXPECT_EQ(request["crystal"], 2);
    // Compared as text, so the order of the keys is checked as well. The amount is the 3 that the
    // quest demands, not the 4 in the bag.
    EXPECT_EQ(request["material_items"].dump(), R"([{"id":44002,"t":"MA","c":3}])");
    EXPECT_EQ(request["reward_items"][0]["c"], 2);
    // A refusal leaves everything as it was: no callback, the count still 5 and all four items in
    // the bag.
    EXPECT_EQ(heard, "");
    EXPECT_EQ(quests.DailyQuestCount(), 5);
    EXPECT_EQ(player.NormalBag().GetSlot(0)->Count(), 4);

    // Another quest wants what is given, and tells the server of it: the board hears its own answer all the same.
    quests.AddQuest(20);
    reply = {{"is_success", true},
             {"new_items", {{{"ud", 1ll << 31}, {"c", 2}, {"t", "MA"}, {"id", 44001}, {"lo", "NB"}, {"si", 5}}}}};
    handIn();
    EXPECT_EQ(heard, "handed in ");
    EXPECT_EQ(quests.DailyQuestCount(), 4);
    // Three of the four items are handed over, and the count of the board drops from 5 to 4.
    EXPECT_EQ(player.NormalBag().GetSlot(0)->Count(), 1);
    EXPECT_EQ(player.NormalBag().GetSlot(5)->Item(), rewarded);
    // The two rewarded items count towards the nine that quest 20 collects.
    EXPECT_EQ(quests.ProgressDict().Get(20)->Count(1), 2);
    const Json ongoing = LastSent("quest_sync")["quest_info"]["ongoing_quests"];
    // The sync caused by quest 20 must already be without the quest handed in, or the server would
    // be told that it is still running.
    EXPECT_TRUE(std::ranges::none_of(ongoing, [](const Json& quest) { return quest["id"] == 10; })) << ongoing;
}

TEST_F(Board, WhatIsUnknownIsNotHandedIn) {
    // Quest 77 is in no table. In the next call the quest exists, but one of its reward items is
    // null, and that alone is enough for a refusal.
    EXPECT_FALSE(quests.SendToQuestboardComplete(77, nullptr, nullptr, {}, {}));
    EXPECT_FALSE(quests.SendToQuestboardComplete(1, nullptr, nullptr, {{nullptr, 2}}, {}));
}

}  // namespace quest_board_test
