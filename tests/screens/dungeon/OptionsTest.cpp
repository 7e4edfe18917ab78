/*
 * Works the option popup with taps and drags and checks what a choice sets off: the stored
 * preference, the OPTION_CHANGED event, and the effect on the screen, the sound or a running
 * dungeon. OptionScreen listens to the event and keeps it as text in heard. LinkedOptions adds a
 * fake platform sign-in, with which a game is bound to a login, overwritten and signed out; there
 * both the device's login record and the server's answer have to fit.
 */
#include <nlohmann/json.hpp>

#include "account/quests/QuestManager.h"
#include "core/EventManager.h"
#include "core/GlobalConfiguration.h"
#include "core/PlayerSettings.h"
#include "core/SoundManager.h"
#include "engine/files/Settings.h"
#include "engine/ui/Controls.h"
#include "engine/ui/Label.h"
#include "screens/dungeon/social/OptionPopup.h"
#include "shell/LoginRecord.h"
#include "shell/OptionType.h"
#include "shell/native/FakeServices.h"
#include "shell/net/NetworkManager.h"
#include "stage/Stage.h"
#include "stage/StageInstance.h"
#include "stage/hud/OverheadWidgets.h"
#include "stage/hud/StageHud.h"
#include "support/SignedIn.h"
#include "units/Prop.h"
#include "units/Unit.h"

namespace options_test {

using engine::Preferences;

class OptionScreen : public SignedIn {
protected:
    OptionScreen() {
        EventManager::Instance().AddEventListener(OPTION_CHANGED, [this](CustomEvent& event) {
            // Holds only the latest event, as "CONTROL 1" for instance. Clearing it before a tap
            // shows whether that tap sent one.
            heard = EnumName(event.Get<OptionType>("type")) + " " + std::to_string(event.Get<int>("value"));
        });
    }
    static std::string At(const std::string& path) { return "OptionPopup(Clone)/Background/" + path; }
    engine::Object& Part(const std::string& path) const { return manager->UIRoot()->Part(At(path)); }
    void Open() {
        OptionPopup::Open();
        Settle();
    }
    StageInstance& EnterDungeon() {
        manager->SetSetupJson(StageInstance::MakeSetupJson({.spotId = 1101, .levelId = 10}));
        manager->State().SendEvent("ENTER_STAGE");
        // Gives the stage 40 frames of 0.1, that is 4 seconds, to come up. Popups that have
        // appeared by then are closed, so that they don't lie over what a test wants to use.
        for (int frames = 0; frames < 40; ++frames) runtime.Frame(0.1f);
        manager->CloseAllPopup();
        // The cast to a reference throws if the scene isn't a Stage, so a test can't go on in the
        // wrong one.
        return *dynamic_cast<Stage&>(*manager->CurrentScene()).CurrentStageInstance();
    }

    std::string heard;
};

TEST_F(OptionScreen, AChoiceIsStoredAnnouncedAndShownAgain) {
    // Each row holds the button, the key and value that its tap must store, and the event it must
    // send. An empty event means that none may come, as for the frame rate.
    const struct {
        const char *button, *key;
        int value;
        const char* event;
    } choices[] = {{"Control/ClassicButton", "ControlType", 1, "CONTROL 1"},
                   {"Graphic/LowButton", "QualityLevel", 0, "GRAPHIC 0"},
                   {"Fps/Fps30Button", "FrameRate", 30, ""},
                   {"GridToggle/Button", "ShowBlockGrid", 0, "GRID 0"},
                   {"ChatToggle/Button", "ShowChatting", 0, "CHAT 0"},
                   {"HDRToggle/Button", "HDR", 1, "HDR 1"},
                   {"Rotation/AutoButton", "RotationType", 0, "ROTATION 0"}};
    Open();
    Look("options");
    EXPECT_EQ(Part("Rotation/LandscapeButton").Get<ui::Toggle>()->Value(), manager->IsLandscape());
    EXPECT_EQ(heard, "") << "opening changes nothing";
    for (const auto& choice : choices) {
        SCOPED_TRACE(choice.button);
        // Compared with the toggle of a newly opened popup, which can't have kept the state of the
        // tapped one. Each button in the table has to start on the side that its tap leaves, or
        // the two would be equal.
        const bool before = Part(choice.button).Get<ui::Toggle>()->Value();
        heard.clear();
        Tap(At(choice.button));
        // The fallback of -1 isn't a value in the table, so a key that was never written can't
        // pass.
        EXPECT_EQ(Preferences::Current().GetInt(choice.key, -1), choice.value);
        EXPECT_EQ(heard, choice.event);
        manager->CloseAllPopup();
        Open();
        EXPECT_NE(Part(choice.button).Get<ui::Toggle>()->Value(), before);
    }
    // Storing isn't enough for these two: the chosen 30 and 0 must have reached the screen itself.
    EXPECT_EQ(engine::Screen::Current().FrameRate(), 30);
    EXPECT_EQ(engine::Screen::Current().Quality(), 0);
}

TEST_F(OptionScreen, EachKindOfControlHasItsSlider) {
    Open();
    EXPECT_NEAR(Part("ControlSensitivity/Slider").Get<ui::Slider>()->Value(), 0.8125f, 1e-4f);
    Drag(At("ControlSensitivity/Slider"), {-260, 0});
    EXPECT_FLOAT_EQ(PlayerSettings::Instance().MoveThreshold(), 0.12f);
    // The classic control has no use for the sensitivity, so that slider must go while the popup
    // stays open. The scale slider is there to be dragged.
    Tap(At("Control/ClassicButton"));
    EXPECT_FALSE(Part("ControlSensitivity").Active());
    Drag(At("ControlScale/Slider"), {230, 0});
    EXPECT_EQ(heard, "CONTROL_SCALE 100");
}

TEST_F(OptionScreen, MusicComesBackAfterSilence) {
    SoundManager& sounds = *SoundManager::Instance();
    sounds.PlayBGM("BGM/Best Wishes");
    Open();
    Drag(At("Bgm/Slider"), {-260, 0});
    Pass(0.2f);
    // With the slider at its lowest the music is stopped, not merely played without sound.
    EXPECT_EQ(sounds.CurrentBGMState(), SoundManager::BGMStates::IDLE);
    // The tap raises the volume again, and the music has to start without another call of PlayBGM.
    Tap(At("Bgm/Slider"));
    Pass(0.2f);
    EXPECT_EQ(sounds.CurrentBGMState(), SoundManager::BGMStates::PLAYING);
}

TEST_F(OptionScreen, SpeaksTheChosenLanguageAtOnce) {
    Open();
    // What the popup offers depends on the language, not just its texts: this button is hidden at
    // first and appears with Korean.
    EXPECT_FALSE(Part("EULAButton").Active());
    Tap(At("LanguageButton"));
    Settle();
    Look("languages");
    Tap("MenuSelectPopup(Clone)/Background/List/Entity0/Row");
    Tap("MenuSelectPopup(Clone)/Background/ConfirmButton");
    Pass(3);
    EXPECT_TRUE(Part("InfoLabelId").Get<ui::Label>()->Text().starts_with("고객 번호="));
    EXPECT_TRUE(Part("EULAButton").Active());
    Look("options-korean");
}

TEST_F(OptionScreen, ChangesTheLanguageOfTheWholeDungeonScreen) {
    player.Quest().AddQuest(1001);
    StageInstance& floor = EnterDungeon();
    // Brings up as many texts as possible: a boss, a name over its head, the turns that are left
    // and the challenge. What isn't shown now is not compared later.
    Unit& boss = *floor.AddUnit({.id = 2104, .x = floor.Player()->x(), .y = floor.Player()->y() + 1});
    floor.Hud().MeetBoss(boss);
    floor.Hud().Overheads().AddHUDName(&boss, ItemDescriptor::ItemRarity::COMMON);
    floor.Hud().SetTurnsLeft(3, 9);
    floor.Hud().ShowChallenge(true, false);
    Pass(0.1f);
    // Keeps each label that has a letter in its text, as bare numbers read the same in both
    // languages. The pointers are used after the change, so labels must be rewritten in place and
    // not replaced.
    std::vector<std::pair<ui::Label*, std::string>> english;
    for (ui::Label* label : floor.Hud().StageUI()->GetAllInChildren<ui::Label>(false))
        if (std::ranges::any_of(label->Text(), [](char c) { return std::isalpha(static_cast<unsigned char>(c)); }))
            english.emplace_back(label, label->Text());
    GlobalConfiguration::SetLocalization("Japanese");
    Pass(0.1f);
    Look("dungeon-japanese");
    // "Lv.1" is the one text that may stay as it is.
    for (const auto& [label, before] : english)
        if (before != "Lv.1") EXPECT_NE(label->Text(), before) << label->Host().Path();
    // Keeps the test from passing because there was hardly anything to compare.
    EXPECT_GE(english.size(), 5u);
}

TEST_F(OptionScreen, TheLowestQualityHidesPlantsAndJarsAtOnce) {
    constexpr int JARS = 100200115;
    StageInstance& floor = EnterDungeon();
    const Prop& jars = *floor.AddProp({.id = JARS, .x = floor.Player()->x(), .y = floor.Player()->y()});
    Open();
    // Low comes first and medium after it, so the jars must vanish and come back while the popup
    // stays open. Only the model is switched; the prop remains on the floor.
    for (const bool shown : {false, true}) {
        Tap(At(shown ? "Graphic/MediumButton" : "Graphic/LowButton"));
        EXPECT_EQ(jars.ModelObj()->ActiveInScene(), shown);
    }
}

TEST_F(OptionScreen, PlayersFindNoWayToTheDebugPanel) {
    engine::Settings::Current().Set("testing", "0");
    Open();
    EXPECT_FALSE(Part("DebugButton").Active());
}

TEST_F(OptionScreen, ASignInThatTheDeviceLacksLeavesNobodyWaiting) {
    Open();
    Tap(At("AccountButton"));
    Settle();
    Look("account");
    Tap("LoginPopup(Clone)/Background/PlatformButton");
    Settle();
    // Only the option popup may remain: neither the login popup nor anything that blocks the
    // screen is left, and the player is still a guest.
    EXPECT_EQ(manager->PopupCount(), 1);
    EXPECT_EQ(player.LoginType(), LoginType::GUEST);
}

// On a device that knows its player, who has played before: on another one.
class LinkedOptions : public OptionScreen {
protected:
    static constexpr const char* LOGIN = "GOOGLEPLAY_p1";

    // The fake sign-in reports the player p1, the same id that ends LOGIN.
    LinkedOptions() { google.result = {"", {{"", "p1"}}}; }
    void Touch(const std::string& path) {
        Tap(path);
        Settle();
    }
    void Answer(const char* button) { Touch(std::string("AlertPopup(Clone)/Background/") + button); }
    void ChoosePlatform() {
        Open();
        Touch(At("AccountButton"));
        Touch("LoginPopup(Clone)/Background/PlatformButton");
    }
    // Logs in at the server directly, without the popup, to learn whose game a login opens. 0
    // means that the reply named no player.
    int PlayerOf(const std::string& login) {
        int id = 0;
        NetworkManager::Instance()->SendApi({{"name", "login"}, {"id", login}, {"version", "1.6.13"}},
                                            [&](const Json& reply) { id = reply.value("player_id", 0); });
        Settle();
        return id;
    }

    // Members are initialized before the body of the constructor, which can therefore already set
    // the result.
    FakeGameServices& google = FakeGameServices::Install(&NativeGroup::DeviceServices::googlePlay);
};

TEST_F(LinkedOptions, OverwriteTheGameThatIsBoundToALoginAfterASecondQuestion) {
    // Done before the popup is opened, so that LOGIN already belongs to another player when this
    // one tries to bind it.
    const int other = PlayerOf(LOGIN);
    ASSERT_NE(other, player.PlayerId());
    ChoosePlatform();
    Look("link-taken");
    Answer("ConfirmButton");
    Look("link-overwrite");
    // The first question was agreed to and the second is declined, so nothing may have changed:
    // the player is still a guest and LOGIN still opens the other game.
    Answer("CancelButton");
    EXPECT_EQ(player.LoginType(), LoginType::GUEST);
    EXPECT_EQ(PlayerOf(LOGIN), other);

    manager->CloseAllPopup();
    ChoosePlatform();
    Answer("ConfirmButton");
    // The second yes binds the login. The record on the device names LOGIN now, and at the server
    // it opens this player's game.
    Answer("ConfirmButton");
    EXPECT_EQ(LoginRecord::Read()->id, LOGIN);
    ExpectServerAgrees();
    EXPECT_EQ(PlayerOf(LOGIN), player.PlayerId());
}

TEST_F(LinkedOptions, SignOutAndEndTheGame) {
    ChoosePlatform();
    // Unlike in the test above, LOGIN has no game of its own yet, and one answer is enough.
    Answer("ConfirmButton");
    Pass(3);
    Touch(At("AccountButton"));
    Look("sign-out");
    Touch("LoginPopup(Clone)/Background/LineSignout/Button");
    Answer("CancelButton");
    // A declined question must keep both halves of the sign-in, the platform's session and the
    // record on the device.
    EXPECT_TRUE(google.authenticated && LoginRecord::Read());

    Touch("LoginPopup(Clone)/Background/LineSignout/Button");
    // Both halves have to be gone right after the tap, while the game may take some more frames to
    // quit, hence the wait at the end.
    Tap("AlertPopup(Clone)/Background/ConfirmButton");
    EXPECT_FALSE(google.authenticated);
    EXPECT_FALSE(LoginRecord::Read()) << "the next start asks who plays";
    EXPECT_TRUE(Until([&] { return runtime.Quitting(); }));
}

}  // namespace options_test
