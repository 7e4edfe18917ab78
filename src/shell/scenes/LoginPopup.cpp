/*
 * Offers the sign-ins that fit the player's present login and hands the chosen type to the
 * callback given to Setup. OnEnable decides which buttons are open and ShowWays spreads them out;
 * a choice ends in Choose, for a guest only after a confirmation. Signing out goes to the native
 * helper instead and doesn't reach the callback. Setup has to come before any choice, since Choose
 * calls the callback untested.
 */
#include "shell/scenes/LoginPopup.h"

#include <algorithm>

#include "account/EgoPlayer.h"
#include "engine/files/Localization.h"
#include "shell/SceneManagerBase.h"
#include "shell/native/NativeHelper.h"

using engine::Localized;

REGISTER_COMPONENT(LoginPopup);

void LoginPopup::Describe(engine::ClassInfo& as) {
    PopupBase::Describe(as);
    as.Method("OnClickGuest", &LoginPopup::OnClickGuest);
    as.Method("OnClickPlatform", &LoginPopup::OnClickPlatform);
    as.Method("OnClickFb", &LoginPopup::OnClickFb);
    as.Method("OnSignOutBtnClicked", &LoginPopup::OnSignOutBtnClicked);
}

void LoginPopup::Setup(LoginCallBack callback, bool useBackButton) {
    _callback = std::move(callback);
    _useBackButton = useBackButton;
}

void LoginPopup::OnEnable() {
    using enum LoginType;
    PopupBase::OnEnable();
    const LoginType type = EgoPlayer::Instance().LoginType();
    // A player with type NONE gets all three ways, a GUEST the platform and Facebook, and one with
    // FACEBOOK only the platform. The sign-out part is hidden for NONE and GUEST.
    ShowWays({{"GuestButton", type == NONE},
              {"PlatformButton", type != GOOGLEPLAY && type != GAMECENTER},
              {"FacebookButton", type != FACEBOOK}});
    Part("Background/LineSignout").SetActive(type != NONE && type != GUEST);
}

// Side by side, around the middle.
void LoginPopup::ShowWays(std::initializer_list<std::pair<const char*, bool>> ways) {
    constexpr float stride = 180;
    const auto open = std::count_if(ways.begin(), ways.end(), [](const auto& way) { return way.second; });
    // The first centre, half the total spread to the left: three open buttons stand at -180, 0 and
    // 180, two at -90 and 90, a single one at 0.
    float x = -stride * (open - 1) / 2;
    for (const auto& [name, isOpen] : ways) {
        engine::Object& button = Part(std::string("Background/") + name);
        button.SetActive(isOpen);
        // A closed button takes no place, so x moves on only past the open ones.
        if (!isOpen) continue;
        button.SetLocalPosition({x, button.LocalPosition().y, 0});
        x += stride;
    }
}

void LoginPopup::Choose(LoginType type) {
    _callback(type);
    Close();
}

void LoginPopup::OnClickGuest() {
    const auto confirmed = [this](AlertPopup&) {
        Choose(LoginType::GUEST);
        return true;
    };
    Manager()->ShowAlertPopup({.title = Localized("GUEST_LOGIN"),
                               .message = Localized("GUEST_LOGIN_DESC"),
                               .confirmStr = Localized("CONFIRM"),
                               .cancelStr = Localized("CANCEL"),
                               .confirmCallback = engine::Bind(this, confirmed)});
}

void LoginPopup::OnSignOutBtnClicked() {
    // Unlike the guest's handler this one uses nothing of the popup, so it is passed without being
    // bound to it.
    const auto confirmed = [](AlertPopup&) {
        NativeGroup::NativeHelper::SignOut(Localized("LOGOUT_EXIT_GAME"));
        return true;
    };
    Manager()->ShowAlertPopup({.title = Localized("LOGOUT"),
                               .message = Localized("LOGOUT_DESC"),
                               .confirmStr = Localized("CONFIRM"),
                               .cancelStr = Localized("CANCEL"),
                               .confirmCallback = confirmed});
}
