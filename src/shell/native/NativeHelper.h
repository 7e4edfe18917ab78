#pragma once

#include <string>
#include <string_view>

#include "engine/base/Handler.h"
#include "shell/LoginType.h"

namespace NativeGroup {

// What the game asks of the device's services, whichever it has.
class NativeHelper {
public:
    using InitSuccessCallback = engine::Handler<void(const std::string& id)>;  // the login id for our server
    using InitFailureCallback = engine::Handler<void(const std::string& errorMsg)>;

    // Asks the service of that type who plays. False when the type has none: a guest, or nobody.
    static bool SignIn(LoginType type, InitSuccessCallback success, InitFailureCallback failure);

    // Forgets who has signed in, says farewell and ends the game: the next start asks anew.
    static void SignOut(std::string_view farewell);
    static void QuitWhenLoggedOut();

    // Asks for a kind word in the store.
    static void ShowRatingPopup();
    static void OpenStorePage();
};

}  // namespace NativeGroup
