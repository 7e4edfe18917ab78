/*
 * Switches the language, asks for the server region and shows localized texts. The short language
 * commands and the menu behind "/localization" both end in Speak, so a choice takes effect the
 * same way however it was made. The region menu answers through OnSelectServerLocation.
 */
#include "core/GlobalConfiguration.h"
#include "core/Languages.h"
#include "engine/files/Localization.h"
#include "engine/files/Preferences.h"
#include "shell/MenuSelectPopup.h"
#include "shell/OpenPopup.h"
#include "tools/console/Command.h"

namespace console {

namespace {

using Region = GlobalConfiguration::ServerLocation;

// The text is looked up after the language is set, not before, as it is meant to confirm the new
// choice.
void Speak(const Language& language) {
    GlobalConfiguration::SetLocalization(language.name);
    Say(engine::Localized(language.key));
}

// The number is cast to Region as it comes, so what the menu hands back must match the values of
// the enum.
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

// The lambdas capture nothing, because Action keeps plain function pointers. "/l" reads words[1]
// without a check, which relies on its AtLeast(2).
constexpr Command LANGUAGE_TABLE[] = {
    {"/kr /korean", Any, Needs::Nothing, [] { Speak(FindLanguage("Korean")); }},
    {"/en /english", Any, Needs::Nothing, [] { Speak(FindLanguage("English")); }},
    {"/jp /japanese", Any, Needs::Nothing, [] { Speak(FindLanguage("Japanese")); }},
    {"/chs", Any, Needs::Nothing, [] { Speak(FindLanguage("ChineseSimplified")); }},
    {"/cht", Any, Needs::Nothing, [] { Speak(FindLanguage("ChineseTraditional")); }},
    {"/sp /spanish", Any, Needs::Nothing, [] { Speak(FindLanguage("Spanish")); }},
    {"/locale", Any, Needs::Nothing, [] { Say(GlobalConfiguration::GetLocalization()); }},
    {"/localization", Any, Needs::Game, [] { MenuSelectPopup::AskForLanguage(&Speak); }},
    {"/location", Any, Needs::Game, AskForRegion},
    {"/l /local /msg /message", AtLeast(2), Needs::Nothing,
     [](const Call& call) { Say(engine::Localized(call.words[1])); }},
    {"/totallocal", Any, Needs::Nothing,
     [] { Say("Localization Key = " + std::to_string(engine::Localization::Current().Count())); }},
};

}  // namespace

// A const at namespace scope is local to its file unless declared extern before, so this needs the
// declaration in Command.h.
const std::span<const Command> languageCommands = LANGUAGE_TABLE;

}  // namespace console
