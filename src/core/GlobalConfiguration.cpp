/*
 * Keeps the region and the language in one shared instance, stores each choice in the preferences,
 * and builds the server addresses. The region selects which settings name the entry server, while
 * the REST address comes from fields of the instance. A change of language is passed on to the
 * font and the texts before listeners hear of it.
 */
#include "core/GlobalConfiguration.h"

#include "core/EventManager.h"
#include "core/Languages.h"
#include "engine/Runtime.h"
#include "engine/files/Localization.h"
#include "engine/files/Preferences.h"
#include "engine/files/Settings.h"
#include "engine/ui/Font.h"

namespace {

struct EntryServer {
    std::string_view host, port;  // names of the settings
};
// Indexed by the value of ServerLocation, so the order must follow that enum.
constexpr EntryServer ENTRY_SERVERS[] = {{"entry_host_asia_pacific", "entry_port_asia_pacific"},
                                         {"entry_host_north_america", "entry_port_north_america"}};

std::string Url(const std::string& host, int port) { return "http://" + host + ":" + std::to_string(port) + "/api"; }

}  // namespace

GlobalConfiguration& GlobalConfiguration::Current() { return engine::Runtime::Current().Single<GlobalConfiguration>(); }

bool GlobalConfiguration::IsTesting() {
    const engine::Settings& settings = engine::Settings::Current();
    // Has comes first, so a build without the setting counts as no test build.
    return settings.Has("testing") && settings.Number("testing") != 0;
}

void GlobalConfiguration::SetServerLocation(ServerLocation location) {
    // It may come from a preference of an older or damaged installation.
    if (location != ServerLocation::NORTH_AMERICA) location = ServerLocation::ASIA_PACIFIC;
    // By now the value is 0 or 1, which GetEntryServerUrl needs for its table index; a stored 7
    // has become 0.
    Current().SERVER_LOCATION = location;
    engine::Preferences::Current().SetInt("location", static_cast<int>(location));
}

std::uint8_t GlobalConfiguration::GetLocalizationIndex() {
    // The distance from the start of the table is the index: the third language gives 2.
    // Reordering the table therefore changes the numbers that chat messages carry.
    return static_cast<std::uint8_t>(&FindLanguage(GetLocalization()) - LANGUAGES);
}

void GlobalConfiguration::SetLocalization(std::string_view name) {
    Current().LOCALIZATION = name;
    engine::Preferences::Current().SetString("localization", name);
    ui::Font::Current().SetIdeographs(std::string(FindLanguage(name).ideographs));
    engine::Localization::Current().SetLanguage(name);
    // Sent last, so that listeners which read texts again get them in the new language.
    EventManager::Instance().DispatchEvent({"LOCALIZATION_SETTING_CHANGED", {{"localization", std::string(name)}}});
}

std::string GlobalConfiguration::GetCountryCode() {
    // Outside ASIA_PACIFIC there is no country, whatever the language.
    if (GetServerLocation() != ServerLocation::ASIA_PACIFIC) return "";
    return std::string(FindLanguage(GetLocalization()).country);
}

std::string GlobalConfiguration::GetEntryServerUrl() {
    const EntryServer& server = ENTRY_SERVERS[static_cast<int>(GetServerLocation())];
    return Url(engine::Settings::Current().Text(server.host), engine::Settings::Current().Number(server.port));
}

std::string GlobalConfiguration::GetRestServerUrl() {
    // Until the fields are set, this has an empty host and port 0.
    return Url(Current().REST_SERVER_URL, Current().REST_SERVER_PORT);
}
