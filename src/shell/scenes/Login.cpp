/*
 * Signs the player in, fetches the account and waits for the tap that begins the game. StartLogin
 * takes the remembered way or lets the player choose one; SelectLogin gets an id and SendToLogin
 * keeps it. Two requests follow one after the other, "login" for the ids of the player and
 * "data_all_get" for everything else, and StartGame then sets _completed. Only after that does
 * OnFrame listen for a tap, and _entered lets just one through. A failed request starts again with
 * "login", a failed sign-in with the choice.
 */
#include "shell/scenes/Login.h"

#include <nlohmann/json.hpp>

#include "account/EgoPlayer.h"
#include "core/EngineHelper.h"
#include "core/GlobalConfiguration.h"
#include "core/JsonHelper.h"
#include "core/ResourceManager.h"
#include "core/SoundManager.h"
#include "core/TimeHelper.h"
#include "engine/Input.h"
#include "engine/base/Log.h"
#include "engine/files/Localization.h"
#include "engine/files/Preferences.h"
#include "engine/files/Settings.h"
#include "engine/ui/Button.h"
#include "engine/ui/Label.h"
#include "screens/character/hud/CharacterPopup.h"
#include "screens/items/bag/InventoryPopup.h"
#include "shell/ClientVersion.h"
#include "shell/GlobalPopups.h"
#include "shell/LoginRecord.h"
#include "shell/OpenPopup.h"
#include "shell/SceneManagerBase.h"
#include "shell/native/NativeHelper.h"
#include "shell/net/NetworkManager.h"
#include "shell/scenes/LoginPopup.h"

using engine::Localized;
using engine::Object;
using NativeGroup::NativeHelper;

namespace {

REGISTER_COMPONENT(Login);

constexpr const char* THEME = "BGM/Showroom";

// A service that gives its name without anybody's id hasn't told who plays.
bool IsLoginId(LoginType type, const std::string& id) {
    // The id of a service begins with its name: "FACEBOOK_123" is accepted, a bare "FACEBOOK_"
    // isn't. A guest's id has no such form and only mustn't be empty.
    return !id.empty() && (type == LoginType::GUEST || id != EnumName(type) + "_");
}

// Every type but the first two gets the text for Google, also one that has no error of its own.
const char* ErrorKey(LoginType type) {
    if (type == LoginType::FACEBOOK) return "FACEBOOK_LOGIN_ERROR";
    return type == LoginType::GAMECENTER ? "GAMECENTER_LOGIN_ERROR" : "GOOGLEPLAYER_LOGIN_ERROR";
}

// Both ids are read before either is set, so a reply without one of them leaves the player as he
// was. The instance id and the time are optional, and without them the old values stay.
bool TakePlayer(EgoPlayer& player, const Json& reply) {
    int id;
    std::int64_t longId, instanceId, now;
    if (!JsonHelper::GetIntField(reply, "player_id", id)) {
        engine::log::Error("no player id");
        return false;
    }
    if (!JsonHelper::GetLongField(reply, "player_long_id", longId)) {
        engine::log::Error("no player long id");
        return false;
    }
    player.SetPlayerId(id);
    player.SetPlayerLongId(longId);
    if (JsonHelper::GetLongField(reply, "player_instance_id", instanceId)) player.SetPlayerInstanceId(instanceId);
    bool created;
    // An account made just now starts with both heroes' own entries at 0, whatever an earlier one
    // left in the preferences.
    if (JsonHelper::GetBoolField(reply, "created", created) && created) {
        player.SetCreated(true);
        for (const char* hero : {"fighter", "archer"}) engine::Preferences::Current().SetInt(player.OwnKey(hero), 0);
    }
    if (JsonHelper::GetLongField(reply, "now", now)) TimeHelper::MakeTimeGap(now);
    return true;
}

}  // namespace

void Login::OnCreate() {
    Manager()
        ->UIRoot()
        ->Part<ui::Button>("LoginUI(Clone)/SignOutButton")
        .clicked.Add(engine::Bind(this, &Login::OnClickLogOut));
}

void Login::OnEnable() {
    Manager()->UIRoot()->Part<ui::Label>("LoginUI(Clone)/InfoLabel").SetText(" Ver " + ClientVersion);
    SoundManager::Instance()->PlayBGM(THEME);
}

void Login::OnFrame() {
    // Runs StartLogin once and marks it as done in the same step. It happens in a frame, not in
    // OnCreate or OnEnable.
    if (!std::exchange(_sendPacket, true)) StartLogin();
    // Until the account is there, after the game has been entered, and while a popup is open, taps
    // are ignored.
    if (!_completed || _entered || Manager()->PopupCount() > 0) return;
    // Not the tap that has just closed a popup, nor the second one of that double tap.
    const engine::Input& input = engine::Input::Current();
    if (!input.PointerUp() || input.PointerIsIdle() || EngineHelper::IsOverUI()) return;
    // Set before anything else happens, so that a tap in the next frame can't enter a second time.
    _entered = true;
    SoundManager::Instance()->PlaySound("Sound/UI/start_button");
    OnEnterStage();
}

void Login::Cleanup() {
    // CheckData of the loading scene put this picture directly under the root of the UI and left
    // it for the login, so it has to be removed here.
    if (Object* picture = Manager()->UIRoot()->Find("loading2(Clone)")) picture->Destroy();
    SceneBase::Cleanup();
}

// Who plays?

void Login::StartLogin() {
    engine::log::Info("login...");
    const auto last = LoginRecord::Read();
    // Only the type of the record is used. The id is fetched anew, from the service or, for a
    // guest, from the id of the device.
    if (!last || last->type == LoginType::NONE) return OpenLoginPopup();
    EgoPlayer::Instance().SetLoginType(last->type);
    SelectLogin(last->type);
}

// Nobody has signed in yet, or not with success: every way is open.
void Login::OpenLoginPopup() {
    EgoPlayer::Instance().SetLoginType(LoginType::NONE);
    OpenPopupWith<LoginPopup>({.smartClose = false}, "LoginPopup", engine::Bind(this, &Login::SelectLogin), false);
}

void Login::SelectLogin(LoginType type) {
    // The answer of a service may come much later, so both functions carry the type with them. A
    // guest needs no service and goes to the server at once.
    const auto succeeded = [this, type](const std::string& id) { SendToLogin(type, id); };
    const auto failed = [this, type](const std::string& message) { OnSignInFailed(type, message); };
    if (type == LoginType::GUEST)
        SendToLogin(type, EgoPlayer::Instance().UDID());
    else
        NativeHelper::SignIn(type, engine::Bind(this, succeeded), engine::Bind(this, failed));
}

void Login::OnSignInFailed(LoginType type, const std::string& message) {
    engine::log::Error(message);
    ShowLoginFailed(Localized(ErrorKey(type)) + "\n" + message);
}

// Leads back to the choice of the way, since trying the same one again might fail for the same
// reason. OfferRetry, in contrast, keeps the login and only repeats the request.
void Login::ShowLoginFailed(const std::string& message) {
    const auto chooseAnew = [this](AlertPopup&) {
        OpenLoginPopup();
        return true;
    };
    Manager()->ShowAlertPopup({.title = Localized("NOTICE"),
                               .message = message,
                               .confirmStr = Localized("CONFIRM"),
                               .confirmCallback = engine::Bind(this, chooseAnew),
                               .useBackButton = false});
}

// The account

void Login::SendToLogin(LoginType type, const std::string& id) {
    // Checked before anything is kept: a bad id would otherwise be stored and sent to the server.
    if (!IsLoginId(type, id)) {
        engine::log::Error("Login rejected: invalid id. type=" + EnumName(type) + ", id=" + id);
        return ShowLoginFailed(Localized("GOOGLEPLAYER_LOGIN_ERROR"));
    }
    EgoPlayer& player = EgoPlayer::Instance();
    player.SetLoginType(type);
    player.SetLoginId(id);
    // Stored before the server has answered, so the next start tries the same way even if this
    // login fails. CheckVersion also sends this id along.
    LoginRecord{type, id}.Store();
    SendLogin();
}

void Login::SendLogin() {
    // Reads the id from EgoPlayer and takes no arguments, so the dialog of OfferRetry can call it
    // again without a new sign-in.
    NetworkManager::Instance()->SendApi(
        {{"name", "login"}, {"id", EgoPlayer::Instance().LoginId()}, {"version", ClientVersion}},
        engine::Bind(this, &Login::OnRecvLogin));
}

void Login::OnRecvLogin(const Json& reply) {
    EgoPlayer& player = EgoPlayer::Instance();
    if (!JsonHelper::IsSuccess(reply)) {
        engine::log::Error("message [login] fail.");
        return OfferRetry();
    }
    engine::log::Info("message [login] success.");
    // A success without the ids is of no use for the next request and is handled like a failure.
    if (!TakePlayer(player, reply)) return OfferRetry();
    // The field "player_id" carries the long id here, not the one that the login reply calls
    // "player_id".
    NetworkManager::Instance()->SendApi({{"name", "data_all_get"},
                                         {"player_id", player.PlayerLongId()},
                                         {"player_instance_id", player.PlayerInstanceId()}},
                                        engine::Bind(this, &Login::OnRecvDataAllGet));
}

void Login::OnRecvDataAllGet(const Json& reply) {
    if (!JsonHelper::IsSuccess(reply)) {
        engine::log::Error("message [data_all_get] fail.");
        return OfferRetry();
    }
    engine::log::Info("message [data_all_get] success.");
    // Stays false if SetupAll breaks off. A reply that came but can't be used goes to
    // OnAccountDamaged, while one that reports a failure may be tried again, beginning with the
    // login.
    bool filled = false;
    engine::log::Guarded("data_all_get", [&] { filled = EgoPlayer::Instance().SetupAll(reply); });
    if (filled)
        StartGame();
    else
        OnAccountDamaged();
}

void Login::OfferRetry() {
    Manager()->ShowAlertPopup({.title = Localized("NOTICE"),
                               .message = Localized("NETWORK_ERROR"),
                               .confirmStr = Localized("RETRY"),
                               .cancelStr = Localized("QUIT"),
                               .confirmCallback = engine::Bind(this, &Login::SendLogin),
                               .cancelCallback = engine::Bind(Manager(), &SceneManagerBase::ExitGame),
                               .useBackButton = false});
}

// The server would say the same again: only we can help.
void Login::OnAccountDamaged() {
    const auto contactUs = [](AlertPopup&) {
        GlobalPopups::OpenCustomerServiceUrl(true, "The account can't be loaded.");
        return false;
    };
    Manager()->ShowAlertPopup({.title = Localized("NOTICE"),
                               .message = Localized("ACCOUNT_DAMAGED"),
                               .confirmStr = Localized("CONTACT_US"),
                               .cancelStr = Localized("QUIT"),
                               .confirmCallback = contactUs,
                               .cancelCallback = engine::Bind(Manager(), &SceneManagerBase::ExitGame),
                               .useBackButton = false});
}

// The way on

void Login::StartGame() {
    Character* hero = EgoPlayer::Instance().Current();
    // Both popups are filled only if they exist already; the hero comes from the account that
    // SetupAll has just filled.
    if (CharacterPopup* sheet = CharacterPopup::Shared()) sheet->Setup(hero, false);
    if (InventoryPopup* inventory = InventoryPopup::Shared()) inventory->Setup(hero, false);

    const char* prompt = GlobalConfiguration::GetLocalization() == "Korean" ? "Prefab/Spine/loadingtxt_kr"
                                                                            : "Prefab/Spine/loadingtxt_eng";
    // The prompt hangs on the picture, so it moves and goes with it. Without the picture there is
    // no prompt, but a tap still begins the game.
    if (Object* picture = Manager()->UIRoot()->Find("loading2(Clone)")) {
        Object* text = ResourceManager::Create(prompt, picture);
        text->SetLocalPosition({0, -5.5f, 0});
        text->SetLocalScale(2);
    }
    Manager()->UIRoot()->Part("LoginUI(Clone)/SignOutButton").SetActive(true);
    // Comes last: from the next frame on OnFrame accepts the tap, and by then the popups and the
    // button are ready.
    _completed = true;
}

// Where a player begins: in the stage that the option --stage names, else where all ways into the world lead.
void Login::OnEnterStage() {
    const engine::Settings& settings = engine::Settings::Current();
    if (settings.Has("stage")) {
        // Handed over before the event, so that the stage finds its setup when it is entered.
        Manager()->SetSetupJson(settings.Text("stage"));
        Manager()->State().SendEvent("ENTER_STAGE");
    } else {
        Manager()->State().SendEvent("COMPLETED");
    }
}

void Login::OnClickLogOut() {
    _entered = true;  // no tap begins the game any more
    NativeHelper::SignOut("Log out..");
}
