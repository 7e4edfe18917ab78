/*
 * Checks signing in and out through the services of a device, the unlocking of achievements, and
 * the linking of a guest's game to an account. Fakes take the place of Google Play and Facebook,
 * and a test sets their fields to choose what they report. The linking tests add a server with
 * scripted answers and tap through the real popups. What is compared is the text that comes back,
 * the stored login record, the requests, and whether the game quits.
 */
#include <nlohmann/json.hpp>

#include "account/EgoPlayer.h"
#include "engine/files/Localization.h"
#include "engine/files/Preferences.h"
#include "engine/files/Settings.h"
#include "engine/ui/Sprite.h"
#include "shell/LoginRecord.h"
#include "shell/ShellWorld.h"
#include "shell/native/AchievementManager.h"
#include "shell/native/FacebookManager.h"
#include "shell/native/FakeServices.h"
#include "shell/native/PlatformLogin.h"
#include "shell/net/NetworkManager.h"
#include "support/RestServer.h"

namespace device_services_test {

using namespace NativeGroup;
using engine::Preferences;

class DeviceLogins : public ShellWorld {
protected:
    // Signs in, and gives what came back: "id …" or "error …".
    std::string SignIn(LoginType type) {
        // Both callbacks hold this string by reference, so they must report before the function
        // returns, which the fakes do. Appending rather than assigning makes a second report
        // visible, and an empty result means that nobody has reported.
        std::string heard;
        NativeHelper::SignIn(
            type, [&](const std::string& id) { heard += "id " + id; },
            [&](const std::string& message) { heard += "error " + message; });
        return heard;
    }
    FakeGameServices& google = FakeGameServices::Install(&DeviceServices::googlePlay);
    FakeSocialLogin& facebook = FakeSocialLogin::Install();
};

TEST_F(DeviceLogins, TellWhoPlaysOnTheDevice) {
    // Only Google Play and Facebook are replaced by fakes, so this login has nobody to ask.
    EXPECT_EQ(SignIn(LoginType::GAMECENTER), "error " + engine::Localized("LOGIN_NOT_AVAILABLE"));
    using Result = GameServices::AuthResult;
    // An error goes first, then the ids are looked at. The first id of a pair wins if it is there:
    // {"old1", "p1"} gives old1, {"", "p2"} gives p2, and a pair of empty ids counts as no player.
    const std::pair<Result, const char*> cases[] = {
        {{"no network", {}}, "error no network"},
        {{"", {}}, "error Google Play login failed: invalid player identifier."},
        {{"", {{"", ""}}}, "error Google Play login failed: invalid player identifier."},
        {{"", {{"", "p2"}}}, "id GOOGLEPLAY_p2"},
        {{"", {{"old1", "p1"}}}, "id GOOGLEPLAY_old1"},
    };
    for (const auto& [result, heard] : cases) {
        // Without this, a row after a success would find the player signed in already and not ask
        // again.
        google.authenticated = false;
        google.result = result;
        EXPECT_EQ(SignIn(LoginType::GOOGLEPLAY), heard);
    }
    // The last row left the player signed in, so this error stays unheard and the known id is
    // given. It is heard only after the logout.
    google.result.error = "asked again";
    EXPECT_EQ(SignIn(LoginType::GOOGLEPLAY), "id GOOGLEPLAY_old1");
    AndroidGooglePlay::Instance().Logout();
    EXPECT_EQ(SignIn(LoginType::GOOGLEPLAY), "error asked again");
}

TEST_F(DeviceLogins, TheNetworkOfFriendsTellsToo) {
    using Result = SocialLogin::Result;
    // The empty optional reaches the caller as a null result. Among the others a message wins over
    // the flag, and the flag over the general text. The success stands last because it leaves the
    // fake logged in, which would send a later row down another path.
    const std::pair<std::optional<Result>, const char*> cases[] = {
        {{}, "error result is null"},
        {{{"", "no network", true}}, "error no network"},
        {{{"", "", true}}, "error cancelled"},
        {{{"", "", false}}, "error what error?"},
        {{{"44", "", false}}, "id FACEBOOK_44"},
    };
    for (const auto& [result, heard] : cases) {
        facebook.result = result;
        EXPECT_EQ(SignIn(LoginType::FACEBOOK), heard);
        EXPECT_EQ(facebook.loggedIn, heard[0] == 'i');
    }
}

TEST_F(DeviceLogins, SomebodyWhoIsLoggedInAlreadyMustBeThePlayerWhomTheDeviceKnows) {
    facebook.loggedIn = true;
    // The fake has no result to give here, so the id can only come from this record.
    LoginRecord{LoginType::FACEBOOK, "FACEBOOK_44"}.Store();
    EXPECT_EQ(SignIn(LoginType::FACEBOOK), "id FACEBOOK_44");
}

TEST_F(DeviceLogins, AnybodyElseIsLoggedOutAndTheGameEnds) {
    facebook.loggedIn = true;
    facebook.slow = true;
    LoginRecord{LoginType::GUEST, "device"}.Store();
    // Nobody reports, neither success nor error: the stored guest is not the one logged in, so a
    // logout begins instead.
    EXPECT_EQ(SignIn(LoginType::FACEBOOK), "");
    Pass(1);
    EXPECT_FALSE(runtime.Quitting());
    // The logout is finished only now. The game, which kept running for the whole second before,
    // notices it within 0.6 s and quits.
    facebook.loggedIn = false;
    Pass(0.6f);
    EXPECT_TRUE(runtime.Quitting());
}

TEST_F(DeviceLogins, OnlyWhoPlaysWithTheNetworkOfFriendsIsLoggedOutThereBeforeTheGameEnds) {
    facebook.loggedIn = facebook.slow = true;
    // The slow logout never finishes in this test. With FACEBOOK the game therefore has to keep
    // waiting, while a guest leaves at once although the fake still has somebody logged in.
    for (const LoginType type : {LoginType::FACEBOOK, LoginType::GUEST}) {
        EgoPlayer::Instance().SetLoginType(type);
        NativeHelper::SignOut("");
        Pass(1);
        EXPECT_EQ(runtime.Quitting(), type == LoginType::GUEST);
    }
}

TEST_F(DeviceLogins, ClearedLevelsUnlockTheirAchievements) {
    engine::Settings::Current().Set("achievement_6", "six");
    EgoPlayer& player = EgoPlayer::Instance();
    // Of the twelve calls just one may reach the fake: the one with Google Play, three as the last
    // argument, and an id in the settings. Another would make the text "six six ".
    for (const LoginType type : {LoginType::GUEST, LoginType::FACEBOOK, LoginType::GAMECENTER, LoginType::GOOGLEPLAY}) {
        player.SetLoginType(type);
        AchievementManager::CheckAchievement(1101, 50, 2);
        AchievementManager::CheckAchievement(1101, 50, 3);
        AchievementManager::CheckAchievement(1101, 10, 0);  // it has no id in the settings
    }
    EXPECT_EQ(google.unlocked, "six ");
}

// The account button of the options, with a server that answers as it is told.
class Linking : public DeviceLogins {
protected:
    Linking() {
        Make("NetworkManager").Add<NetworkManager>().SetApiServerUrl(server.Url());
        player.SetLoginType(LoginType::GUEST);
        player.SetLoginId("device");
        // Every sign-in of these tests thus ends as GOOGLEPLAY_p1.
        google.result = {"", {{"", "p1"}}};
        options = engine::Template::Parse(R"(
            <panel name="Options"> <component type="LoginLink"/>
              <object name="Background">
                <button name="AccountButton" size="88 88" click="OnClickAccountButton"> <sprite name="destiny" size="88 88"/> </button>
              </object>
            </panel>)",
                                          "Options");
        engine::Scene::Current().Instantiate(options.get(), manager->UIRoot());
        Pass(0.1f);
    }
    std::string Icon() { return engine::Scene::Current().Find("AccountButton/destiny")->Get<ui::Sprite>()->Name(); }
    // A missing path ends this function before the tap, though not the test that called it. The
    // pause gives a popup that has just appeared time to settle.
    void TapWhenThere(const char* path) {
        ASSERT_TRUE(Until([&] { return engine::Scene::Current().Find(path); })) << path;
        Pass(0.3f);
        Tap(path);
    }
    void ChoosePlatform() {
        TapWhenThere("Background/AccountButton");
        TapWhenThere("LoginPopup(Clone)/Background/PlatformButton");
    }

    std::shared_ptr<engine::Template> options;
    // Declared before the server, whose handler reads them, so they are made earlier and live
    // longer. They are atomic because the test changes them while the server may be answering.
    std::atomic<bool> exists = false, changes = true;
    RestServer server{[this](const Json& request) {
        // The check of an id succeeds in any case and tells whether a game exists; other requests
        // succeed only as the test has set it.
        const bool check = request["name"] == "login_id_check";
        return RestServer::Reply{.json = {{"is_success", check || changes}, {"exist", exists.load()}}};
    }};
    EgoPlayer& player = EgoPlayer::Instance();
};

constexpr const char* Confirm = "AlertPopup(Clone)/Background/ConfirmButton";

TEST_F(Linking, AGuestKeepsTheGameUnderAnAccount) {
    EXPECT_EQ(Icon(), "btn_login_geust");
    changes = false;
    ChoosePlatform();
    TapWhenThere(Confirm);
    // One request for the check and one for the refused change. The second condition waits until
    // the game has dealt with the answers, not only until the server has seen the requests.
    ASSERT_TRUE(Until([&] { return server.Requests().size() == 2 && !NetworkManager::Instance()->HasRequests(); }));
    Pass(0.5f);
    EXPECT_EQ(player.LoginId(), "device");

    // The same taps once more: after a refusal the button must still work.
    changes = true;
    ChoosePlatform();
    TapWhenThere(Confirm);
    ASSERT_TRUE(Until([&] { return player.LoginId() == "GOOGLEPLAY_p1"; }));
    EXPECT_EQ(Icon(), "btn_login_google");
    EXPECT_EQ(Preferences::Current().GetString("lastLogin"), R"({"type":"GOOGLEPLAY","id":"GOOGLEPLAY_p1"})");
}

TEST_F(Linking, AGameThatIsThereAlreadyIsFetchedByTheNextStart) {
    exists = true;
    ChoosePlatform();
    // The first alert is declined, which brings a second one, and confirming that stores the
    // account on the device for the next start.
    TapWhenThere("AlertPopup(Clone)/Background/CancelButton");
    TapWhenThere(Confirm);
    EXPECT_EQ(LoginRecord::Read()->id, "GOOGLEPLAY_p1");
    EXPECT_EQ(server.Requests().size(), 1) << "nothing was changed there";
    Pass(1.1f);
    EXPECT_TRUE(runtime.Quitting());
}

}  // namespace device_services_test
