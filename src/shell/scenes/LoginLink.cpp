/*
 * Binds the player's account to another sign-in, or switches to the game already bound to that
 * one. A click opens the popup of ways, the chosen way runs the native sign-in, and the server
 * then tells whether the id it yields is already in use, which decides what the player is asked.
 * The chosen type and id wait in _tmpLoginType and _tmpLoginId across these steps, and
 * TakeNewLogin alone copies them to the player and the stored record. Saving goes through a server
 * request first; loading changes the local login and then ends the game.
 */
#include "shell/scenes/LoginLink.h"

#include <nlohmann/json.hpp>

#include "account/EgoPlayer.h"
#include "core/JsonHelper.h"
#include "engine/base/Log.h"
#include "engine/files/Localization.h"
#include "engine/ui/Sprite.h"
#include "shell/LoginRecord.h"
#include "shell/OpenPopup.h"
#include "shell/SceneManagerGame.h"
#include "shell/native/NativeHelper.h"
#include "shell/scenes/LoginPopup.h"

using engine::Localized;

namespace {

REGISTER_COMPONENT(LoginLink);

constexpr std::pair<LoginType, const char*> ICONS[] = {{LoginType::GUEST, "btn_login_geust"},
                                                       {LoginType::GOOGLEPLAY, "btn_login_google"},
                                                       {LoginType::GAMECENTER, "btn_login_gamecenter"},
                                                       {LoginType::FACEBOOK, "btn_login_facebook"}};

SceneManagerGame& Manager() { return *SceneManagerGame::Instance(); }

// The second's wait leaves the message shown by OnDataLoadConfirmed on the screen before the game
// exits.
engine::Routine QuitSoon() {
    co_await engine::Seconds(1);
    Manager().ExitGame();
}

}  // namespace

void LoginLink::Describe(engine::ClassInfo& as) { as.Method("OnClickAccountButton", &LoginLink::OnClickAccountButton); }

void LoginLink::UpdateAccountIcon() {
    // A type without an entry here, such as NONE, matches nothing and leaves the sprite as it was.
    for (const auto& [type, icon] : ICONS)
        if (type == EgoPlayer::Instance().LoginType())
            Part<ui::Sprite>("Background/AccountButton/destiny").SetName(icon);
}

void LoginLink::OnClickAccountButton() {
    OpenPopupWith<LoginPopup>({}, "LoginPopup", engine::Bind(this, &LoginLink::SelectLogin), true);
}

void LoginLink::SelectLogin(LoginType type) {
    // The sign-in hands back only an id, so the type is captured here and kept beside it for the
    // later steps.
    const auto succeeded = [this, type](const std::string& id) {
        Manager().HideWait(*this);
        _tmpLoginType = type;
        _tmpLoginId = id;
        SendToCheckLoginId(id);
    };
    const auto failed = [this](const std::string& message) {
        Manager().HideWait(*this);
        Manager().ShowMessage(message);
        engine::log::Warning(message);
    };
    // The wait goes up before SignIn is called, so that a callback which ran during the call would
    // find it there to hide. When SignIn returns false, the wait is taken down right here.
    Manager().ShowWait(*this);
    if (!NativeGroup::NativeHelper::SignIn(type, engine::Bind(this, succeeded), engine::Bind(this, failed)))
        Manager().HideWait(*this);
}

// More than a test: when the ids are equal it also tells the player, so callers just stop on true.
bool LoginLink::IsPresentId(const std::string& id) const {
    if (id != EgoPlayer::Instance().LoginId()) return false;
    Manager().ShowMessage("The old login id is the same as new one!");
    return true;
}

void LoginLink::SendToCheckLoginId(const std::string& id) {
    if (!IsPresentId(id))
        EgoPlayer::Instance().SendRequest("login_id_check", {{"login_id", id}},
                                          engine::Bind(this, &LoginLink::OnRecvCheckLoginId));
}

void LoginLink::OnRecvCheckLoginId(bool succeeded, const Json& reply) {
    bool exist;
    // The order matters: the reply of a failed request isn't looked at, and exist has no value
    // until GetBoolField has reported success.
    if (!succeeded || !JsonHelper::GetBoolField(reply, "exist", exist)) return;
    AlertPopup::Options question{.title = Localized("ACCOUNT_LOGIN_TITLE"),
                                 .message = Localized("ACCOUNT_LOGIN_DESC"),
                                 .confirmStr = Localized("ACCOUNT_LOGIN_SAVE"),
                                 .confirmCallback = engine::Bind(this, &LoginLink::SendToChangeLogin),
                                 .smartClose = true};
    // The options above suit an id that nobody uses: confirming goes straight to
    // SendToChangeLogin. For an id in use, confirming leads to a second question about overwriting
    // instead, and cancelling becomes the choice to load.
    if (exist) {
        question.cancelStr = Localized("ACCOUNT_LOGIN_LOAD");
        question.confirmCallback = engine::Bind(this, &LoginLink::OnDataOverwriteClicked);
        question.cancelCallback = engine::Bind(this, &LoginLink::OnDataLoadClicked);
    }
    Manager().ShowAlertPopup(std::move(question));
}

// The player's game takes the place of the one that is bound to the new login.

void LoginLink::OnDataOverwriteClicked() {
    Manager().ShowAlertPopup({.title = Localized("ACCOUNT_LOGIN_TITLE"),
                              .message = Localized("ACCOUNT_OVERWRITE_DESC"),
                              .confirmStr = Localized("CONFIRM"),
                              .cancelStr = Localized("CANCEL"),
                              .confirmCallback = engine::Bind(this, &LoginLink::SendToChangeLogin)});
}

// The request names the old login by the player's current LoginId, so that must stay untouched
// until the server has agreed.
void LoginLink::SendToChangeLogin() {
    if (!IsPresentId(_tmpLoginId))
        EgoPlayer::Instance().SendRequest("login_change",
                                          {{"uuid", EgoPlayer::Instance().LoginId()}, {"new_login_id", _tmpLoginId}},
                                          engine::Bind(this, &LoginLink::OnRecvChangeLogin));
}

void LoginLink::OnRecvChangeLogin(bool succeeded) {
    if (!succeeded) return Manager().ShowMessage(Localized("LOGIN_FAIL"));
    // This has to come before the two lines that reset the temporary login, because it reads both
    // of them. After a refusal neither the player nor the stored record has changed.
    TakeNewLogin();
    _tmpLoginType = LoginType::NONE;
    _tmpLoginId.clear();
    Manager().ShowMessage(Localized("LOGIN_SUCCESS"));
}

void LoginLink::TakeNewLogin() {
    EgoPlayer::Instance().SetLoginType(_tmpLoginType);
    EgoPlayer::Instance().SetLoginId(_tmpLoginId);
    LoginRecord{_tmpLoginType, _tmpLoginId}.Store();
    // The icon comes last, as UpdateAccountIcon reads the type that was just set on the player.
    UpdateAccountIcon();
}

// The next start of the game signs in with the new login, and so fetches what is bound to it.

void LoginLink::OnDataLoadClicked() {
    Manager().ShowAlertPopup({.title = Localized("ACCOUNT_LOGIN_TITLE"),
                              .message = Localized("ACCOUNT_WARNING_DESC"),
                              .confirmStr = Localized("CONFIRM"),
                              .cancelStr = Localized("CANCEL"),
                              .confirmCallback = engine::Bind(this, &LoginLink::OnDataLoadConfirmed)});
}

// No request is sent here, unlike when saving: only the local login and its stored record change.
void LoginLink::OnDataLoadConfirmed() {
    TakeNewLogin();
    Manager().ShowMessage("게임이 종료됩니다..");
    Manager().Run(QuitSoon());
}
