// What the walks through the menus and the town (MenusTest, TownTest) don't come by, on every device: the maps, the
// chat, a fight, and the remaining screens.
#include <gmock/gmock.h>

#include <nlohmann/json.hpp>
#include <ranges>

#include "account/BossRun.h"
#include "account/RecordManager.h"
#include "account/items/ItemBase.h"
#include "core/GlobalConfiguration.h"
#include "core/PlayerSettings.h"
#include "core/RepeatButton.h"
#include "core/Well512.h"
#include "data/economy/QuestDescriptor.h"
#include "data/store/TableManager.h"
#include "data/world/WorldDescriptor.h"
#include "engine/files/Localization.h"
#include "engine/ui/Controls.h"
#include "engine/ui/Layout.h"
#include "engine/ui/Panel.h"
#include "screens/dungeon/quest/QuestBoardPopup.h"
#include "screens/dungeon/quest/QuestInfoPopup.h"
#include "screens/dungeon/quest/QuestPopup.h"
#include "screens/dungeon/run/BootyInfoPopup.h"
#include "screens/dungeon/run/CrystalBoxOpenPopup.h"
#include "screens/dungeon/run/CrystalBoxPopup.h"
#include "screens/dungeon/run/DungeonResultPopup.h"
#include "screens/dungeon/run/EnterLevelPopup.h"
#include "screens/dungeon/run/PortalPopup.h"
#include "screens/dungeon/run/ResurrectionPopup.h"
#include "screens/dungeon/social/OptionPopup.h"
#include "screens/dungeon/social/RankingRewardPopup.h"
#include "screens/items/bag/PreviewPopup.h"
#include "screens/items/dialogs/ItemRaritySellPopup.h"
#include "screens/items/sheet/ItemPopup.h"
#include "shell/OpenPopup.h"
#include "shell/TutorialPopup.h"
#include "shell/net/GameServer.h"
#include "stage/Stage.h"
#include "stage/StageInstance.h"
#include "stage/hud/BossRoomPopup.h"
#include "stage/hud/UIFollowTarget.h"
#include "support/OnEveryDevice.h"
#include "support/Walker.h"
#include "units/Unit.h"

namespace sight_test {

// The numbers serve in more than one place: CELLAR is tapped on the map and looked up in the table
// of dungeons, PRIORY is looked up there and also used as the spotId of a stage.
constexpr int TOWN = 1001, PRIORY = 1101, CELLAR = 1301, HALL = 2001, RING = 3001, PUB = 8001;

// Brings a screen up by the shortest way, often without walking to it, and then compares the
// rectangles that its parts cover on the device at hand.
class Sights : public OnEveryDevice {
protected:
    // The target has to lie with the manager before the event is sent, because the event itself
    // carries none.
    StageInstance& Enter(SetupTarget target) {
        manager->SetSetupJson(StageInstance::MakeSetupJson(target));
        Go("ENTER_STAGE");
        Pass(7);  // until its name has faded
        // The cast isn't checked: it relies on the stage being the current scene after these seven
        // seconds.
        return *static_cast<Stage*>(manager->CurrentScene())->CurrentStageInstance();
    }
    // Setup comes before the push, so the popup is filled in when it fades in. The prefix is the
    // path below Prefab/UI/, and a prefab in the Popup folder has to be given with it, as
    // "Popup/CrystalBoxPopup".
    template <class Popup, class... Arguments>
    void Push(const std::string& prefab, Arguments... arguments) {
        engine::Object& popup = *ResourceManager::Create("Prefab/UI/" + prefab, manager->UIRoot());
        popup.Get<Popup>()->Setup(arguments...);
        manager->PushModal(&popup, {.fade = true});
    }
    // One prefab shows the results of several kinds of run. The pointer to a member chooses which
    // setup fills it, such as SetupBossrun or SetupSurvival.
    void Open(void (DungeonResultPopup::*setup)(DungeonResultPopup::Result), DungeonResultPopup::Result result) {
        engine::Object& popup = *ResourceManager::Create("Prefab/UI/Popup/DungeonResultPopup", manager->UIRoot());
        (popup.Get<DungeonResultPopup>()->*setup)(std::move(result));
        manager->PushModal(&popup);
    }
    // Find's result is dereferenced at once, so the id must be in the table.
    static const DungeonDescriptor& Dungeon(int id) { return *TableManager::Instance().World()._dungeons.Find(id); }

    // Parts may touch, but a shared area above 0 fails. The paths in the message tell which two
    // they were.
    void ExpectApart(const engine::Object& a, const engine::Object& b) {
        EXPECT_EQ(ui::Overlap(OnScreen(a), OnScreen(b)), 0) << a.Path() << " meets " << b.Path();
    }
    // Hidden spots are passed over, so a test that cares for a locked place has to switch it on
    // first. The plate is measured apart from its spot, because a name can reach further than the
    // picture.
    void ExpectSpotsFree() {
        for (const auto& spot : Screen().FindBelow("Spots")->Children()) {
            if (!spot->Active()) continue;
            for (const engine::Object* part : {spot.get(), spot->Find("Plate")})
                ExpectApart(Screen().Part("ControlPanel/QuestInfo/Ground"), *part);
            // Screen places count from the middle: at an adjusted width of 1280 the left edge is
            // -640, and a plate has to begin to the right of it.
            EXPECT_GT(OnScreen(spot->Part("Plate")).x, -static_cast<float>(manager->AdjustWidth()) / 2) << spot->Name();
        }
    }
    // Both orders of a pair come up. That makes the test of house against house run twice, but it
    // is needed for the plates: A is held against B's plate in one round, and B against A's in the
    // other.
    void ExpectHousesApart() {
        const auto& houses = Screen().FindBelow("Spots")->Children();
        for (const auto& house : houses)
            for (const auto& other : houses)
                if (house != other) ExpectApart(*house, *other), ExpectApart(*house, other->Part("Plate"));
    }

    // Asked of the manager at each use, so that the same helpers work in the town and in the pub.
    GameServer& Pub() const { return *manager->GameServerObj()->Get<GameServer>(); }
    // Waits until the line has come back as the last of the queue, so that lines sent in a row
    // keep their order. Only the end is compared, which leaves room for what stands before the
    // text, and a text must therefore differ from the line before it.
    void Say(const std::string& text) {
        Pub().Send(LocalizedChatRequest{
            ._name = player.Name(), ._chat = text, ._localization = GlobalConfiguration::GetLocalizationIndex()});
        EXPECT_TRUE(Until([&] { return !Pub().ChatQueue().empty() && Pub().ChatQueue().back().ends_with(text); }));
    }
    // Reads the last lines, opens all of them, and drags back to the older ones.
    void Chat(const std::string& place) {
        // The place is part of the spoken line, so for "town" both labels have to end with
        // "town.", and a line left over from another place wouldn't pass. It also begins the names
        // of the pictures.
        engine::Object& controls = Screen().Part("ControlPanel");
        Say("Evening, " + place + ".");
        Pass(0.3f);
        Picture(place + "_lines");
        EXPECT_THAT(ReadLabel(controls.Part("ChatHud/Panel/Label")), testing::EndsWith(place + "."));
        Tap(controls.Part("ChatButton"));
        Pass(0.3f);
        Picture(place + "_all_lines");
        engine::Object& list = controls.Part("ChatHudFull/Panel");
        EXPECT_THAT(ReadLabel(list.Part("Label")), testing::EndsWith(place + "."));
        ExpectClear(controls.Part("ChatButton"));
        // What is drawn over what is decided between panels, so the label's nearest panel is
        // sought rather than the label itself.
        const ui::Panel& quests = *Screen().FindBelow("QuestLabel")->GetInParents<ui::Panel>();
        EXPECT_GT(list.Get<ui::Panel>()->Depth(), quests.Depth()) << "a long list of quests reaches over the lines";
        EXPECT_TRUE(controls.Part("ChatHudFull/ScrollBar/Thumb").ActiveInScene());
        // The half second lets the list come to rest. If it had stayed at its newest lines or
        // sprung back to them, the progress would be 0.9 or more.
        Drag(list.Path(), {0, -120});
        Pass(0.5f);
        EXPECT_LT(list.Get<ui::ScrollView>()->Progress().y, 0.9f);
        // The button that opened the long list closes it again, so the caller gets the screen back
        // as it was.
        Tap(controls.Part("ChatButton"));
    }
};
ON_EVERY_DEVICE(Sights);

TEST_P(Sights, TheMapsShowAllTheirPlaces) {
    // Experience and quests come first, because they decide what the map and the note have to
    // show. The cellar and the hall are then switched on by hand, or ExpectSpotsFree could pass
    // them over as hidden.
    Earn({.exp = 30'000});
    for (const int quest : {1040, 2001}) Complete(quest);
    for (const int dungeon : {CELLAR, HALL}) Spot(dungeon).SetActive(true);
    ui::Label& note = Screen().Part<ui::Label>("ControlPanel/QuestInfo/QuestLabel");
    See("world");
    ExpectSpotsFree();
    EXPECT_EQ(player.Quest().ProgressDict().size(), 6u);
    EXPECT_FALSE(note.IsCut()) << "nowhere else could the rest be read";
    // A copy, since the label's text changes with the selected hero and is compared with this one.
    const std::string fighters = note.Text();
    player.SelectCharacter(ActorClass::ARCHER);
    EXPECT_NE(note.Text(), fighters) << "her own come first";
    EXPECT_FALSE(note.IsCut());
    player.SelectCharacter(ActorClass::FIGHTER);

    // Picks a language that differs from the present one: Korean turns to Spanish, anything else
    // to Korean. Otherwise the comparison below would find the same text twice.
    const std::string before = note.Text(), language = GlobalConfiguration::GetLocalization();
    GlobalConfiguration::SetLocalization(language == "Korean" ? "Spanish" : "Korean");
    EXPECT_NE(ReadLabel(note.Host()), before);
    // The note could have been rewritten on its own. This label shows that the rest of the screen
    // follows the language too.
    EXPECT_THAT(TextOf("WorldUI(Clone)/ControlPanel/CharacterLabel"),
                testing::EndsWith(engine::Localized("HERO_FIGHTER")));
    // The language is a global setting, so it is put back before the town is looked at, and for
    // the tests that run afterwards.
    GlobalConfiguration::SetLocalization(language);

    // From here on the label held in note belongs to a screen that is being left. The town's own
    // label is therefore looked up afresh below.
    Tap(Spot(TOWN));
    Arrive();
    Pass(6);  // until its name has faded
    See("town");
    ExpectSpotsFree();
    EXPECT_FALSE(Screen().Part<ui::Label>("ControlPanel/QuestInfo/QuestLabel").IsCut());
    ExpectHousesApart();
}

TEST_P(Sights, TheChatIsReadInTheTownAndInThePub) {
    PlayerSettings::Instance().AgreeChatPolicy();
    // Say sends the player's name along with each line, so the name is settled before the first
    // one.
    player.SendToChangeName("Ann");
    Settle();
    Tap(Spot(TOWN));
    Arrive();
    // An assertion, because without a connection each of the following lines would wait in vain.
    ASSERT_TRUE(Until([&] { return Pub().IsConnected(); }));
    // Five lines, from 'a' to 'e', of 18 + 150 = 168 characters. The 150 have no space among them,
    // so the label has to break inside a word. The changing letter gives each line another ending,
    // which Say needs to tell it from the one before.
    for (char letter = 'a'; letter < 'f'; ++letter) Say("Do you hear that? " + std::string(150, letter));
    for (const char* line : {"The frogs again.", "Anybody for the cellar?", "Not in these boots."}) Say(line);
    Chat("town");
    Enter({.spotId = PUB, .levelId = 10});
    Chat("pub");
    See("pub");
    EXPECT_EQ(TextOf("StageUI(Clone)/TipLabel"), "") << "advice for dungeons";
}

TEST_P(Sights, NobodyTalksOverAFight) {
    constexpr int BOSS = 2104, JELLY = 2101;
    // The seed comes before the stage is entered, so that what is drawn while it is built is the
    // same in each run.
    Well512::Seed(1);
    StageInstance& ring = Enter({.spotId = RING, .levelId = 1});
    Unit& hero = *ring.Player();
    Unit& boss = *ring.AddUnit({.id = BOSS, .x = hero.x(), .y = hero.y() + 3});
    ring.SetBossHpBar(&boss);
    // In order of importance: the boss, the hero, then the others.
    std::vector<Unit*> speakers = {&boss, &hero};
    // Steps from the hero's cell. The first three crowd around him; the last two stand to the left
    // of the boss, who is at (0, 3), one a row above him and one two rows below. That makes seven
    // speakers.
    for (const GridCell way : {GridCell(0, -1), GridCell(-1, -1), GridCell(1, 0), GridCell(-3, 4), GridCell(-3, 1)})
        speakers.push_back(ring.AddUnit({.id = JELLY, .x = hero.x() + way.x, .y = hero.y() + way.y}));
    std::vector<engine::Ref<engine::Object>> bubbles;
    // The least important speak first, so the bubbles of the hero and the boss come last and can't
    // win their place by being early. It also puts the boss's at rbegin()[0] and the hero's at
    // rbegin()[1].
    for (Unit* speaker : speakers | std::views::reverse)
        bubbles.push_back(ring.AddHUDChat(speaker, "Wipe your boots, there are people dying in here!"));
    Pass(0.5f);
    Picture("bubbles");

    EXPECT_TRUE(bubbles.rbegin()[0]->Active() && bubbles.rbegin()[1]->Active()) << "the boss and the hero are heard";
    // The two places counted from the end hold good only until the hidden bubbles are taken out,
    // so this follows the check above.
    std::erase_if(bubbles, [](const auto& bubble) { return !bubble->Active(); });
    EXPECT_EQ(bubbles.size(), 3u) << "and one of the others";
    for (const auto& bubble : bubbles) {
        ExpectClear(*bubble);
        // Two bubbles may share a sliver below 2 % of this one's area: a bubble of 200 by 50
        // covers 10,000, so less than 200 is let pass.
        const Rect place = OnScreen(*bubble);
        for (const auto& other : bubbles)
            if (other != bubble) EXPECT_LT(ui::Overlap(place, OnScreen(*other)), 0.02f * place.width * place.height);
        // The point one unit above the ground stands for the figure's body. PlaceOf turns it into
        // the coordinates of the bubble, and no bubble may cover it, whoever speaks.
        for (const Unit* figure : {&hero, &boss})
            EXPECT_FALSE(
                place.Contains(bubble->Get<UIFollowTarget>()->PlaceOf(figure->Host().Position() + vec3(0, 1, 0))));
    }
}

TEST_P(Sights, ABossLeavesThePadFree) {
    // Scale and kind of control are set before the stage is entered, so that its pad is laid out
    // with them from the start.
    engine::Preferences::Current().SetFloat("CONTROL_SCALE", 1);
    const Walker pad(Walker::Control::CLASSIC);
    StageInstance& ring = Enter({.spotId = RING, .levelId = 1});
    OpenPopup<BossRoomPopup>("BossRoomPopup", BossRoomPopup::Room{});
    Settle();
    See("boss");
    // Buttons without a method name are left out, since they don't act as arrows.
    for (const RepeatButton* arrow :
         ring.StageUI()->Part("ControlPanel/ClassicBackground").GetAllInChildren<RepeatButton>())
        if (!arrow->MethodName.empty()) ExpectApart(Screen().Part("Background/More"), arrow->Host());
}

TEST_P(Sights, TheLargestFloorsLeaveRoomForTheirNames) {
    // The seed keeps the floor, and with it the extent of the minimap, the same from run to run.
    Well512::Seed(1);
    StageInstance& floor = Enter({.spotId = PRIORY, .levelId = 30, .floorId = 2});
    See("floor");
    ExpectApart(floor.StageUI()->Part("Minimap/Background/Ground"),
                *floor.StageUI()->Find("UIPanel-Common/Background/StageLabel"));
}

TEST_P(Sights, TheRemainingScreensCanBeRead) {
    const TableManager& tables = TableManager::Instance();
    const DungeonLevelDescriptor& firstLevel = *Dungeon(PRIORY)._levelDict.Find(10);
    // Goes through the options to the screen behind one of their buttons. The options may still
    // lie below it, which is why the loop at the end pops until nothing is left.
    const auto options = [&](const char* button) {
        OptionPopup::Open();
        Settle();
        Tap(Screen().Part("Background").Part(button));
    };
    // A name for the picture and the way to open the screen. The openers run inside this test, so
    // they may hold its locals by reference.
    const std::pair<const char*, std::function<void()>> screens[] = {
        {"saved_run",
         [&] {
             // The run is saved before the popup opens, so the popup finds one that stands at
             // floor 3.
             BossRun::Instance().Save({.startFloorId = 3});
             EnterLevelPopup::Open({&Dungeon(CELLAR), Dungeon(CELLAR)._levelDict.Find(1)});
         }},
        {"booty", [&] { OpenPopup<BootyInfoPopup>("BootyInfoPopup", firstLevel); }},
        {"portal",
         [] {
             OpenPopup<PortalPopup>("PortalPopup",
                                    PortalPopup::Request{.type = DungeonBossInfoDescriptor::BossType::HARD,
                                                         .kind = 1,
                                                         .title = engine::Localized("MOVE_HARD_DUNGEON")});
         }},
        {"fallen",
         [&] {
             Push<ResurrectionPopup>("ResurrectionPopup",
                                     ResurrectionPopup::Offer{.resurrectionCount = 2, .tipDesc = 8, .anew = true});
         }},
        {"cellar_result", [&] { Open(&DungeonResultPopup::SetupBossrun, {.reached = 5, .defeated = 12}); }},
        {"ring_result", [&] { Open(&DungeonResultPopup::SetupSurvival, {.reached = 15, .defeated = 3}); }},
        {"example", [&] { ItemPopup::Open()->Setup(*tables.FindEquippableItem(1113), 1, ItemPopup::OpenMode::NONE); }},
        {"box",
         [&] {
             Push<CrystalBoxOpenPopup>("Popup/CrystalBoxOpenPopup", CrystalBoxOpenPopup::Offer{.needCrystal = 20});
         }},
        {"box_opened",
         [&] {
             // Filled before the push, because Push hands its arguments over by value.
             CrystalBoxPopup::Reward reward{.gold = 250, .crystal = 5};
             for (const int id : {1111, 1311}) reward.items.Add(ItemBase::CreateItem(0, Type::EQUIPPABLE, id), 1);
             Push<CrystalBoxPopup>("Popup/CrystalBoxPopup", reward);
         }},
        {"quest", [&] { Push<QuestInfoPopup>("QuestInfoPopup", tables.FindQuest(2001)); }},
        {"quest_board",
         [&] {
             engine::Preferences::Current().SetBool("QUEST_BOARD_TUTORIAL", true);
             OpenPopup<QuestBoardPopup>("QuestBoardPopup",
                                        std::make_shared<std::vector<int>>(std::vector{3001, 3002, 3003}));
         }},
        {"banner",
         [&] {
             // The manager owns this banner already, so it is set up and pushed as it is instead
             // of being made from a prefab.
             manager->QuestPopup()->Get<QuestPopup>()->Setup(&tables.FindQuest(1001)->_objectives.back(), true);
             manager->PushModal(manager->QuestPopup());
         }},
        {"prizes",
         [&] {
             OpenPopup<RankingRewardPopup>("RankingRewardPopup", tables.RankingRewards(),
                                           std::vector<std::string>{"Ann"});
         }},
        {"rival",
         [] {
             // The braces spell {"fighter": {"equipment": [2731]}}: a pair that begins with a
             // string becomes a member of an object, a number alone in braces becomes a list.
             OpenPopup<PreviewPopup>("PreviewPopup", "Ann", Json{{"fighter", {{"equipment", {2731}}}}},
                                     ActorClass::FIGHTER);
         }},
        {"sell_by_rarity",
         [&] {
             // The callback is empty, which will do because the sale isn't confirmed here.
             OpenPopup<ItemRaritySellPopup>("ItemRaritySellPopup", player.DefaultBag(),
                                            ItemRaritySellPopup::ConfirmCallback());
         }},
        {"tutorial", [] { TutorialPopup::Open(4001, 0); }},
        {"languages", [&] { options("LanguageButton"); }},
        {"account", [&] { options("AccountButton"); }},
        {"note_and_question",
         [&] {
             // Both are raised before the picture is taken, so that it shows the message together
             // with the question.
             manager->ShowAlertPopup({.title = "Rest",
                                      .message = "A bed for the night?",
                                      .confirmStr = "Yes",
                                      .cancelStr = "No",
                                      .needGold = 50});
             manager->ShowMessage(engine::Localized("NOT_ENOUGH_GOLD"));
         }},
    };
    // The screens share one scene, so each is cleared away before the next: PopModal is repeated
    // until it finds nothing to close, with a moment for each closing.
    for (const auto& [name, open] : screens) {
        open();
        Settle();
        // Without this a screen that failed to open would go unnoticed, and See would judge the
        // bare one behind it.
        EXPECT_GT(manager->PopupCount(), 0) << name;
        See(name);
        while (manager->PopModal()) Pass(0.1f);
    }
}

}  // namespace sight_test
