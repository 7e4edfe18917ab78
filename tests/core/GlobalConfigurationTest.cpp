/*
 * Checks how language and region are chosen and what follows from them: an index, a country code,
 * an event and the address of the entry server. The choices go in through static functions and are
 * kept in the current preferences, while server names come from the current settings. Each test
 * starts from a fresh world.
 */
#include "core/GlobalConfiguration.h"

#include "core/EventManager.h"
#include "engine/files/Localization.h"
#include "engine/files/Preferences.h"
#include "engine/files/Settings.h"
#include "support/FreshWorld.h"

namespace global_configuration_test {

using enum GlobalConfiguration::ServerLocation;

class Configuration : public FreshWorld {};

TEST_F(Configuration, LanguageAndRegionTellIndexAndCountry) {
    struct Case {
        const char* language;
        int index;
        const char* country;  // in the region ASIA_PACIFIC
    };
    const Case cases[] = {{"Korean", 1, "kr"}, {"Japanese", 2, "jp"}, {"Spanish", 5, ""}, {"English", 0, ""}};
    // The language before anything has been chosen.
    EXPECT_EQ(GlobalConfiguration::GetLocalization(), "Korean");
    for (const Case& c : cases) {
        GlobalConfiguration::SetLocalization(c.language);
        EXPECT_EQ(GlobalConfiguration::GetLocalizationIndex(), c.index) << c.language;
        // The region is set anew in each round, since the round before ended in NORTH_AMERICA. The
        // country depends on both choices: Korean gives "kr" here and nothing there.
        GlobalConfiguration::SetServerLocation(ASIA_PACIFIC);
        EXPECT_EQ(GlobalConfiguration::GetCountryCode(), c.country) << c.language;
        GlobalConfiguration::SetServerLocation(NORTH_AMERICA);
        EXPECT_EQ(GlobalConfiguration::GetCountryCode(), "") << c.language;
    }
}

TEST_F(Configuration, AChangeOfLanguageIsTold) {
    std::string heard;
    // The listener joins the language in the event with the one the texts are in at that moment.
    // An event sent before the texts had changed would end in the old language.
    EventManager::Instance().AddEventListener("LOCALIZATION_SETTING_CHANGED", [&](CustomEvent& event) {
        heard = event.Get<std::string>("localization") + engine::Localization::Current().Language();
    });
    GlobalConfiguration::SetLocalization("Japanese");
    EXPECT_EQ(heard, "JapaneseJapanese") << "the texts are in the new language by then";
    EXPECT_EQ(engine::Preferences::Current().GetString("localization"), "Japanese");
}

TEST_F(Configuration, TheRegionChoosesTheEntryServer) {
    engine::Settings& settings = engine::Settings::Current();
    // Host and port are looked up under names that end in the region, and together they form the
    // address.
    settings.Set("entry_host_asia_pacific", "asia.test");
    settings.Set("entry_port_asia_pacific", "1");
    settings.Set("entry_host_north_america", "america.test");
    settings.Set("entry_port_north_america", "2");
    GlobalConfiguration::SetServerLocation(NORTH_AMERICA);
    EXPECT_EQ(GlobalConfiguration::GetEntryServerUrl(), "http://america.test:2/api");
    // The region is stored as a number.
    EXPECT_EQ(engine::Preferences::Current().GetInt("location"), 1);
    // The cast makes a value outside the enum, as a number read back from the preferences could
    // be. The address then falls back to ASIA_PACIFIC.
    GlobalConfiguration::SetServerLocation(static_cast<GlobalConfiguration::ServerLocation>(7));
    EXPECT_EQ(GlobalConfiguration::GetEntryServerUrl(), "http://asia.test:1/api") << "a stored region that is none";
}

}  // namespace global_configuration_test
