#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "engine/base/Enum.h"

// Where the game connects to and which language it speaks. The region and the language are chosen by the player and
// kept on the device; the addresses of the game servers come with the entry server's version answer.
class GlobalConfiguration {
public:
    MEMBER_ENUM(ServerLocation, int, ASIA_PACIFIC = 0, NORTH_AMERICA = 1)

    static GlobalConfiguration& Current();

    // A test build has the developer console and its shortcuts: the setting "testing" is 1.
    static bool IsTesting();

    static ServerLocation GetServerLocation() { return Current().SERVER_LOCATION; }
    static void SetServerLocation(ServerLocation location);  // an unknown one counts as ASIA_PACIFIC

    // The name of a language: src/core/Languages.h.
    static const std::string& GetLocalization() { return Current().LOCALIZATION; }
    static std::uint8_t GetLocalizationIndex();  // as chat messages carry it; 0 for English
    static void SetLocalization(std::string_view name);
    static std::string GetCountryCode();  // "kr", "jp" or none: which prices and pages are shown

    static std::string GetEntryServerUrl();
    static std::string GetRestServerUrl();

    std::string REST_SERVER_URL, GAME_SERVER_URL;
    int REST_SERVER_PORT = 0, GAME_SERVER_PORT = 0;
    std::string SERVER_TROUBLE;  // the key of a text, where the game knows why its own server fails

    // Switches of the developer console.
    bool LUCKY_GUY = false, BOSSRUN_REFRESH = false, ONEPUNCH_MAN = false;
    bool IsMortal = true, NoCoolTime = false, ForceCritical = false;
    bool MovieMode = false;   // without the marks of the touch control
    float BaseTimeScale = 1;  // the normal speed: what scene changes and hits that stop the time go back to

private:
    ServerLocation SERVER_LOCATION = ServerLocation::ASIA_PACIFIC;
    std::string LOCALIZATION = "Korean";
};
