#pragma once

#include "core/Singleton.h"
#include "shell/native/DeviceServices.h"
#include "shell/native/NativeHelper.h"

namespace NativeGroup {

// Signs in with Facebook.
class FacebookManager final : public Singleton<FacebookManager> {
public:
    // One of the callbacks runs, once, perhaps at once; a new call takes the place of a pending one.
    void Initialize(NativeHelper::InitSuccessCallback success, NativeHelper::InitFailureCallback failure);
    bool IsLoggedIn() const;
    void Logout();

private:
    void OnInitialized();
    void LogIn();
    void OnLoggedIn(const SocialLogin::Result* result);
    void Succeed(const std::string& id);
    void Fail(const std::string& message);

    bool _initialized = false;
    NativeHelper::InitSuccessCallback _initSuccessCallback;
    NativeHelper::InitFailureCallback _initFailureCallback;
};

}  // namespace NativeGroup
