/*
 * Runs the game from its first frame beside a server and checks the dialogs on the way to the
 * login: choice of region, version, notices, bans, bundles and tables. Start builds a fresh
 * runtime over the same data folder, so a second call in one test is a second run on the same
 * device. It plays no frame, which lets a test set preferences or prepare answers before loading
 * begins. From there tests alternate between Dialog, which waits for a question and reads it, and
 * Answer, until the login is reached or the game quits.
 */
#include <zlib.h>

#include "account/EgoPlayer.h"
#include "core/GlobalConfiguration.h"
#include "core/ResourceManager.h"
#include "engine/Clock.h"
#include "engine/Input.h"
#include "engine/files/Localization.h"
#include "engine/files/Preferences.h"
#include "engine/files/Resources.h"
#include "engine/scene/Template.h"
#include "engine/ui/Label.h"
#include "shell/SceneManagerGame.h"
#include "shell/net/NetworkManager.h"
#include "support/Files.h"
#include "support/FreshWorld.h"
#include "support/GameServerFixture.h"
#include "support/Touch.h"

namespace loading_test {

using engine::Localized;
using engine::Object;

// The game from its first frame on, beside a server, on a device that remembers.
class FirstScene : public testing::Test {
protected:
    void Start(std::filesystem::path content = PROJECT_ROOT "/content") {
        runtime.reset();
        runtime.emplace(engine::Runtime::Options{.content = std::move(content), .data = folder.path / "data"});
        using engine::Clock;
        // The wall clock stands at the Unix epoch with an offset of 9 hours, which the times in
        // notices are shown in.
        Clock::Current().SetWallClock(Clock::UnixEpochTicks, 9 * 3600 * Clock::TicksPerSecond);  // in Seoul
        // Made once and kept for later runs in the same test, so bundles added before are still
        // offered.
        if (!server) server.emplace();
        server->Stop();
        server->Start();  // leads this run there too
        const auto stage = engine::Template::Parse(R"(
            <object>
              <object name="SceneManager"> <component type="SceneManagerGame"/> </object>
              <object name="NetworkManager"> <component type="NetworkManager"/> </object>
              <object name="SoundManager"> <component type="SoundManager"/> </object>
              <object name="Game Root">
                <object name="Loading" active="false"> <component type="Loading"/> </object>
                <object name="Login" active="false"> <component type="SceneBase"/> </object>
              </object>
              <root name="UI Root">
                <camera name="Camera" at="0 0 -10" orthographic="true" size="1" near="0" panels="true"/>
                <include path="Prefab/UI/WaitPopup" name="WaitPopup"/>
              </root>
            </object>)",
                                                   "Shell");
        engine::Scene::Current().Instantiate(stage.get());
    }
    void PlayUntil(const std::function<bool()>& done) {
        using namespace std::chrono;
        for (const auto end = steady_clock::now() + seconds(10); !done() && steady_clock::now() < end;)
            runtime->Frame(0.02f);
        ASSERT_TRUE(done());
    }
    void PlayOn(float seconds) {
        for (float played = 0; played < seconds; played += 0.02f) runtime->Frame(0.02f);
    }
    // The next dialog, once it can be answered.
    std::string Dialog() {
        PlayUntil([] { return engine::Scene::Current().Find(Question); });
        PlayOn(0.3f);
        const auto text = [](const char* name) {
            return engine::Scene::Current().Find(std::string(Question) + "/" + name)->Get<ui::Label>()->Text();
        };
        // A dialog without a title gives a text that begins with a colon.
        return text("TitleLabel") + ": " + text("Label");
    }
    // The wait afterwards lets the old dialog go, or the next call of Dialog would find it again
    // under the same path.
    void Answer(const char* button) {
        Tap(std::string(Question) + "/" + button);
        PlayOn(0.3f);
    }
    void TapAnywhere() {
        Finger::Down({100, 100});
        Finger::Up();
    }
    void FinishLoading() {
        PlayUntil([] { return SceneManagerGame::Instance()->State().ActiveStateName() == "Login"; });
    }

    static constexpr const char* Question = "AlertPopup(Clone)/Background";
    // Members are destroyed in reverse order: the server goes first, then the runtime, and last
    // the folder the runtime keeps its data in.
    Folder folder;
    std::optional<engine::Runtime> runtime;
    std::optional<GameServerFixture> server;
};

TEST_F(FirstScene, LeadsANewPlayerToTheLoginAndRemembersTheRegion) {
    Start();
    // With no region stored yet, the game asks for one; the other tests set location beforehand to
    // skip this.
    PlayUntil([] { return engine::Scene::Current().Find("MenuSelectPopup(Clone)"); });
    PlayOn(0.3f);
    Tap("MenuSelectPopup(Clone)/Background/ConfirmButton");
    Dialog();
    Answer("ConfirmButton");
    FinishLoading();
    EXPECT_NE(engine::Scene::Current().Find("UI Root/loading2(Clone)"), nullptr) << "the login's picture";
    EXPECT_EQ(GlobalConfiguration::GetRestServerUrl(), server->Url());
    const std::string device = EgoPlayer::Instance().UDID();
    EXPECT_EQ(device.size(), 32u);

    // No dialog is answered in this run: the region and the device id must come from the data
    // folder.
    Start();
    FinishLoading();
    EXPECT_EQ(EgoPlayer::Instance().UDID(), device);
}

TEST_F(FirstScene, EveryAnswerOfTheServerHasAWayOn) {
    // Each change alters one part of the version answer. An unusable value, such as port 70000,
    // which is above 65535, leads to NETWORK_ERROR. State code 2 has a fixed text in place of its
    // message, while code 9 shows the message it brings. An until of 20:05 on 31 December becomes
    // 05:05 on 1 January, 9 hours later; the one with month 13 is left out, but its message stays.
    const struct {
        const char *change, *title, *message;  // the last two are keys, or texts as they stand
    } cases[] = {
        {R"({"is_success": false})", "NOTICE", "NETWORK_ERROR"},
        {R"({"version": null})", "NOTICE", "NETWORK_ERROR"},
        {R"({"version": "new"})", "NOTICE", "NETWORK_ERROR"},
        {R"({"state": null})", "NOTICE", "NETWORK_ERROR"},
        {R"({"assetbundle_version": null})", "NOTICE", "NETWORK_ERROR"},
        {R"({"rest_url": {"port": 70000}})", "NOTICE", "NETWORK_ERROR"},
        {R"({"game_url": {"ip": 1}})", "NOTICE", "NETWORK_ERROR"},
        {R"({"version": "1.7"})", "UPDATE", "NEED_UPDATE"},
        {R"({"version_for_android": "1.6.14"})", "UPDATE", "NEED_UPDATE"},
        {R"({"state": {"code": 2, "message": "not shown"}})", "NOTICE", "REST_SERVER_CHECKING"},
        {R"({"state": {"code": 9, "message": "Storm"}})", "NOTICE", "Storm"},
        {R"({"state": {"code": 9, "message": "Storm",
             "until": {"year": 2019, "month": 12, "day": 31, "hour": 20, "minute": 5}}})",
         "NOTICE", "Storm\nUntil 2020-01-01 05:05"},
        {R"({"state": {"code": 9, "message": "Storm",
             "until": {"year": 2019, "month": 13, "day": 1, "hour": 0, "minute": 0}}})",
         "NOTICE", "Storm"},
    };
    Start();
    engine::Preferences::Current().SetInt("location", 0);
    // All answers are lined up at once and used one per check, in this order; when they run out,
    // the server's plain answer leads on to the login.
    for (const auto& one : cases) server->Cause({.message = "version", .change = Json::parse(one.change)});
    for (const auto& [change, title, message] : cases) {
        EXPECT_EQ(Dialog(), Localized(title) + ": " + Localized(message)) << change;
        Answer("ConfirmButton");
        if (title == std::string("UPDATE")) TapAnywhere();  // the player is back from the store
    }
    FinishLoading();
}

TEST_F(FirstScene, ANoticeThatIsPutAwayIsCheckedAgainByATap) {
    Start();
    engine::Preferences::Current().SetInt("location", 0);
    server->Cause({.message = "version", .change = {{"state", {{"code", 2}}}}});
    Dialog();
    TapAnywhere();
    EXPECT_EQ(SceneManagerGame::Instance()->PopupCount(), 1) << "the dialog comes first";
    // The back key closes the notice without a new check. Only the tap after it asks the server
    // again, whose single prepared answer is used up by then.
    engine::Input::Current().Press(engine::Key::Escape, true);
    PlayOn(0.5f);
    EXPECT_EQ(SceneManagerGame::Instance()->PopupCount(), 0);
    TapAnywhere();
    FinishLoading();
}

TEST_F(FirstScene, GoesOnWhenTheServerIsBack) {
    Start();
    engine::Preferences::Current().SetInt("location", 0);
    // Stopped before the first frame, so the very first question finds nobody. That dialog has no
    // title, unlike the NOTICE for an answer that arrives but can't be used.
    server->Stop();
    EXPECT_EQ(Dialog(), ": " + Localized("NETWORK_ERROR"));
    server->Start();
    Answer("ConfirmButton");
    FinishLoading();
}

TEST_F(FirstScene, WhoeverTheServerSendsAwayCanOnlyLeave) {
    const struct {
        const char *change, *title, *text;
    } cases[] = {
        {R"({"multi_device": true})", "MULTI_DEVICE_CHECK_TITLE", "another device"},
        {R"({"multi_device": true, "forgotten": true})", "NOTICE", "has forgotten this login"},
        {R"({"blacklist_code": 0})", "BLACKLIST_TITLE", "can't enter the fen."},
        {R"({"blacklist_code": 1, "player_id": 77})", "BLACKLIST_TITLE", "Reason: Cheating\n"},
        {R"({"blacklist_code": 1, "player_id": 77})", "BLACKLIST_TITLE", "UserID=[ff8000]77[-]"},
    };
    for (const auto& [change, title, text] : cases) {
        Start();
        engine::Preferences::Current().SetInt("location", 0);
        server->Cause({.message = "version", .change = Json::parse(change)});
        const std::string shown = Dialog();
        EXPECT_TRUE(shown.starts_with(Localized(title))) << shown;
        EXPECT_NE(shown.find(text), shown.npos) << shown;
        // Neither the back key nor a new request may take the dialog away; Answer would fail to
        // find its button.
        engine::Input::Current().Press(engine::Key::Escape, true);
        NetworkManager::Instance()->SendApi({{"name", "version"}});  // the wait for it must not cover the dialog
        PlayOn(0.5f);
        Answer("ConfirmButton");
        EXPECT_TRUE(runtime->Quitting());
    }
}

TEST_F(FirstScene, BringsWhatIsNewAndRemembersIt) {
    Start();
    engine::Preferences::Current().SetInt("location", 0);
    // Packs one file of the given size, so the sizes in the dialog follow from the arguments: 1 MB
    // for fen and half of one for sea make 1.50 MB.
    const auto sound = [](const char* name, int bytes) {
        return Tar({{std::string("assets/assetbundle/root/") + name + ".bytes", std::string(bytes, 'x')}});
    };
    server->AddBundle("fen", sound("fen", 1 << 20));
    server->AddBundle("sea", sound("sea", 1 << 19));
    EXPECT_EQ(Dialog(), Localized("DOWNLOAD_UPDATE") + ": " + Localized("DOWNLOAD_UPDATE_DESC") + "\n1.50 MB");
    server->Cause({.message = "sea", .status = 500});
    Answer("ConfirmButton");
    EXPECT_EQ(Dialog(), ": " + Localized("NETWORK_ERROR"));
    Answer("ConfirmButton");
    FinishLoading();
    EXPECT_NE(ResourceManager::Load("fen"), nullptr);
    EXPECT_NE(ResourceManager::Load("sea"), nullptr);

    server->AddBundle("sea", sound("sea", 1 << 10));
    // The file goes but its record in the preferences stays, so the game counts only the new sea:
    // 1 KB, shown as 0.00 MB. Counting fen too would give 1.00.
    std::filesystem::remove(folder.path / "data/bundles/fen");
    Start();
    EXPECT_NE(Dialog().find("0.00 MB"), std::string::npos) << "only one of them is known to be new";
    Answer("ConfirmButton");
    FinishLoading();
    EXPECT_NE(ResourceManager::Load("fen"), nullptr) << "which had got lost";

    Start();
    FinishLoading();
    EXPECT_NE(ResourceManager::Load("sea"), nullptr);

    const auto recorded = [] { return engine::Preferences::Current().Has("ASSETBUNDLE_sea"); };
    EXPECT_TRUE(recorded());
    server->AddBundle("list.json", R"({"bundles": []})");
    Start();
    FinishLoading();
    EXPECT_TRUE(std::filesystem::is_empty(folder.path / "data/bundles")) << "what is no longer listed goes";
    EXPECT_FALSE(recorded());
}

TEST_F(FirstScene, ADamagedBundleIsCalledThatAndLookedUpAnew) {
    Start();
    engine::Preferences::Current().SetInt("location", 0);
    Json bundles;
    const auto add = [&](const std::string& name, const std::string& bytes) {
        server->AddBundle(name, bytes);
        // The checksum is taken over what is really sent, so even "no bundle" matches its entry,
        // and the damage is found only when it is opened.
        const auto crc = crc32(0, reinterpret_cast<const Bytef*>(bytes.data()), bytes.size());
        bundles.push_back({{"bundleName", name}, {"version", 1}, {"crc", crc}, {"bytes", bytes.size()}});
    };
    const auto offer = [&](const char* sea, const std::string& fen) {
        bundles.clear();
        add("sea", Tar({{"assets/assetbundle/root/sea.bytes", sea}}));
        add("fen", fen);
        server->AddBundle("list.json", Json{{"bundles", bundles}}.dump());
    };
    offer("old", "no bundle");
    Dialog();
    Answer("ConfirmButton");
    const std::string shown = Dialog();
    EXPECT_NE(shown.find("damaged"), shown.npos) << shown;
    // Both bundles change while the dialog is up; the confirm has to fetch the list again, as the
    // old checksums no longer fit.
    offer("new", Tar({{"assets/assetbundle/root/fen.bytes", "sound"}}));
    Answer("ConfirmButton");
    EXPECT_TRUE(Dialog().starts_with(Localized("DOWNLOAD_UPDATE")));
    Answer("ConfirmButton");
    FinishLoading();
    EXPECT_NE(ResourceManager::Load("fen"), nullptr);
    EXPECT_EQ(ResourceManager::Load<engine::TextAsset>("sea")->bytes, "new");
}

TEST_F(FirstScene, AListThatCantBeReadLeadsToTheNextAddress) {
    Start();
    engine::Preferences::Current().SetInt("location", 0);
    const std::string here = "http://127.0.0.1:" + std::to_string(server->Port());
    // The first address yields no list, and the second has to be tried without a dialog, since
    // none is answered here.
    server->Cause({.message = "version", .change = {{"assetbundle_url_list", {here + "/name?", here + "/bundles/"}}}});
    FinishLoading();
}

TEST_F(FirstScene, AListThatNamesAWayOutIsRefused) {
    Start();
    engine::Preferences::Current().SetInt("location", 0);
    // The name leads out of the folder for bundles, so the list is turned down, with the same
    // dialog as a failed connection.
    server->AddBundle("list.json", R"({"bundles": [{"bundleName": "../a", "version": 1, "crc": 0, "bytes": 0}]})");
    EXPECT_EQ(Dialog(), ": " + Localized("NETWORK_ERROR"));
    server->AddBundle("list.json", R"({"bundles": []})");
    Answer("ConfirmButton");
    FinishLoading();
}

TEST_F(FirstScene, TablesThatAreMissingOrDamagedEndTheGame) {
    Folder content;
    // Links to everything but the tables, so the real content stays untouched and the test can put
    // its own files in their place. create_symlink is found through its path arguments.
    for (const auto& entry : std::filesystem::directory_iterator(PROJECT_ROOT "/content"))
        if (entry.path().filename() != "Table") create_symlink(entry.path(), content.path / entry.path().filename());
    Start(content.path);
    engine::Preferences::Current().SetInt("location", 0);
    EXPECT_EQ(Dialog(), Localized("NOTICE") + ": Data validation failed.\npcData");
    Answer("ConfirmButton");
    EXPECT_TRUE(Dialog().starts_with(Localized("EXIT") + ": Thanks for the report."));
    Answer("ConfirmButton");
    EXPECT_TRUE(runtime->Quitting());

    // The second run needs no location, for the first one stored it in the same data folder. The
    // damaged file is reported ahead of the tables that are still missing.
    engine::WriteFile(content.path / "Table/Export/wordFilter.bytes", "damaged");
    Start(content.path);
    EXPECT_TRUE(Dialog().starts_with("Exception: wordFilter"));
    Answer("ConfirmButton");
    EXPECT_TRUE(runtime->Quitting());
}

}  // namespace loading_test
