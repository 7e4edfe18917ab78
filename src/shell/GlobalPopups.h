#pragma once

#include <string>
#include <string_view>

// What may have to be said anywhere in the game.
class GlobalPopups {
public:
    // The account is blocked: there is no way on but to quit or to write to us.
    static void ShowBlacklistPopup(std::string_view reason, int playerId);
    // A page or a mail. When nothing opens, the player reads the address, or what is `shown` in its place.
    static void OpenAddress(const std::string& address, const std::string& shown = "");
    // The community's page where there is one, else a mail to us with what we need to know.
    static void OpenCustomerServiceUrl(bool forceSendEmail = false, std::string_view message = "");
};
