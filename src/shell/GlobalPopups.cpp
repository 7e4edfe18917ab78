/*
 * Builds the ban notice and leads players to support, by web page or by a prepared mail.
 * OpenCustomerServiceUrl chooses between the two and passes the address to OpenAddress, which
 * starts it on the platform and leaves a routine watching the result. If opening fails, the player
 * is shown the address to use elsewhere.
 */
#include "shell/GlobalPopups.h"

#include "account/EgoPlayer.h"
#include "core/GlobalConfiguration.h"
#include "core/StringHelper.h"
#include "engine/Platform.h"
#include "engine/files/Localization.h"
#include "engine/files/Settings.h"
#include "shell/ClientVersion.h"
#include "shell/SceneManagerGame.h"
#include "shell/Tell.h"

using engine::Localized;

namespace {

// Percent-encodes all that means something in an address: an "&" in a message must not cut the mail short.
std::string EscapeUri(std::string_view text) {
    constexpr std::string_view allowed = "-_.!~*'()";
    constexpr char digits[] = "0123456789ABCDEF";
    std::string escaped;
    // Unsigned, because a negative char would break both isalnum and the shift. Bytes are encoded
    // one by one: "&" (0x26) becomes "%26", and a UTF-8 "é" becomes "%C3%A9".
    for (const unsigned char c : text) {
        if (std::isalnum(c) || allowed.find(static_cast<char>(c)) != allowed.npos) {
            escaped += static_cast<char>(c);
        } else {
            escaped += {'%', digits[c >> 4], digits[c & 15]};
        }
    }
    return escaped;
}

std::string Region() { return EnumName(GlobalConfiguration::GetServerLocation()); }

std::string MailBody(std::string_view message) {
    std::string body(message.empty() ? "Please write the content." : message);
    body += "\n\n********\nServer : " + Region() + "\n";
    // An id of 0 means there is no player to name yet, so the line is left out.
    if (const int id = EgoPlayer::Instance().PlayerId()) body += "User UId : " + std::to_string(id) + "\n";
    body += "Version : " + ClientVersion + "\nLanguage : " + GlobalConfiguration::GetLocalization();
    body += "\nDevice Model : " + engine::platform::DeviceModel();
    body += "\nDevice OS : " + engine::platform::SystemName();
    body += "\nDevice Language : " + EnumName(engine::platform::Language());
    return body + "\n********";
}

// Takes the address by value, as the routine runs on after its caller's strings are gone.
engine::Routine TellUnless(std::future<bool> opened, std::string address) {
    // Asks without blocking, so the game goes on between the checks. After 100 waits of 0.1
    // seconds, about 10 seconds, it gives up without a message.
    for (int waits = 0; opened.wait_for(std::chrono::seconds(0)) != std::future_status::ready; ++waits) {
        if (waits == 100) co_return;  // what has lasted so long is a browser
        co_await engine::Seconds(0.1f);
    }
    if (!opened.get()) Tell(StringHelper::Replace(Localized("OPENS_ELSEWHERE"), "@1", address), 5);
}

}  // namespace

void GlobalPopups::ShowBlacklistPopup(std::string_view reason, int playerId) {
    std::string message = Localized("BLACKLIST_MESSAGE");
    if (!reason.empty()) message += "\n" + Localized("BLACKLIST_REASON_TITLE") + ": " + std::string(reason);
    if (playerId != 0) {
        message += "\nServer=[ff8000]" + Region() + "[-], UserID=[ff8000]" + std::to_string(playerId) + "[-]";
    }
    SceneManagerGame* manager = SceneManagerGame::Instance();
    manager->ShowAlertPopup({.title = Localized("BLACKLIST_TITLE"),
                             .message = message,
                             .confirmStr = Localized("EXIT"),
                             .cancelStr = Localized("CONTACT_US"),
                             .confirmCallback = engine::Bind(manager, &SceneManagerGame::ExitGame),
                             .cancelCallback =
                                 [](AlertPopup&) {
                                     OpenCustomerServiceUrl();
                                     // Keeps the notice open after the player has gone to support;
                                     // with the back button off as well, it can't simply be
                                     // dismissed.
                                     return false;
                                 },
                             .useBackButton = false});
}

void GlobalPopups::OpenAddress(const std::string& address, const std::string& shown) {
    SceneManagerGame::Instance()->Run(
        TellUnless(engine::platform::OpenAddress(address), shown.empty() ? address : shown));
}

void GlobalPopups::OpenCustomerServiceUrl(bool forceSendEmail, std::string_view message) {
    const engine::Settings& settings = engine::Settings::Current();
    // The community page serves Korean players on the Asia-Pacific server. Others get the mail,
    // and so does a caller that forces it; the message is used in the mail alone.
    if (!forceSendEmail &&
        GlobalConfiguration::GetServerLocation() == GlobalConfiguration::ServerLocation::ASIA_PACIFIC &&
        GlobalConfiguration::GetLocalization() == "Korean")
        return OpenAddress(settings.Text("community_url"));
    const std::string to = settings.Text("support_email");
    // Subject and body are escaped separately, since the "?", "&" and "=" between them must stay
    // as separators.
    OpenAddress(
        "mailto:" + to + "?subject=" + EscapeUri("Bug Report / Inquiry") + "&body=" + EscapeUri(MailBody(message)), to);
}
