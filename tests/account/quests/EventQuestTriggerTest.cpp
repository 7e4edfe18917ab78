/*
 * Loads small trigger tables, reports entering the world, a town or a dungeon, and reads off which
 * event scenes start. A trigger fires if its place, required switches and required quests fit and
 * its repeat count is not used up; each firing is counted in the switch it targets and saved in
 * the preferences. Quests react to the same reports and go first, and nothing new starts while a
 * scene is playing. Scenes() therefore has to end what is playing before the next report can have
 * an effect.
 */
#include <gmock/gmock.h>

#include "account/quests/QuestWorld.h"
#include "core/PlayerSettings.h"
#include "engine/files/Preferences.h"
#include "screens/dungeon/event/EventPopup.h"
#include "stage/StageInstance.h"

using testing::ElementsAre;

namespace event_quest_trigger_test {

class Triggers : public QuestWorld {
protected:
    // Attributes of each trigger but its id.
    void Load(std::initializer_list<const char*> triggers) {
        std::string xml;
        // Ids run from 1 in the order of the list, and each trigger counts in the switch of the
        // same number. A test can thus refer to a switch by the position of its trigger.
        for (int id = 1; const char* attributes : triggers) {
            const std::string number = std::to_string(id++);
            xml += "<t id='" + number + "' targetEventSwitch='" + number + "' " + attributes + "/>";
        }
        // The quest exists so that a trigger can require 1001; nothing begins or clears it here.
        QuestWorld::Load("<quest id='1001' type='TREASURE'/>");
        EXPECT_TRUE(TableManager::Instance().LoadTable("eventQuestTriggerData",
                                                       TableAsset("<triggers>" + xml + "</triggers>")));
    }
    // The scenes that are playing now; they end.
    std::vector<int> Scenes() {
        std::vector<int> ids;
        // Ending a scene takes effect in the following frame. Only then can one that was waiting
        // come up, so the search starts over until none is left.
        while (auto* scene = engine::Scene::Current().First<EventPopup>()) {
            runtime.Frame(0.02f);
            ids.push_back(scene->Desc()->_id);
            scene->RequestFinishEvent();
            runtime.Frame(0.02f);
        }
        return ids;
    }
};

TEST_F(Triggers, FireInTheirPlaceAndAsOftenAsTheyMay) {
    Load({"condition='ENTER_WORLD' repeat='2' eventSceneId='1011'", "condition='ENTER_WORLD' eventSceneId='1012'",
          "condition='ENTER_TOWN' townId='2' shopId='4' eventSceneId='1041'",
          "condition='ENTER_TOWN' townId='2' eventSceneId='1042'",
          "condition='ENTER_DUNGEON' dungeonId='5' eventSceneId='1061'",
          "condition='ENTER_DUNGEON' dungeonId='5' levelId='6' floorId='7' roomId='8' eventSceneId='1062'",
          "condition='ENTER_DUNGEON' dungeonId='5' eventSceneId='4'"});
    const auto world = [&] {
        trigger.UpdateEnterWorld();
        return Scenes();
    };
    // Both world triggers fit, but one report plays one scene. The first is used up after two
    // times, and from then on the second gets its turn.
    EXPECT_THAT(world(), ElementsAre(1011));
    EXPECT_THAT(world(), ElementsAre(1011));
    EXPECT_THAT(world(), ElementsAre(1012));
    EXPECT_THAT(world(), ElementsAre(1012));  // without end
    const auto town = [&](int townId, int shopId) {
        trigger.UpdateEnterTown(townId, shopId);
        return Scenes();
    };
    // Trigger 4 fits town 2 as well but stays silent when shop 4 has a trigger of its own; it
    // plays for shop 0.
    EXPECT_THAT(town(2, 4), ElementsAre(1041));
    EXPECT_THAT(town(2, 0), ElementsAre(1042));
    EXPECT_THAT(town(3, 4), ElementsAre());
    const auto dungeon = [&](int level, int room) {
        trigger.UpdateEnterDungeon(5, level, 7, room);
        return Scenes();
    };
    // In a dungeon several triggers may fire at one report, and their scenes play one after the
    // other. Trigger 5 names no level or room and fits everywhere in dungeon 5, whereas trigger 6
    // needs all four numbers to match.
    EXPECT_THAT(dungeon(6, 8), ElementsAre(1061, 1062));
    EXPECT_THAT(dungeon(1, 0), ElementsAre(1061));
    // Trigger 2 has no limit but is counted anyway. Trigger 7, with scene 4, never played and
    // leaves no entry.
    EXPECT_EQ(engine::Preferences::Current().GetString("EVENT_SWITCH"),
              R"({"event_switch":[{"id":1,"count":2},{"id":2,"count":2},{"id":3,"count":1},{"id":4,"count":1},)"
              R"({"id":5,"count":2},{"id":6,"count":1}]})");
}

TEST_F(Triggers, WaitForSwitchesAndQuests) {
    Load({"condition='ENTER_WORLD' requiredEventSwitch='2' repeat='1' eventSceneId='1011'",
          "condition='ENTER_TOWN' repeat='2' eventSceneId='1012'",
          "condition='ENTER_DUNGEON' requiredQuestId='0;1001' eventSceneId='1041'"});
    // Switch 2 is on only when its trigger has fired as often as its repeat says. After the first
    // round it stands at 1 of 2, so the world scene is still held back in the second; after that
    // round it stands at 2.
    for (int i = 0; i < 2; ++i) {
        trigger.UpdateEnterWorld();
        EXPECT_THAT(Scenes(), ElementsAre());
        trigger.UpdateEnterTown(0, 0);
        EXPECT_THAT(Scenes(), ElementsAre(1012));
    }
    trigger.UpdateEnterWorld();
    EXPECT_THAT(Scenes(), ElementsAre(1011));
    // The 0 in the list of quests asks for nothing, but 1001 is not cleared yet, so the trigger
    // has to wait.
    trigger.UpdateEnterDungeon(0, 0, 0, 0);
    EXPECT_THAT(Scenes(), ElementsAre());
    quests.ClearQuest(1001);
    trigger.UpdateEnterDungeon(0, 0, 0, 0);
    EXPECT_THAT(Scenes(), ElementsAre(1041));
    trigger.Reset();
    EXPECT_FALSE(trigger.CheckSwitchOn(2));
}

TEST_F(Triggers, QuestsComeFirstAndScenesOneAfterTheOther) {
    Load({"condition='ENTER_WORLD' eventSceneId='1011'"});
    // The second step waits for a skill, so the quest stays open after its first step without
    // reacting to the world again.
    QuestWorld::Load(R"(<quest id="1" type="MAIN"><objectives><o id="1" step="1" sceneId="1012">
                            <condition type="ENTER_WORLD"/></o><o id="2" step="2"><condition type="GET_SKILL"/></o>
                        </objectives></quest>)");
    quests.UpdateCompleteQuest();
    trigger.UpdateEnterWorld();
    // This report is lost, not queued: Scenes() finds the quest's scene alone, and 1011 needs a
    // further report.
    trigger.UpdateEnterWorld();  // the quest's scene is playing
    EXPECT_THAT(Scenes(), ElementsAre(1012));
    trigger.UpdateEnterWorld();
    EXPECT_THAT(Scenes(), ElementsAre(1011));
}

TEST_F(Triggers, TheFirstSceneTeachesTheControlsThatThePlayerHas) {
    const auto staged = [] { return StageInstance::ParseSetupJson(SceneManagerGame::Instance()->SetupJson()).eventId; };
    EXPECT_TRUE(EventQuestTrigger::ExecuteEventScene(1001));
    EXPECT_EQ(staged(), 1001);
    engine::Preferences::Current().SetInt("ControlType", 1);
    // The settings keep their own copy of the preferences, so the changed control type has no
    // effect until they are read again. Then a request for 1001 stages 1002 instead.
    PlayerSettings::Instance().UpdatePrefs();
    EXPECT_TRUE(EventQuestTrigger::ExecuteEventScene(1001));
    EXPECT_EQ(staged(), 1002);
    EXPECT_FALSE(EventQuestTrigger::ExecuteEventScene(4));
}

// The account takes in items and skills before it has quests.
TEST(TriggersAtTheLogin, ForgetWhatHappensBeforeThereAreQuests) {
    EventQuestTrigger trigger;
    // There is nothing to compare here: the test passes if both calls return although no quests
    // have been set up.
    trigger.UpdateGetItem(ItemDescriptor::ItemType::SKILL, 1);
    trigger.UpdateEnterWorld();
}

}  // namespace event_quest_trigger_test
