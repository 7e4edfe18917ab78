// A player looks into every menu, on the map and in a dungeon, and the log has nothing to complain of.
#include <nlohmann/json.hpp>

#include "account/items/ItemSlot.h"
#include "account/log/UserlogManager.h"
#include "account/mail/Mailbox.h"
#include "actors/actions/ActorActionMove.h"
#include "core/Well512.h"
#include "data/economy/QuestDescriptor.h"
#include "data/store/TableManager.h"
#include "engine/files/Localization.h"
#include "engine/files/Settings.h"
#include "engine/ui/Panel.h"
#include "screens/dungeon/quest/QuestPopup.h"
#include "shell/net/NetworkManager.h"
#include "stage/Stage.h"
#include "stage/StageInstance.h"
#include "support/OnEveryDevice.h"
#include "units/Unit.h"

namespace menus_test {

const std::string MAP = "WorldUI(Clone)/ControlPanel/", HUD = "StageUI(Clone)/UIPanel-Common/";
const std::string BAG = "InventoryPopup", HERO = "CharacterPopup", SKILLS = "SkillPopup", ITEM = "ItemPopup";
const std::string OPTIONS = "OptionPopup(Clone)", MARKET = "BlackMarketPopup(Clone)";
constexpr int PRIORY = 1101, SMUGGLER = 100200102, COAT = 2013, SWORD_OF_LEVEL_12 = 1133, NAILS = 41001;

class Menus : public OnEveryDevice {
protected:
    // GoRound opens the first two cells of the bag, so there must be at least two things in it.
    Menus() {
        engine::Settings::Current().Set("testing", "1");
        Earn({.gold = 9000, .crystal = 300});  // enough for whatever the smuggler has
        Give(Type::EQUIPPABLE, COAT);
        Give(Type::EQUIPPABLE, SWORD_OF_LEVEL_12);
    }
    // Runs after each test, so a single warning or error fails a test whose own checks all passed.
    ~Menus() override {
        for (const auto& [level, text] : log.Lines()) EXPECT_EQ(level, engine::log::Level::Info) << text;
    }

    // The screen must be on top afterwards.
    void Open(engine::Object& button, const std::string& screen) {
        Tap(button);
        Expect(screen);
    }
    void Open(const std::string& button, const std::string& screen) { Open(Ui(button), screen); }
    void Expect(const std::string& screen) {
        Settle();
        // A failure leaves only this function, without a picture; the calling test goes on to its
        // next step.
        ASSERT_TRUE(manager->IsTopModal(manager->UIRoot()->Find(screen))) << screen;
        // "OptionPopup(Clone)" is pictured as "OptionPopup". Without a bracket find gives npos,
        // and substr keeps the whole name.
        See(screen.substr(0, screen.find('(')));
    }
    void Close(const std::string& screen, const char* button = "CloseButton") {
        // Counted before the tap, so the check holds however many popups lie beneath: exactly one
        // must go.
        const int open = manager->PopupCount();
        Tap(screen + "/Background/" + button);
        Settle();
        EXPECT_EQ(manager->PopupCount(), open - 1) << screen;
    }

    // From the hero's sheet, which is open, by all side buttons; and out of it all.
    void GoRound(bool inDungeon) {
        Tap(HERO + "/Background/DetailButton");
        ExpectClear(Ui(HERO + "/Background/Detail"));
        // A tap on the details themselves puts them away and leaves the sheet on top.
        Open(HERO + "/Background/Detail", HERO);
        // The figure isn't shown for the archer, nor on every device, so its check depends on its
        // being there.
        if (Shows("fighter_pc(Clone)")) {
            float lowest = 0;
            for (const ui::Sprite* limb : Ui("fighter_pc(Clone)").GetAllInChildren<ui::Sprite>())
                lowest = std::min(lowest, OnScreen(limb->Host()).y);
            // Heights count from the middle of the screen: at a height of 720 the lower edge is at
            // -360, and the lowest limb must lie below it. Starting from 0 also makes a figure
            // without any sprites fail.
            EXPECT_LT(lowest, -manager->AdjustHeight() / 2) << "the figure ends at the hips, which mustn't show";
        }
        Open(HERO + "/Background/SkillButton", SKILLS);
        // A long press shows what the skill does; the row has its own button for enhancing.
        Hold(SKILLS + "/Background/Grid/Row1");
        Expect("SkillInfoPopup");
        Close("SkillInfoPopup");
        const std::string enhance = SKILLS + "/Background/Grid/Row1/EnhanceButton";
        // Skills can be enhanced on the map only, so in a dungeon the button must be missing.
        EXPECT_EQ(Shows(enhance), !inDungeon);
        if (!inDungeon) {
            Open(enhance, "SkillEnhancePopup");
            Close("SkillEnhancePopup");
        }
        Open(SKILLS + "/Background/CharacterButton", HERO);
        Open(HERO + "/Background/InventoryButton", BAG);
        for (const int cell : {0, 1}) {
            Open(*Ui(BAG + "/Background/Slots").Child(cell), ITEM);
            Close(ITEM);
        }
        // Sheet, skills and bag were opened one from another, yet closing the bag alone must leave
        // nothing open: the side buttons replace a screen and don't stack them.
        Close(BAG);
        ExpectNothingOpen();
    }
    void ExpectNothingOpen() {
        EXPECT_EQ(manager->PopupCount(), 0);
        EXPECT_FALSE(Shows("fighter_pc(Clone)") || Shows("archer_pc(Clone)"));
    }

    // Goes in as a player does, by the spot on the map, the first dungeon and the first confirm
    // button, and then gives the arrival time to finish. The tests that use Floor need this first.
    void EnterDungeon() {
        Open(Spot(PRIORY), "EnterPopup(Clone)");
        Open(*Ui("EnterPopup(Clone)/Background/DungeonImage").Child(0), "EnterLevelPopup(Clone)");
        Tap("EnterLevelPopup(Clone)/Background/ConfirmButton");
        Settle();
        Arrive();
        Pass(4);
        ASSERT_EQ(Place(), "Stage");
    }
    void FromDungeonMenu(const std::string& entry, const std::string& screen) {
        const std::string button = HUD + "Background/Buttons/" + entry;
        // The menu may still be open from an earlier entry, so it is tapped only when the entry
        // can't be seen.
        if (!Shows(button)) Tap(HUD + "Background/MenuButton");
        Settle();
        Open(button, screen);
    }
    void PickUp(Type type, int id, int count) {
        const auto added = Floor().AddItemOverlay(type, id, count).value();
        // The count may be spread over several slots; the log entry takes the item from the first
        // and carries the whole count.
        UserlogManager::Instance().AddUserlog(Userlog::ItemAdd(*added.front().first->Item(), count), true);
    }
    // The cast isn't checked, so this may be called only while the current scene is a Stage.
    StageInstance& Floor() const { return *static_cast<Stage*>(manager->CurrentScene())->CurrentStageInstance(); }

    // Made before the constructor's body runs and still there in the destructor's, so it also
    // hears what the gifts cause.
    engine::log::Capture log;
};
ON_EVERY_DEVICE(Menus);

TEST_P(Menus, OpenOnTheMap) {
    See("World");
    Open(MAP + "MainHud/CharacterButton", HERO);
    GoRound(false);
    Open(MAP + "MainHud/SkillButton", SKILLS);
    Open(SKILLS + "/Background/InventoryButton", BAG);
    Close(BAG);

    Mailbox::Instance().SendToCheckNewMails([] {});  // the map does so only after the first quest
    Settle();
    Open(MAP + "MainHud/MailButton", "MailPopup(Clone)");
    Close("MailPopup(Clone)");
    Open(MAP + "NoticeButton", "NoticePopup(Clone)");
    Close("NoticePopup(Clone)", "ConfirmButton");
    Open(MAP + "MainHud/OptionButton", OPTIONS);
    Open(OPTIONS + "/Background/DebugButton", "DebugPopup(Clone)");
    Close("DebugPopup(Clone)");
    // Only the debug popup was closed, so this also shows that the options made way for it and
    // didn't wait beneath.
    ExpectNothingOpen();

    // A note keeps off the sheet that it tells about.
    Open(MAP + "MainHud/InventoryButton", BAG);
    Open(*Ui(BAG + "/Background/Slots").Child(1), ITEM);
    manager->ShowMessage("This sword is too heavy for a hero who has only just come ashore.");
    // The message must not take the top place from the item's sheet, nor, as the next check says,
    // cover any of it.
    Expect(ITEM);
    EXPECT_EQ(ui::Overlap(OnScreen(Ui("MessagePopup/Background")), OnScreen(Ui(ITEM + "/Background"))), 0);
    ExpectServerAgrees();
}

TEST_P(Menus, FollowAChangeOfTheHero) {
    // The change button needs a second hero to change to; the experience and the finished quest
    // provide for that.
    Earn({.exp = 3000});
    Complete(1040);
    Open(MAP + "MainHud/SkillButton", SKILLS);
    Open(SKILLS + "/Background/ChangeButton", SKILLS);
    EXPECT_EQ(player.CurrentClass(), ActorClass::ARCHER);
    // The figure beside the skills has room only on a wide screen; the fighter's must be gone on
    // every one.
    EXPECT_EQ(Shows("archer_pc(Clone)"), manager->IsLandscape());
    EXPECT_FALSE(Shows("fighter_pc(Clone)"));
    Open(SKILLS + "/Background/CharacterButton", HERO);
    GoRound(false);
    Pass(1);
    See("archer");
    EXPECT_TRUE(TextOf(MAP + "CharacterLabel").ends_with(engine::Localized("HERO_ARCHER")));
}

// It comes while the request that pays for its objective is still waiting to leave.
TEST_P(Menus, ABannerMayLieOverTheWaitForTheServer) {
    engine::Object& banner = *manager->QuestPopup();
    banner.Get<QuestPopup>()->Setup(&TableManager::Instance().FindQuest(1001)->_objectives[1], true);
    // Nothing settles between this and the push of the banner, so the request is still open when
    // the banner comes.
    NetworkManager::Instance()->SendApi({{"name", "data_all_get"},
                                         {"player_id", player.PlayerLongId()},
                                         {"player_instance_id", player.PlayerInstanceId()}},
                                        [](const Json&) {});
    manager->PushModal(&banner);
    Expect("QuestPopup");
    // The wait for the server must not count as a popup of its own.
    EXPECT_EQ(manager->PopupCount(), 1);
}

TEST_P(Menus, OpenInADungeon) {
    // Set before the dungeon is entered, because the floor is laid out on the way in.
    Well512::Seed(1);  // a floor with room for the smuggler
    EnterDungeon();
    PickUp(Type::EQUIPPABLE, COAT, 1);
    PickUp(Type::MATERIAL, NAILS, 3);
    Pass(0.6f);
    Picture("Stage");
    FromDungeonMenu("CharacterButton", HERO);
    // The round ends with nothing open, so the next entry starts again from the dungeon's own
    // buttons.
    GoRound(true);
    FromDungeonMenu("SkillButton", SKILLS);
    Open(SKILLS + "/Background/InventoryButton", BAG);
    Close(BAG);
    FromDungeonMenu("InventoryButton", BAG);
    Close(BAG);
    FromDungeonMenu("OptionButton", OPTIONS);
    Close(OPTIONS);
    Open(HUD + "inv_bg/InventoryButton", BAG);
    Close(BAG);

    Unit& hero = *Floor().Player();
    // Two cells above the hero: one step up brings him right beside the smuggler, from y 5 to 6
    // with the smuggler at 7, and that opens the market.
    ASSERT_TRUE(Floor().AddProp({.id = SMUGGLER, .x = hero.x(), .y = hero.y() + 2}));
    const auto step = std::make_shared<ActorActionMove>(&hero);
    step->Setup(Direction::TOP);
    ASSERT_TRUE(Floor().PlayerInput(step));
    // Time for the step to play out and the market to come up.
    Pass(1.5f);
    Expect(MARKET);
    const int gold = player.Gold();
    Open(*Ui(MARKET + "/Background/ScrollView/Grid").Child(0), ITEM);
    // Buying leads back to the market, not to the bag, so more could be bought at once.
    Open(ITEM + "/Background/UseButton", MARKET);
    EXPECT_LT(player.Gold(), gold);
    Close(MARKET);
    ExpectNothingOpen();
    // Comes last, so that the things picked up and the purchase are part of what is compared.
    ExpectServerAgrees();
}

}  // namespace menus_test
