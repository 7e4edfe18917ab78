/*
 * Sends sign-in and sign-out to the service that belongs to the login type, and leads the player
 * to the store page for a rating. Signing out ends the game: at once for most types, but for
 * Facebook only after QuitWhenLoggedOut has seen the login disappear.
 */
#include "shell/native/NativeHelper.h"

#include "account/EgoPlayer.h"
#include "core/GlobalConfiguration.h"
#include "engine/files/Localization.h"
#include "engine/files/Preferences.h"
#include "engine/files/Settings.h"
#include "shell/GlobalPopups.h"
#include "shell/LoginRecord.h"
#include "shell/SceneManagerGame.h"
#include "shell/Tell.h"
#include "shell/native/FacebookManager.h"
#include "shell/native/PlatformLogin.h"

using engine::Localized;

namespace NativeGroup {

namespace {

// Looks every half second, since the logout may take a while. Without a Facebook service
// IsLoggedIn is false, and the game exits without waiting.
engine::Routine Quit() {
    while (FacebookManager::Instance().IsLoggedIn()) co_await engine::Seconds(0.5f);
    SceneManagerGame::Instance()->ExitGame();
}

}  // namespace

// True means that the request was passed on, not that it succeeded; the callbacks tell that. For
// other types the result is false and neither callback is used.
bool NativeHelper::SignIn(LoginType type, InitSuccessCallback success, InitFailureCallback failure) {
    switch (type) {
        case LoginType::GOOGLEPLAY:
            AndroidGooglePlay::Instance().Initialize(std::move(success), std::move(failure));
            return true;
        case LoginType::GAMECENTER:
            iOSGameCenter::Instance().Initialize(std::move(success), std::move(failure));
            return true;
        case LoginType::FACEBOOK:
            FacebookManager::Instance().Initialize(std::move(success), std::move(failure));
            return true;
        default:
            return false;
    }
}

void NativeHelper::SignOut(std::string_view farewell) {
    // The record must go, or FacebookManager could take a login that is still there for this
    // player's at the next start.
    LoginRecord::Forget();
    const LoginType type = EgoPlayer::Instance().LoginType();
    // Game Center gets no logout call; for it, only the record is forgotten before the game exits.
    if (type == LoginType::GOOGLEPLAY) AndroidGooglePlay::Instance().Logout();
    if (type == LoginType::FACEBOOK) FacebookManager::Instance().Logout();
    Tell(farewell);
    // Whoever plays with another account stays logged in there.
    if (type == LoginType::FACEBOOK)
        QuitWhenLoggedOut();
    else
        SceneManagerGame::Instance()->ExitGame();
}

// Runs on the scene manager, since the screen that asked may close meanwhile.
void NativeHelper::QuitWhenLoggedOut() { SceneManagerGame::Instance()->Run(Quit()); }

void NativeHelper::ShowRatingPopup() {
    SceneManagerGame::Instance()->ShowAlertPopup({.title = Localized("RATING_POPUP_TITLE"),
                                                  .message = Localized("RATING_POPUP_DESC"),
                                                  .confirmStr = Localized("CONFIRM"),
                                                  .cancelStr = Localized("CANCEL"),
                                                  .confirmCallback = [](AlertPopup&) {
                                                      // Set as soon as the player confirms, before the
                                                      // store page opens, so it doesn't tell whether a
                                                      // rating was given. Cancelling leaves it as it was.
                                                      engine::Preferences::Current().SetBool("RateMe", true);
                                                      OpenStorePage();
                                                      return true;
                                                  }});
}

void NativeHelper::OpenStorePage() {
    // Every location other than ASIA_PACIFIC gets the North American page.
    const bool asia = GlobalConfiguration::GetServerLocation() == GlobalConfiguration::ServerLocation::ASIA_PACIFIC;
    GlobalPopups::OpenAddress(
        engine::Settings::Current().Text(asia ? "store_url_asia_pacific" : "store_url_north_america"));
}

}  // namespace NativeGroup
