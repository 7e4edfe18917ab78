/*
 * Signs the player in through the device's Facebook service and reports the outcome to one pair of
 * callbacks. Initialize stores the pair and starts the service the first time; later calls go
 * straight to LogIn. Succeed and Fail end an attempt and clear both callbacks.
 */
#include "shell/native/FacebookManager.h"

#include "engine/files/Localization.h"
#include "shell/LoginRecord.h"

namespace NativeGroup {

namespace {

SocialLogin* Service() { return DeviceServices::Current().facebook.get(); }

// Meant for results without a user id; a reported error goes before a cancellation.
std::string WhyNot(const SocialLogin::Result* result) {
    if (!result) return "result is null";
    if (!result->error.empty()) return result->error;
    return result->cancelled ? "cancelled" : "what error?";
}

}  // namespace

void FacebookManager::Initialize(NativeHelper::InitSuccessCallback success, NativeHelper::InitFailureCallback failure) {
    _initSuccessCallback = std::move(success);
    _initFailureCallback = std::move(failure);
    if (!Service())
        Fail(engine::Localized("LOGIN_NOT_AVAILABLE"));
    else if (std::exchange(_initialized, true))
        LogIn();
    else
        Service()->Initialize([this] { OnInitialized(); });
}

// Somebody may be logged in since an earlier run. That is our player only when the device remembers so.
void FacebookManager::OnInitialized() {
    if (!IsLoggedIn()) return LogIn();
    const auto last = LoginRecord::Read();
    if (last && last->type == LoginType::FACEBOOK && !last->id.empty()) return Succeed(last->id);
    // The login isn't one that the device remembers, so it is dropped and the game exits once that
    // is done. Neither callback runs on this path.
    Logout();
    NativeHelper::QuitWhenLoggedOut();
}

void FacebookManager::LogIn() {
    Service()->LogIn("public_profile", [this](const SocialLogin::Result* result) { OnLoggedIn(result); });
}

void FacebookManager::OnLoggedIn(const SocialLogin::Result* result) {
    // User id 42 becomes "FACEBOOK_42".
    if (result && !result->userId.empty()) return Succeed("FACEBOOK_" + result->userId);
    Fail(WhyNot(result));
    Logout();  // the next try starts clean
}

void FacebookManager::Succeed(const std::string& id) {
    _initFailureCallback = {};
    // The member is emptied before the call, so a callback that starts a new Initialize doesn't
    // have its fresh callbacks wiped afterwards.
    std::exchange(_initSuccessCallback, {})(id);
}

void FacebookManager::Fail(const std::string& message) {
    _initSuccessCallback = {};
    std::exchange(_initFailureCallback, {})(message);
}

bool FacebookManager::IsLoggedIn() const { return Service() && Service()->IsLoggedIn(); }

void FacebookManager::Logout() {
    if (IsLoggedIn()) Service()->LogOut();
}

}  // namespace NativeGroup
