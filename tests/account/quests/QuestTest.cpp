/*
 * Plays small quest tables against the quest manager of a test account and checks its state, the
 * texts and icons it gives and the requests it sends. A test loads XML records built by the
 * helpers, opens quests by a happening, by UpdateCompleteQuest or by AddQuest, and then lets
 * kills, arrivals or bag changes reach the manager. The fixture listens for quest events and
 * writes them into one string in the order they come. Told hands out that string and empties it,
 * so a check covers what was told since the last one. Records must be loaded before the quests
 * they describe are opened or set up.
 */
#include <gmock/gmock.h>

#include "account/items/InventoryManager.h"
#include "account/quests/QuestWorld.h"
#include "core/EventManager.h"
#include "engine/base/Log.h"

using engine::log::Level;
using testing::ElementsAre;

namespace quest_test {

constexpr int JELLY = 44001, SYRUP = 44002;  // materials

// Gives one objective that asks for kills. The text in more lands inside the opening tag right
// behind the step, so it has to begin with a space, as " class='ARCHER'" does. Kill(1, 1, 7, 2)
// becomes <o id='1' step='1'><condition type='KILL_MONSTER' monsterId='7' count='2'/></o>.
std::string Kill(int id, int step, int monster, int count = 1, const char* more = "") {
    const auto text = [](int number) { return "='" + std::to_string(number) + "'"; };
    return "<o id" + text(id) + " step" + text(step) + more + "><condition type='KILL_MONSTER' monsterId" +
           text(monster) + " count" + text(count) + "/></o>";
}
std::string Quest(const std::string& attributes, const std::string& objectives) {
    return "<quest " + attributes + "><objectives>" + objectives + "</objectives></quest>";
}

// The member Kill hides the free function of that name inside the tests, which is why they write
// quest_test::Kill for a record and plain Kill for a happening.
class QuestsInPlay : public QuestWorld {
protected:
    QuestsInPlay() {
        EventManager::Instance().AddEventListener(QuestManager::QUEST_OBJECTIVE_UPDATED, [this](CustomEvent& event) {
            // An event about the list of quests carries no objective. The pointer is then null,
            // and "quests " is written in place of an id.
            const auto* objective = event.Get<const QuestObjectiveDescriptor*>("objectiveDesc");
            // A finished objective 1 with two kills reads "1 done 2 ", an unfinished one with a
            // single kill "1: 1 ". The id is that of the objective, so equal ids may come from
            // different quests.
            told += !objective ? "quests "
                               : std::to_string(objective->_id) + (event.Get<bool>("complete") ? " done " : ": ") +
                                     std::to_string(event.Get<int>("progress")) + " ";
        });
    }
    // Sends one update for each kill, so that progress is told step by step and not as a sum.
    void Kill(int monster, int times = 1) {
        for (; times > 0; --times) trigger.UpdateKillMonster(monster, 1, 1, 1);
    }
    // Works for quests in progress only, since the entry found is dereferenced without a check.
    // Ask IsCompleteQuest about a quest that has ended.
    const QuestProgress& Ongoing(int id) const { return *quests.ProgressDict().Get(id); }
    std::string Told() { return std::exchange(told, ""); }

    // Lives as long as the fixture, so a count of errors at the end of a test covers the whole
    // test, loading included.
    const engine::log::Capture log;

private:
    std::string told;
};

TEST_F(QuestsInPlay, GoOnStepByStepAndOpenOthers) {
    // Quest 1 has two objectives in step 1 and one in step 2. Quest 2 waits for quest 1, while
    // quest 3 waits for 1 and also for 9, which is never completed here. The daily quest 4 waits
    // for nothing and still doesn't open by itself.
    Load(Quest("id='1' type='MAIN'",
               quest_test::Kill(1, 1, 7, 2) + quest_test::Kill(2, 1, 8) + quest_test::Kill(3, 2, 7)) +
         Quest("id='2' type='SUB' prevQuest='1'", quest_test::Kill(1, 1, 7)) +
         Quest("id='3' type='MAIN' prevQuest='1;9'", quest_test::Kill(1, 1, 7)) +
         Quest("id='4' type='DAILY'", quest_test::Kill(1, 1, 7)));
    quests.UpdateCompleteQuest();
    EXPECT_EQ(Told(), "quests ");
    EXPECT_EQ(quests.ProgressDict().size(), 1u);

    // No condition names monster 9, so not even an unchanged count is told.
    Kill(9);
    EXPECT_EQ(Told(), "");
    Kill(7, 3);  // the third is one too many
    // The first kill brings objective 1 to 1 of 2 and the second ends it. The third finds it
    // complete and tells nothing.
    EXPECT_EQ(Told(), "1: 1 1 done 2 ");
    EXPECT_TRUE(quests.IsCompleteQuest(1, 1));
    // Objective 3 wants monster 7 as well, but it belongs to step 2, which stays closed while
    // objective 2 is unfinished.
    EXPECT_FALSE(quests.IsCurrentQuest(1, 3));
    Kill(8);
    EXPECT_EQ(Ongoing(1).CurrentStep(), 2);
    EXPECT_TRUE(quests.IsCurrentQuest(1, 3));
    Kill(7);
    // The kill of monster 8 ended objective 2 and with it step 1. The kill of monster 7 ended
    // objective 3 and the quest, and the change of the list is told after that.
    EXPECT_EQ(Told(), "2 done 1 3 done 1 quests ");
    EXPECT_TRUE(quests.IsCompleteQuest(1) && quests.IsCurrentQuest(2) && !quests.IsCurrentQuest(3));

    // The count of 0 matters: quest 2 also asks for monster 7, but the kill that ended quest 1 and
    // so opened quest 2 isn't counted for it.
    EXPECT_EQ(LastSent("quest_sync")["quest_info"].dump(),
              R"({"complete_quest_ids":[1],"ongoing_quests":[{"id":2,"objectives":{"complete_ids":[],)"
              R"("progresses":[{"id":1,"count":0}]}}]})");
}

TEST_F(QuestsInPlay, ComeBackFromTheServer) {
    // Objective 3 has no condition on purpose. The error this logs is expected further down.
    Load(
        Quest("id='5' type='MAIN'", quest_test::Kill(1, 1, 7) + quest_test::Kill(2, 2, 7, 5) + "<o id='3' step='2'/>"));
    // Objective 1 is done and objective 2 stands at 4 of 5. The entry names no step, so the
    // manager has to derive step 2 from the completed ids.
    const Json entry = {{"id", 5},
                        {"objectives", {{"complete_ids", {1}}, {"progresses", {{{"id", 2}, {"count", 4}}}}}}};
    // Next to the good entry stand a quest that isn't in the table and a bare number. Both must be
    // dropped without harm to the first, which leaves one quest in progress.
    quests.Setup({{"complete_quest_ids", {8, 9}}, {"ongoing_quests", {entry, {{"id", 77}}, 5}}});
    // Taking over the state of the server is no progress and must not be told as such.
    EXPECT_EQ(Told(), "");
    EXPECT_EQ(quests.ProgressDict().size(), 1u);
    EXPECT_TRUE(quests.IsCompleteQuest(9) && quests.IsCompleteQuest(5, 1));
    EXPECT_EQ(Ongoing(5).CurrentStep(), 2);
    EXPECT_EQ(Ongoing(5).Count(2), 4);
    EXPECT_TRUE(log.Has(Level::Error, "QuestObjectiveDescriptor Condition NOT FOUND. questId=5 id=3"));
    Kill(7);
    // The fifth kill ends objective 2, yet the quest stays in progress, so its entry can still be
    // read.
    EXPECT_EQ(Ongoing(5).GetJsonObject()["objectives"]["complete_ids"], (std::vector{1, 2}));
}

TEST_F(QuestsInPlay, GoOnWhenAnUpdateAsksForLess) {
    Load(Quest("id='5' type='TREASURE'", quest_test::Kill(1, 1, 7, 3) + quest_test::Kill(2, 2, 7)));
    // The saved count of 5 is more than the 3 the table now asks for, though the objective isn't
    // listed as complete.
    const Json entry = {{"id", 5}, {"objectives", {{"progresses", {{{"id", 1}, {"count", 5}}}}}}};
    quests.Setup({{"ongoing_quests", {entry}}});
    // The count is cut to one less than the goal, 2 of 3. At 3 or more the objective would be full
    // without having been ended; this way the next kill ends it and opens step 2.
    EXPECT_THAT(quests.GetQuestText(), testing::HasSubstr("(2/3)"));
    Kill(7);
    EXPECT_TRUE(quests.IsCompleteQuest(5, 1) && quests.IsCurrentQuest(5, 2));
}

// Where each kind of happening counts: everywhere, on every floor, or only in one room.
TEST_F(QuestsInPlay, KnowWhereThingsHappen) {
    struct Case {
        const char* condition;
        void (*happen)(EventQuestTrigger&, int last);  // 0 differs in the last detail
    };
    // Each call matches its condition but for one detail, which is wrong when last is 0. The kill
    // is reported from 99, 99, 99 although its condition names dungeon 5, and it counts all the
    // same. The gimmick has to be on the right floor, and the cleared room has to be the very one.
    const Case cases[] = {
        {"type='ENTER_TOWN' townId='2' shopId='4'", [](auto& it, int last) { it.UpdateEnterTown(2, last ? 4 : 0); }},
        {"type='ENTER_DUNGEON' dungeonId='5' levelId='6' floorId='7' roomId='8'",
         [](auto& it, int last) { it.UpdateEnterDungeon(5, 6, 7, last ? 8 : 0); }},
        {"type='CLEAR_ROOM' dungeonId='5' levelId='6' floorId='7' roomId='8'",
         [](auto& it, int last) { it.UpdateClearRoom(5, 6, 7, last ? 8 : 9); }},
        {"type='ACTIVE_GIMMICK' gimCategoryId='3' dungeonId='5' levelId='6' floorId='7'",
         [](auto& it, int last) { it.UpdateActiveGimmick(3, 5, 6, last ? 7 : 8); }},
        {"type='KILL_MONSTER' monsterId='3' dungeonId='5'",
         [](auto& it, int last) { it.UpdateKillMonster(last ? 3 : 4, 99, 99, 99); }},
        {"type='GET_SKILL' skillSetId='3'", [](auto& it, int last) { it.UpdateGetSkill(last ? 3 : 4); }},
    };
    for (const Case& c : cases) {
        // Objective 3 asks for a monster that no case kills. It keeps the quest in progress after
        // step 1, so that Ongoing can still be asked for the counts.
        Load(Quest("id='1' type='MAIN'",
                   "<a id='1' step='1'><condition " + std::string(c.condition) + "/></a>" +  // two of the same
                       "<b id='2' step='1'><condition " + c.condition + "/></b>" + quest_test::Kill(3, 2, 77)));
        // The cases use the same quest id with other records, so the counts of the case before
        // have to go first.
        quests.Reset();
        quests.AddQuest(1);
        c.happen(trigger, 0);
        EXPECT_EQ(Ongoing(1).Count(1), 0) << c.condition;
        c.happen(trigger, 1);
        EXPECT_EQ(Ongoing(1).Count(1), 1) << c.condition;
        // Entering a town or a dungeon is used up by the first objective that fits, so the second
        // stays at 0. The other kinds count for both objectives at once.
        const bool arrival = std::string(c.condition).starts_with("type='ENTER");  // counts for one at a time
        EXPECT_EQ(Ongoing(1).Count(2), arrival ? 0 : 1) << c.condition;
    }
}

TEST_F(QuestsInPlay, CountWhatTheBagsHold) {
    const std::string get =
        "<o id='1' step='1'><condition type='GET_ITEM' itemType='MATERIAL' itemId='44001' count='5'/></o>";
    const std::string deliver =
        "<o id='1' step='1'><condition type='DELIVER_ITEM' itemType='MATERIAL' itemId='44002' count='3'/></o>";
    // The kill in step 2 keeps quest 1 open once its item has been found, so that the found
    // objective can be checked again after the bag has been emptied.
    Load(Quest("id='1' type='MAIN'", get + quest_test::Kill(2, 2, 7)) + Quest("id='2' type='DAILY'", deliver));
    Put(Item(Type::MATERIAL, JELLY), 2);
    EXPECT_EQ(Told(), "quests ");  // whatever happens opens quests
    quests.AddQuest(1);
    quests.AddQuest(2);
    // The two jellies that are in the bag already are told as progress 2. There is no syrup yet,
    // so quest 2 has no progress to tell.
    EXPECT_EQ(Told(), "1: 2 quests quests ");

    player.NormalBag().ClearAllItem();
    // Asks for a new count after the bag was emptied in one go. An unfinished search goes back as
    // well, here from 2 to 0.
    quests.UpdateItemProgress();
    EXPECT_EQ(Told(), "1: 0 ");
    Put(Item(Type::MATERIAL, JELLY), 5);  // the bag tells by itself
    Put(Item(Type::MATERIAL, SYRUP), 3);
    // Both entries are about an objective 1: five jellies end that of quest 1, three syrups that
    // of quest 2.
    EXPECT_EQ(Told(), "1 done 5 1 done 3 ");
    // A delivery whose items are all there is complete but remains among the quests in progress,
    // and so it can become incomplete again below.
    EXPECT_TRUE(Ongoing(2).IsComplete());

    player.NormalBag().ClearAllItem();
    quests.UpdateItemProgress();
    EXPECT_TRUE(quests.IsCompleteQuest(1, 1));  // what was found was found,
    EXPECT_FALSE(Ongoing(2).IsComplete());      // but what is handed in must be there
    quests.ClearQuest(2, 1);                    // not without end
    EXPECT_EQ(Ongoing(2).Count(1), 0);
}

TEST_F(QuestsInPlay, FindWhatLiesInTheBagsAlready) {
    // The condition has no count, and one piece is enough. A space already stands before more, so
    // unlike in quest_test::Kill the text needs none of its own.
    const auto find = [](int id, int step, int item, const char* more = "") {
        return "<o id='" + std::to_string(id) + "' step='" + std::to_string(step) + "' " + more +
               "><condition type='GET_ITEM' itemType='MATERIAL' itemId='" + std::to_string(item) + "'/></o>";
    };
    // Quests 3, 2 and 5 form a chain in which each end opens the next. In quest 1 the item listed
    // first in step 2 is missing from the bag, and the two scenes of quest 4 come in steps of
    // their own.
    Load(Quest("id='1' type='MAIN'",
               quest_test::Kill(1, 1, 7) + find(2, 2, 41001) + find(3, 2, JELLY) + find(4, 3, SYRUP)) +
         Quest("id='2' type='SUB' prevQuest='3'", find(1, 1, JELLY)) +
         Quest("id='3' type='SUB'", quest_test::Kill(1, 1, 7)) +
         Quest("id='4' type='SUB'",
               quest_test::Kill(1, 1, 7) + find(2, 2, SYRUP, "sceneId='5'") + find(3, 3, JELLY, "sceneId='6'")) +
         Quest("id='5' type='SUB' prevQuest='2'", find(1, 1, SYRUP)));
    Put(Item(Type::MATERIAL, JELLY), 1);
    Put(Item(Type::MATERIAL, SYRUP), 1);
    // This one kill ends the first objective of quests 1, 3 and 4. The end of quest 3 opens quest
    // 2, whose jelly lies in the bag, and that opens quest 5, whose syrup does too.
    Kill(7);
    EXPECT_TRUE(quests.IsCompleteQuest(1, 3) && quests.IsCurrentQuest(1, 2)) << "whatever stands first";
    EXPECT_TRUE(quests.IsCompleteQuest(2)) << "one that has just begun";
    EXPECT_TRUE(quests.IsCompleteQuest(5)) << "and what that has opened";
    // The scene number is also the objective id. Monster 9 fits no condition, so its kill is just
    // an occasion at which the objective must not end. Each UpdateEnterWorld then ends one: first
    // 2, then 3.
    for (const int scene : {2, 3}) {
        Kill(9);
        EXPECT_TRUE(quests.IsCurrentQuest(4, scene)) << "its scene waits for an arrival, and for the one before it";
        trigger.UpdateEnterWorld();
    }
    EXPECT_TRUE(quests.IsCompleteQuest(4));
    // Ends step 2 of quest 1. The syrup for step 3 has been in the bag all along, so the quest
    // ends in the same go.
    Put(Item(Type::MATERIAL, 41001), 1);
    EXPECT_TRUE(quests.IsCompleteQuest(1));
}

// Worn, spent or used up, a thing can't be handed in.
TEST_F(QuestsInPlay, CountAnewWhateverLeavesTheBag) {
    // The index of a thing is also the id of its quest, its place in slots and its place in the
    // text that ready returns.
    constexpr std::pair<Type, int> things[] = {
        {Type::EQUIPPABLE, SWORD}, {Type::AVATAR, 50102}, {Type::KEY, 22001}, {Type::QUEST, 24001}};
    std::string records;
    for (int i = 0; i < 4; ++i)
        records += Quest("id='" + std::to_string(i) + "' type='DAILY'",
                         "<o id='1' step='1'><condition type='DELIVER_ITEM' itemType='" + EnumName(things[i].first) +
                             "' itemId='" + std::to_string(things[i].second) + "'/></o>");
    Load(records);
    std::vector<ItemSlot*> slots;
    for (int i = 0; i < 4; ++i) {
        slots.push_back(&Put(Item(things[i].first, things[i].second, 501 + i)));
        quests.AddQuest(i);
    }
    // Gives one sign for each quest in the order of things: "-xxx" says that the sword can no
    // longer be handed in while the other three still can.
    const auto ready = [&] {
        std::string text;
        for (int i = 0; i < 4; ++i) text += Ongoing(i).IsComplete() ? "x" : "-";
        return text;
    };
    EXPECT_EQ(ready(), "xxxx");

    InventoryManager& inven = player.Inven();
    // The equipment bags used below belong to the current character, so one has to be selected
    // first.
    player.SelectCharacter(ActorClass::FIGHTER);
    // Kept as a reference because the same slot is emptied again at the end.
    ItemSlot& hat = player.Current()->AvatarEquipBag().SlotFor(Equipment::EquipPart::HEAD);
    inven.Wear(*slots[0], player.Current()->EquipBag().SlotFor(Equipment::EquipPart::R_HAND));
    EXPECT_EQ(ready(), "-xxx");
    inven.Wear(*slots[1], hat);
    EXPECT_EQ(ready(), "--xx");
    EXPECT_TRUE(inven.SpendKey(slots[2]->Item()));
    EXPECT_EQ(ready(), "---x");
    EXPECT_TRUE(player.UseUp(*slots[3]->Item()));
    EXPECT_EQ(ready(), "----");
    inven.TakeOff(hat);
    // Taken off, the avatar item is back in the bag and its quest is ready again. The sword is
    // still worn, and the key and the used item are gone.
    EXPECT_EQ(ready(), "-x--");
}

TEST_F(QuestsInPlay, SomeAreForOneHeroOnly) {
    Load(Quest("id='1' type='MAIN'",
               quest_test::Kill(1, 1, 7, 1, " class='ARCHER'") + quest_test::Kill(2, 1, 7, 1, " class='FIGHTER'")));
    quests.AddQuest(1);
    Kill(7);
    // Both objectives want the same monster, and one kill reaches both. It counts only for the
    // fighter's, the class of the hero in play.
    EXPECT_THAT((std::vector{Ongoing(1).Count(1), Ongoing(1).Count(2)}), ElementsAre(0, 1));
}

TEST_F(QuestsInPlay, PayForEachObjective) {
    const std::string reward =
        "<o id='1' step='1'><reward exp='30' gold='200' crystal='5'/>"
        "<condition type='KILL_MONSTER' monsterId='7'/></o>";
    // One kill ends the first objective of both quests. Quest 1 goes on to step 2, so the reward
    // checked below is that of an objective and not of a finished quest.
    Load(Quest("id='1' type='MAIN'", reward + quest_test::Kill(2, 2, 8)) + Quest("id='2' type='DAILY'", reward));
    quests.AddQuest(1);
    quests.AddQuest(2);
    Kill(7);
    EXPECT_EQ(player.Exp(), 30);
    EXPECT_EQ(player.Gold(), 1200);
    EXPECT_EQ(player.LbGold(), 200);
    EXPECT_EQ(player.Crystal(), 105);
    // LastSent lets the requests still under way be answered before it looks for the newest of
    // that name.
    EXPECT_EQ(LastSent("userlog_sync")["added_crystal"], 5);
}

// What a reward sets off may end other quests, or this one.
TEST_F(QuestsInPlay, MayEndWhileTheyAreTold) {
    Load(Quest("id='1' type='MAIN'", quest_test::Kill(1, 1, 7) + quest_test::Kill(2, 2, 8)) +
         Quest("id='2' type='MAIN'", quest_test::Kill(1, 1, 7) + quest_test::Kill(2, 2, 8)));
    quests.UpdateCompleteQuest();
    // Removes both quests from inside the event, while the manager is still handling the kill. It
    // must not go on with entries that are gone by then.
    EventManager::Instance().AddEventListener(QuestManager::QUEST_OBJECTIVE_UPDATED, [this](CustomEvent& event) {
        // Events about the list carry no objective and are passed over, so the quests are removed
        // while progress is being told.
        if (!event.Has("objectiveDesc")) return;
        quests.RemoveQuest(1);
        quests.RemoveQuest(2);
    });
    Kill(7);
    // Ongoing needs both quests to be there, so this also shows that they were opened again. The
    // kill that was being handled must not count for the new entries.
    EXPECT_EQ(Ongoing(1).Count(1) + Ongoing(2).Count(1), 0);  // both were begun anew
}

TEST_F(QuestsInPlay, ShowOnTheMaps) {
    const auto at = [](int dungeon, const char* more) {
        return "<o id='1' step='1' " + std::string(more) + "><condition type='ENTER_DUNGEON' dungeonId='" +
               std::to_string(dungeon) + "' levelId='3'/></o>";
    };
    // Quests 1 to 4 each ask for level 3 of a dungeon of their own, from 11 to 14, and differ in
    // class or type. Quests 5 and 6 have no objectives and serve only to open spots, as quest 1
    // does besides.
    Load(Quest("id='1' type='SUB' spotEnable='51'", at(11, "class='ARCHER'")) +
         Quest("id='2' type='SUB'", at(12, "class='FIGHTER'")) + Quest("id='3' type='MAIN'", at(13, "")) +
         Quest("id='4' type='DAILY'", at(14, "")) + Quest("id='5' type='TREASURE' spotEnable='52'", "") +
         Quest("id='6' type='TREASURE' spotEnable='53' clearSpotDisable='true'", "") +
         Quest("id='7' type='TREASURE'",
               "<o id='1' step='1'><condition type='ENTER_TOWN' townId='2' shopId='4'/>"
               "<optionalCondition townId='2' shopId='5'/></o>"));
    for (const int id : {1, 2, 3, 4, 7}) quests.AddQuest(id);
    for (const int id : {5, 6}) quests.ClearQuest(id);
    std::vector<std::string> icons;
    for (const int dungeon : {11, 12, 13, 14}) icons.push_back(quests.GetQuestIcon(dungeon, 3));
    // The class of an objective decides before the type of its quest: both 1 and 2 are side quests
    // but get the icon of their hero. Without a class, a main quest and a daily one differ.
    EXPECT_THAT(icons, ElementsAre("icon_main_archer", "icon_main_knight", "icon_main", "icon_main_subquest"));
    // Quest 3 wants level 3, so level 4 of the same dungeon doesn't get the main icon.
    EXPECT_EQ(quests.GetQuestIcon(13, 4), "icon_main_subquest");

    EXPECT_TRUE(quests.HasQuestOnDungeon(QuestType::NONE, 14) && !quests.HasQuestOnDungeon(QuestType::MAIN, 14));
    EXPECT_EQ(quests.GetQuestOnDungeon(QuestType::NONE, 0)->_questId, 1);  // in any dungeon
    // Shop 5 is named only by the optional condition of quest 7. HasQuestOnTown accepts that,
    // while GetQuestOnTown finds no quest for it.
    EXPECT_TRUE(quests.HasQuestOnTown(QuestType::NONE, 2) && quests.HasQuestOnTown(QuestType::NONE, 2, 5));
    EXPECT_FALSE(quests.HasQuestOnTown(QuestType::NONE, 2, 6) || quests.GetQuestOnTown(QuestType::NONE, 2, 5));
    std::vector<bool> open;
    for (const int spot : {51, 52, 53, 54}) open.push_back(quests.CanEnterSpot(spot));
    // Spot 51 is open through quest 1, which is in progress, and 52 through quest 5, which is
    // complete. Spot 53 closes with the end of quest 6 because of clearSpotDisable, and no quest
    // names 54.
    EXPECT_THAT(open, ElementsAre(true, true, false, false));
}

TEST_F(QuestsInPlay, ShowInATownWhoIsMeant) {
    const auto call = [](const char* hero, int shop) {
        return "<o id='1' step='1' " + std::string(hero) + "><condition type='ENTER_TOWN' townId='9' shopId='" +
               std::to_string(shop) + "'/></o>";
    };
    Load(Quest("id='11' type='SUB'", call("class='FIGHTER'", 1)) +
         Quest("id='12' type='SUB'", call("class='ARCHER'", 2)) + Quest("id='13' type='SUB'", call("", 2)));
    for (const int id : {11, 12, 13}) quests.AddQuest(id);
    std::vector<std::string> icons;
    // Shop 1 is wanted by the fighter alone. Shop 2 is wanted by the archer and by everybody, and
    // there the common icon wins. No objective names shop 0, and it gets the common icon too.
    for (const int shop : {1, 2, 0}) icons.push_back(quests.GetTownQuestIcon(9, shop));
    EXPECT_THAT(icons, ElementsAre("icon_main_knight", "icon_main", "icon_main")) << "a hero's own, or everybody's";
}

TEST_F(QuestsInPlay, AreListedByTypeAndTheOtherHerosLast) {
    Load(Quest("id='90' type='MAIN' class='ARCHER'", quest_test::Kill(1, 1, 6)) +
         Quest("id='91' type='SUB'", quest_test::Kill(1, 1, 7, 5)) +
         Quest("id='92' type='DAILY'", quest_test::Kill(1, 1, 7)) +
         Quest("id='93' type='MAIN'", quest_test::Kill(1, 1, 8) + quest_test::Kill(2, 2, 8, 2) +
                                          quest_test::Kill(3, 2, 9) + quest_test::Kill(4, 3, 8)));
    // Added in the order of their ids, so the order of the text can't come from the order of
    // adding.
    for (const int id : {90, 91, 92, 93}) quests.AddQuest(id);
    Kill(7);
    Kill(8);
    Kill(9);
    // Finished objectives are green, those of earlier and later steps are left out, and counts
    // appear only where more than one is asked for. The number in an objective's name is the quest
    // id times 100 plus the objective id, 93 * 100 + 2 = 9302. The kill of monster 8 that ended
    // step 1 isn't counted for objective 2, which stands at 0 of 2.
    EXPECT_EQ(quests.GetQuestText(),
              "[F3EEA8]quest_name_93 (2/3)[FFFFFF]\n -questObject_name_9302 (0/2)\n"
              "[1EFF00] -questObject_name_9303[FFFFFF]\n"
              "[29E8FF]quest_name_92[FFFFFF]\n[1EFF00] -questObject_name_9201[FFFFFF]\n"
              "[50DE90]quest_name_91[FFFFFF]\n -questObject_name_9101 (1/5)\n"
              "[F3EEA8]quest_name_90[FFFFFF]\n -questObject_name_9001\n");
}

TEST_F(QuestsInPlay, DevelopersMayChange) {
    // Quests 1, 2 and 3 form a chain. Quests 4 and 5 wait for each other, so neither could ever
    // open by play, and a walk along prevQuest would never end without a mark for those already
    // visited.
    Load(Quest("id='1' type='MAIN'", quest_test::Kill(1, 1, 7, 3)) +
         Quest("id='2' type='MAIN' prevQuest='1'", quest_test::Kill(1, 1, 7)) +
         Quest("id='3' type='SUB' prevQuest='2'", quest_test::Kill(1, 1, 7)) +
         Quest("id='4' type='SUB' prevQuest='5'", quest_test::Kill(1, 1, 7)) +
         Quest("id='5' type='SUB' prevQuest='4'", quest_test::Kill(1, 1, 7)) +
         Quest("id='1001' type='MAIN'", quest_test::Kill(1, 1, 7)));
    // Clearing a quest clears what it waits for as well, here quest 1, and opens what follows,
    // here quest 3.
    quests.ClearQuest(2);
    EXPECT_TRUE(quests.IsCompleteQuest(1) && quests.IsCompleteQuest(2) && quests.IsCurrentQuest(3));
    quests.UnclearQuest(1);
    quests.UpdateCompleteQuest();
    // Ends the only objective without its three kills, and with it the quest, which
    // UpdateCompleteQuest has just opened again.
    quests.ClearQuest(1, 1);
    EXPECT_TRUE(quests.IsCompleteQuest(1));
    // With quests 1 and 2 complete, 1001 is the main quest that is left.
    quests.ClearCurrentMainQuest();
    EXPECT_TRUE(quests.IsCompleteQuest(1001));
    EXPECT_TRUE(quests.DeleteQuest(3));
    EXPECT_FALSE(quests.DeleteQuest(3));
    quests.Reset();
    quests.ClearQuest(4);
    EXPECT_TRUE(quests.IsCompleteQuest(4) && quests.IsCompleteQuest(5))
        << "each once, though they wait for one another";
    quests.Reset();
    EXPECT_FALSE(quests.IsCompleteQuest(1) || quests.IsCurrentQuest(2));
    EXPECT_TRUE(quests.IsCurrentQuest(1001));
    // Quest 78 isn't in the table, so it can be neither added nor removed.
    EXPECT_FALSE(quests.AddQuest(78) || quests.RemoveQuest(78));
    EXPECT_EQ(log.Count(Level::Error), 2);
}

}  // namespace quest_test
