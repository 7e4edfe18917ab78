#pragma once

#include <memory>
#include <optional>
#include <string>
#include <string_view>

#include "core/Singleton.h"
#include "shell/native/DeviceServices.h"
#include "shell/native/NativeHelper.h"

namespace NativeGroup {

// The game services of one kind of device, as the game uses them: for the sign-in and for achievements.
class PlatformLogin {
public:
    // Signs in. One of the callbacks runs, once, perhaps at once; a new call takes the place of a pending one.
    void Initialize(NativeHelper::InitSuccessCallback success, NativeHelper::InitFailureCallback failure);
    void Logout();

    bool IsAvailable() const { return Services() != nullptr; }
    void ShowAchievements();
    void UnlockAchievement(std::string_view achievementId);

protected:
    using Member = std::unique_ptr<GameServices> DeviceServices::*;
    PlatformLogin(const char* name, const char* idPrefix, Member services)
        : _name(name), _idPrefix(idPrefix), _services(services) {}

private:
    GameServices* Services() const { return (DeviceServices::Current().*_services).get(); }
    void OnAuthenticated(const GameServices::AuthResult& result);
    void Fail(const std::string& message);

    const std::string _name, _idPrefix;
    const Member _services;
    NativeHelper::InitSuccessCallback _initSuccessCallback;
    NativeHelper::InitFailureCallback _initFailureCallback;
    std::optional<GameServices::AuthResult> _lastSuccessResult;  // a second sign-in in a run asks nobody
};

struct AndroidGooglePlay final : PlatformLogin, Singleton<AndroidGooglePlay> {
    AndroidGooglePlay() : PlatformLogin("Google Play", "GOOGLEPLAY_", &DeviceServices::googlePlay) {}
};

struct iOSGameCenter final : PlatformLogin, Singleton<iOSGameCenter> {
    iOSGameCenter() : PlatformLogin("Game Center", "GAMECENTER_", &DeviceServices::gameCenter) {}
};

}  // namespace NativeGroup
