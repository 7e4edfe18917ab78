#include "core/GlobalConfiguration.h"
#include "engine/files/Localization.h"
#include "engine/files/Preferences.h"
#include "shell/MenuSelectPopup.h"
#include "shell/OpenPopup.h"
#include "tools/console/Command.h"

namespace console {

namespace {

using Region = GlobalConfiguration::ServerLocation;

// In the order of the menu.
enum Language { Korean, English, Japanese, ChineseSimplified, ChineseTraditional, Spanish };
constexpr struct {
    std::string_view name, key;
} languages[] = {{"Korean", "KOREAN"},
                 {"English", "ENGLISH"},
                 {"Japanese", "JAPANESE"},
                 {"ChineseSimplified", "CHINESE_SIMPLIFIED"},
                 {"ChineseTraditional", "CHINESE_TRADITIONAL"},
                 {"Spanish", "SPANISH"}};

void OnSelectLanguage(int selected) {
    if (selected < Korean || selected > Spanish) return;
    GlobalConfiguration::SetLocalization(languages[selected].name);
    Say(engine::Localized(languages[selected].key));
}

void AskForLanguage() {
    MenuSelectPopup::Options menu{
        .title = "SELECT_LANGUAGE", .selected = English, .confirmCallback = &OnSelectLanguage};
    for (const auto& [name, key] : languages) {
        if (name == GlobalConfiguration::GetLocalization()) menu.selected = static_cast<int>(menu.entities.size());
        menu.entities.emplace_back(key);
    }
    OpenPopup<MenuSelectPopup>("MenuSelectPopup", std::move(menu));
}

void OnSelectServerLocation(int selected) { GlobalConfiguration::SetServerLocation(static_cast<Region>(selected)); }

void AskForRegion() {
    OpenPopupWith<MenuSelectPopup>(
        {.fade = true, .smartClose = false}, "MenuSelectPopup",
        MenuSelectPopup::Options{.title = "SELECT_SERVER",
                                 .entities = {EnumName(Region::ASIA_PACIFIC), EnumName(Region::NORTH_AMERICA)},
                                 .selected = engine::Preferences::Current().GetInt("location"),
                                 .confirmCallback = &OnSelectServerLocation,
                                 .useBackButton = false,
                                 .confirmText = "SELECT_SERVER_CONFIRM_DESC"});
}

constexpr Command languageTable[] = {
    {"/kr /korean", Any, Needs::Nothing, [] { OnSelectLanguage(Korean); }},
    {"/en /english", Any, Needs::Nothing, [] { OnSelectLanguage(English); }},
    {"/jp /japanese", Any, Needs::Nothing, [] { OnSelectLanguage(Japanese); }},
    {"/chs", Any, Needs::Nothing, [] { OnSelectLanguage(ChineseSimplified); }},
    {"/cht", Any, Needs::Nothing, [] { OnSelectLanguage(ChineseTraditional); }},
    {"/sp /spanish", Any, Needs::Nothing, [] { OnSelectLanguage(Spanish); }},
    {"/locale", Any, Needs::Nothing, [] { Say(GlobalConfiguration::GetLocalization()); }},
    {"/localization", Any, Needs::Game, AskForLanguage},
    {"/location", Any, Needs::Game, AskForRegion},
    {"/l /local /msg /message", AtLeast(2), Needs::Nothing,
     [](const Call& call) { Say(engine::Localized(call.words[1])); }},
    {"/totallocal", Any, Needs::Nothing,
     [] { Say("Localization Key = " + std::to_string(engine::Localization::Current().Count())); }},
};

}  // namespace

const std::span<const Command> languageCommands = languageTable;

}  // namespace console
