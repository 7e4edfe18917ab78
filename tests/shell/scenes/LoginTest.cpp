/*
 * Plays the game from the title to the scene behind it, by touches on the popups, against a server
 * that really answers. Start boots a run, swaps the Stage scene for an Arrival and plays until the
 * Login state; a test then taps, waits for popups and looks at EgoPlayer, the saved preferences or
 * the JSON that Arrival was handed. The helpers let game time pass through PlayUntil and PlayOn.
 * The data folder and the server outlive a run, so a second Start in one test acts as the same
 * device started again.
 */
#include <nlohmann/json.hpp>
#include <optional>

#include "account/EgoPlayer.h"
#include "engine/Input.h"
#include "engine/files/Localization.h"
#include "engine/files/Preferences.h"
#include "engine/files/Resources.h"
#include "engine/files/Settings.h"
#include "engine/scene/Template.h"
#include "engine/ui/Label.h"
#include "shell/SceneBase.h"
#include "shell/SceneManagerGame.h"
#include "support/GameServerFixture.h"
#include "support/Touch.h"

namespace shell_login_test {

using engine::Localized;
using engine::Preferences;

constexpr const char* Chooser = "LoginPopup(Clone)/Background";
constexpr const char* Question = "AlertPopup(Clone)/Background";

// In place of the dungeon: notes which one it should be.
struct Arrival final : SceneBase {
    void Setup(SceneManagerBase&, std::string setupJson) override { wanted = std::move(setupJson); }
    std::string wanted;
};

// The whole game beside the real server, on a device that remembers, from the moment when the title shows.
class Title : public testing::Test {
protected:
    // An empty lastLogin leaves the stored record alone, so a later Start() in the same test goes
    // on with what the run before it saved. The server is made once and restarted for each run.
    void Start(const std::string& lastLogin = "") {
        runtime.reset();
        runtime.emplace(engine::Runtime::Options{.content = PROJECT_ROOT "/content", .data = folder.path / "data"});
        if (!server) server.emplace();
        server->Stop();
        server->Start();  // leads this run there too
        Preferences::Current().SetInt("location", 0);
        if (!lastLogin.empty()) Preferences::Current().SetString("lastLogin", lastLogin);
        engine::Scene::Current().Instantiate(engine::Resources::Current().Load<engine::Template>("Prefab/Game").get());
        engine::Object& scenes = *engine::Scene::Current().Find("Game Root");
        // Arrival takes the place of the real Stage under the same name, so the scene change ends
        // in its Setup. It belongs to this run's scene, which is why the pointer is renewed on
        // each Start.
        scenes.Part("Stage").Destroy();
        engine::Object& stage = scenes.AddChild("Stage");
        stage.SetActive(false);
        arrival = &stage.Add<Arrival>();
        PlayUntil([] { return SceneManagerGame::Instance()->State().ActiveStateName() == "Login"; });
    }
    void PlayUntil(const std::function<bool()>& done) {
        using namespace std::chrono;
        // The limit is 30 seconds of real time, not of game time, since the server answers at its
        // own pace. Missing it fails the test, but ASSERT_TRUE leaves just this method and the
        // caller goes on. The condition is asked once more after the loop, so it must not change
        // by being asked.
        for (const auto end = steady_clock::now() + seconds(30); !done() && steady_clock::now() < end;)
            runtime->Frame(0.02f);
        ASSERT_TRUE(done());
    }
    // Counts game time, however long the frames really take: 0.3 makes about 15 frames, 1.5 about
    // 75.
    void PlayOn(float seconds) {
        for (float played = 0; played < seconds; played += 0.02f) runtime->Frame(0.02f);
    }
    static bool Shows(const std::string& path) {
        const engine::Object* object = engine::Scene::Current().Find(path);
        return object && object->ActiveInScene();
    }
    void AwaitAndTap(const std::string& path) {
        PlayUntil([&] { return Shows(path); });
        PlayOn(0.3f);
        Tap(path);
    }
    // The next dialog's text.
    std::string Dialog() {
        PlayUntil([] { return Shows(Question); });
        PlayOn(0.3f);
        return engine::Scene::Current().Find(Question)->Part<ui::Label>("Label").Text();
    }
    // Expects the dialog to show already, so Dialog comes first. The pause gives the answered
    // popup time to go, as the next Dialog takes whatever shows at the same path.
    void Answer(const char* button) {
        Tap(std::string(Question) + "/" + button);
        PlayOn(0.3f);
    }
    void ChooseGuest() {
        AwaitAndTap(std::string(Chooser) + "/GuestButton");
        // Called for its wait; the text doesn't matter here.
        Dialog();
        Answer("ConfirmButton");
    }
    void AwaitAccount() {
        PlayUntil([] { return Shows("LoginUI(Clone)/SignOutButton"); });
        PlayOn(0.3f);
    }
    void TapTheWater() {
        Finger::Down({640, 100});
        Finger::Up();
        PlayOn(1.5f);
    }
    static std::string Scene() { return SceneManagerGame::Instance()->State().ActiveStateName(); }

    // Members are destroyed in reverse order, so the folder is still there while the server and
    // the runtime shut down.
    Folder folder;
    std::optional<engine::Runtime> runtime;
    std::optional<GameServerFixture> server;
    Arrival* arrival = nullptr;
};

TEST_F(Title, AGuestIsKnownFromTheFirstTapOn) {
    Start();
    TapTheWater();
    EXPECT_EQ(Scene(), "Login") << "nobody has signed in";
    ChooseGuest();
    AwaitAccount();
    const EgoPlayer& player = EgoPlayer::Instance();
    EXPECT_TRUE(player.Created());
    EXPECT_EQ(player.CurrentClass(), ActorClass::FIGHTER);
    EXPECT_EQ(Json::parse(Preferences::Current().GetString("lastLogin")),
              Json({{"type", "GUEST"}, {"id", player.UDID()}}));
    const int id = player.PlayerId();

    // Escape, pressed and let go, brings up the question whose CancelButton is tapped next.
    for (const bool held : {true, false}) {
        engine::Input::Current().Press(engine::Key::Escape, held);
        PlayOn(0.3f);
    }
    // Looked up once, before the taps: the second one lands there whether or not the popup is
    // still open, and must not count as the tap that begins the game.
    const vec2 no = Finger::MiddleOf(*engine::Scene::Current().Find(std::string(Question) + "/CancelButton"));
    for (int taps = 0; taps < 2; ++taps) {
        Finger::Down(no);
        Finger::Up();
    }
    PlayOn(1.5f);
    EXPECT_EQ(Scene(), "Login") << "who stays hasn't begun";
    TapTheWater();
    EXPECT_EQ(Scene(), "World");
    PlayUntil([&] { return !arrival->wanted.empty(); });
    EXPECT_EQ(Json::parse(arrival->wanted)["eventId"], 1000) << "the story begins";

    // No new record is given: the login saved above has to lead to the same player id, this time
    // without creating a player.
    Start();
    engine::Settings::Current().Set("stage", R"({"spotId": 1201})");
    AwaitAccount();
    EXPECT_EQ(EgoPlayer::Instance().PlayerId(), id);
    EXPECT_FALSE(EgoPlayer::Instance().Created());
    TapTheWater();
    EXPECT_EQ(arrival->wanted, R"({"spotId": 1201})");
}

TEST_F(Title, WhatTheDeviceRemembersNeverShutsThePlayerOut) {
    // Text that doesn't parse, JSON of the wrong kind and a record without a login type each lead
    // to the chooser.
    for (const char* noRecord : {"{damaged", "[]", R"({"type": "NONE", "id": ""})"}) {
        Start(noRecord);
        PlayUntil([] { return Shows(Chooser); });
    }
    Start(R"({"type": "PIGEON", "id": "x"})");
    AwaitAccount();
    EXPECT_EQ(EgoPlayer::Instance().LoginType(), LoginType::GUEST);

    for (const char* service : {"GOOGLEPLAY", "GAMECENTER", "FACEBOOK"}) {
        Start(Json({{"type", service}, {"id", "x"}}).dump());
        const std::string text = Dialog();
        EXPECT_NE(text.find(Localized("LOGIN_NOT_AVAILABLE")), text.npos) << text;
        Answer("ConfirmButton");
        EXPECT_TRUE(Shows(std::string(Chooser) + "/GuestButton")) << "every way is open again";
    }
    // Goes on in the run of the last service, whose chooser is open again.
    ChooseGuest();
    AwaitAccount();
}

TEST_F(Title, WhateverTheServerAnswersThereIsAWayOn) {
    const std::pair<const char*, Json> refusals[] = {{"login", {{"is_success", false}}},
                                                     {"login", {{"player_id", nullptr}}},
                                                     {"login", {{"player_long_id", "x"}}},
                                                     {"data_all_get", {{"is_success", false}}}};
    Start(R"({"type": "GUEST"})");
    // Each confirmed error leads to another try, which meets the next change; after these four the
    // account appears.
    for (const auto& [message, change] : refusals) server->Cause({.message = message, .change = change});
    for (const auto& [message, change] : refusals) {
        EXPECT_EQ(Dialog(), Localized("NETWORK_ERROR")) << message << change;
        Answer("ConfirmButton");
    }
    AwaitAccount();

    const Json damaged[] = {
        {{"player_info", nullptr}}, {{"player_info", {{"gold", nullptr}}}}, {{"characters_info", nullptr}}};
    for (const Json& change : damaged) {
        // Signs in by the record that the earlier run left, so no chooser has to be answered.
        Start();
        server->Cause({.message = "data_all_get", .change = change});
        EXPECT_EQ(Dialog(), Localized("ACCOUNT_DAMAGED")) << change;
        Answer("CancelButton");
        EXPECT_TRUE(runtime->Quitting());
    }
}

TEST_F(Title, WhoeverSignsOutIsAskedAgain) {
    Start(R"({"type": "GUEST"})");
    AwaitAccount();
    Tap("LoginUI(Clone)/SignOutButton");
    EXPECT_TRUE(runtime->Quitting());
    EXPECT_EQ(Scene(), "Login");
    Start();
    PlayUntil([] { return Shows(Chooser); });
}

}  // namespace shell_login_test
