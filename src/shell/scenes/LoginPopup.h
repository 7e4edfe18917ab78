#pragma once

#include <initializer_list>
#include <utility>

#include "engine/base/Handler.h"
#include "shell/LoginType.h"
#include "shell/PopupBase.h"

// The ways to sign in, but for the one that the player has used; for those who have signed in, a way out as well. It
// only tells what was chosen.
class LoginPopup final : public PopupBase {
public:
    static void Describe(engine::ClassInfo& as);

    using LoginCallBack = engine::Handler<void(LoginType)>;
    void Setup(LoginCallBack callback, bool useBackButton);

    void OnEnable() override;

private:
    void ShowWays(std::initializer_list<std::pair<const char*, bool>> ways);
    void Choose(LoginType type);
    void OnClickGuest();
    void OnClickPlatform() { Choose(LoginType::GOOGLEPLAY); }
    void OnClickFb() { Choose(LoginType::FACEBOOK); }
    void OnSignOutBtnClicked();

    LoginCallBack _callback;
};
