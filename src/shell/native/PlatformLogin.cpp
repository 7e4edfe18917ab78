/*
 * Signs the player in with the game service of the device and turns the answer into a login id.
 * Initialize keeps both callbacks, and the answer goes through OnAuthenticated or Fail, which
 * empty both and run one. A good result is kept and serves the next Initialize while the service
 * still counts the player as signed in.
 */
#include "shell/native/PlatformLogin.h"

#include "engine/files/Localization.h"

namespace NativeGroup {

void PlatformLogin::Initialize(NativeHelper::InitSuccessCallback success, NativeHelper::InitFailureCallback failure) {
    _initSuccessCallback = std::move(success);
    _initFailureCallback = std::move(failure);
    GameServices* services = Services();
    if (!services)
        Fail(engine::Localized("LOGIN_NOT_AVAILABLE"));
    else if (services->IsAuthenticated() && _lastSuccessResult)
        OnAuthenticated(GameServices::AuthResult(*_lastSuccessResult));
    else
        services->Authenticate([this](const GameServices::AuthResult& result) { OnAuthenticated(result); });
}

void PlatformLogin::OnAuthenticated(const GameServices::AuthResult& result) {
    if (!result.error.empty()) return Fail(result.error);
    const auto player = result.localPlayer.value_or(GameServices::Player{});
    // legacyIdentifier wins where both are set: "G:1" beside "T:2" gives "GAMECENTER_G:1".
    const std::string& id = player.legacyIdentifier.empty() ? player.identifier : player.legacyIdentifier;
    if (id.empty()) return Fail(_name + " login failed: invalid player identifier.");
    _lastSuccessResult = result;
    _initFailureCallback = {};
    // The member is emptied before the call, so a callback that calls Initialize again doesn't
    // lose what it stores there.
    std::exchange(_initSuccessCallback, {})(_idPrefix + id);
}

void PlatformLogin::Fail(const std::string& message) {
    _initSuccessCallback = {};
    std::exchange(_initFailureCallback, {})(message);
}

void PlatformLogin::Logout() {
    if (GameServices* services = Services(); services && services->IsAuthenticated()) services->SignOut();
}

void PlatformLogin::ShowAchievements() {
    if (GameServices* services = Services()) services->ShowAchievements();
}

void PlatformLogin::UnlockAchievement(std::string_view achievementId) {
    if (GameServices* services = Services()) services->ReportProgress(achievementId, 100);
}

}  // namespace NativeGroup
