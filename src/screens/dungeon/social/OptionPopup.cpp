/*
 * Shows the player's settings and carries out each change at once. Sync reads the stored values
 * into the toggles and sliders; the handlers go the other way, writing to Preferences and having
 * PlayerSettings read them again. Where other code must follow, a handler also calls the engine
 * directly or sends OPTION_CHANGED with the new value. Sync runs at the start and again after a
 * change that alters which parts are visible, such as the kind of control or the language.
 */
#include "screens/dungeon/social/OptionPopup.h"

#include <algorithm>

#include "account/EgoPlayer.h"
#include "core/EventManager.h"
#include "core/GlobalConfiguration.h"
#include "core/Languages.h"
#include "core/PlayerSettings.h"
#include "core/SoundManager.h"
#include "engine/Screen.h"
#include "engine/files/Localization.h"
#include "engine/files/Preferences.h"
#include "engine/files/Settings.h"
#include "engine/ui/Controls.h"
#include "shell/GlobalPopups.h"
#include "shell/MenuSelectPopup.h"
#include "shell/OpenPopup.h"
#include "shell/OptionType.h"
#include "shell/SceneManagerGame.h"

using engine::Localized;
using engine::Object;
using engine::Preferences;

namespace {

REGISTER_COMPONENT(OptionPopup);

constexpr int SMART = 0, CLASSIC = 1;                            // the kinds of control
constexpr float LONGEST_DRAG = 0.12f, SENSITIVITY_SPAN = 0.08f;  // how far a finger must go to start a walk

// Preferences must be written first, since UpdatePrefs brings PlayerSettings up to date with them.
// Callers that go on to Sync or Announce rely on both being done.
void Store(const char* key, int value) {
    Preferences::Current().SetInt(key, value);
    PlayerSettings::Instance().UpdatePrefs();
}

void Store(const char* key, float value) {
    Preferences::Current().SetFloat(key, value);
    PlayerSettings::Instance().UpdatePrefs();
}

void Announce(OptionType type, int value) {
    EventManager::Instance().DispatchEvent({OPTION_CHANGED, {{"type", type}, {"value", value}}});
}

// The tag must begin with a number: stoi throws on anything else.
int ValueOf(const Object& choice) { return std::stoi(choice.Tag()); }

void ShowChoice(const Object& row, int value) {
    // Only the matching choice is touched, and it is turned on. A value that no tag carries leaves
    // the row as it was.
    for (ui::Toggle* choice : row.GetAllInChildren<ui::Toggle>())
        if (ValueOf(choice->Host()) == value) choice->Set(true);
}

}  // namespace

void OptionPopup::Describe(engine::ClassInfo& as) {
    PopupBase::Describe(as);
    as.Method("OnClickControl", &OptionPopup::OnClickControl)
        .Method("OnClickGraphic", &OptionPopup::OnClickGraphic)
        .Method("OnClickRotation", &OptionPopup::OnClickRotation)
        .Method("OnClickFps", &OptionPopup::OnClickFps)
        .Method("SetShowGrid", &OptionPopup::SetShowGrid)
        .Method("SetChat", &OptionPopup::SetChat)
        .Method("SetHdr", &OptionPopup::SetHdr)
        .Method("SetControlSensitivity", &OptionPopup::SetControlSensitivity)
        .Method("SetControlScale", &OptionPopup::SetControlScale)
        .Method("SetBgmVolume", &OptionPopup::SetBgmVolume)
        .Method("SetSoundVolume", &OptionPopup::SetSoundVolume)
        .Method("OnClickLanguageButton", &OptionPopup::OnClickLanguageButton)
        .Method("OnClickEULAButton", &OptionPopup::OnClickEULAButton)
        .Method("OnClickDebugButton", &OptionPopup::OnClickDebugButton);
}

void OptionPopup::Open() { OpenPopupWith<OptionPopup>({}, "OptionPopup"); }

void OptionPopup::Sync() {
    const PlayerSettings& settings = PlayerSettings::Instance();
    const EgoPlayer& player = EgoPlayer::Instance();
    const Object& sheet = Part("Background");
    ShowChoice(sheet.Part("Control"), settings.ControlType());
    ShowChoice(sheet.Part("Graphic"), settings.GraphicQuality());
    // Rotation and frame rate are read straight from Preferences; 1 and 60 stand in until the
    // player has chosen.
    ShowChoice(sheet.Part("Rotation"), Preferences::Current().GetInt("RotationType", 1));
    ShowChoice(sheet.Part("Fps"), Preferences::Current().GetInt("FrameRate", 60));
    sheet.Part<ui::Toggle>("GridToggle/Button").Set(settings.ShowBlockGrid());
    sheet.Part<ui::Toggle>("ChatToggle/Button").Set(settings.ShowChatting());
    sheet.Part<ui::Toggle>("HDRToggle/Button").Set(settings.ShowHDR());

    // Each kind of control has a slider of its own, and only the one that belongs to the current
    // kind is visible.
    sheet.Part("ControlSensitivity").SetActive(settings.ControlType() == SMART);
    sheet.Part("ControlScale").SetActive(settings.ControlType() == CLASSIC);
    // The reverse of SetControlSensitivity: a threshold of 0.12 puts the slider at 0, 0.08 at 0.5
    // and 0.04 at 1.
    sheet.Part<ui::Slider>("ControlSensitivity/Slider")
        .Set((LONGEST_DRAG - settings.MoveThreshold()) / SENSITIVITY_SPAN);
    sheet.Part<ui::Slider>("ControlScale/Slider").Set(settings.ControlScale());
    sheet.Part<ui::Slider>("Bgm/Slider").Set(settings.BGMVolume());
    sheet.Part<ui::Slider>("Sound/Slider").Set(settings.SoundVolume());

    sheet.Part("EULAButton").SetActive(GlobalConfiguration::GetLocalization() == "Korean");
    sheet.Part("DebugButton").SetActive(GlobalConfiguration::IsTesting());  // it can wipe the account
    Text("Background/InfoLabelId", Localized("CUSTOMER_ID") + "=" + std::to_string(player.PlayerId()));
    Text("Background/InfoLabelName", player.Name());
}

void OptionPopup::OnClickControl(Object& choice) {
    Store("ControlType", ValueOf(choice));
    // Stored first, because Sync reads the kind of control back from the settings to swap the two
    // sliders.
    Sync();
    Announce(OptionType::CONTROL, ValueOf(choice));
}

void OptionPopup::OnClickGraphic(Object& choice) {
    Store("QualityLevel", ValueOf(choice));
    // Storing alone does not change the picture; the screen has to be told as well.
    engine::Screen::Current().SetQuality(ValueOf(choice));
    Announce(OptionType::GRAPHIC, ValueOf(choice));
}

void OptionPopup::OnClickRotation(Object& choice) {
    Store("RotationType", ValueOf(choice));
    Announce(OptionType::ROTATION, ValueOf(choice));
    Manager()->UpdateRotationSettings(ValueOf(choice), true);
}

void OptionPopup::OnClickFps(Object& choice) {
    // The screen takes the new rate directly, and no event is sent for it.
    engine::Screen::Current().SetFrameRate(ValueOf(choice));
    Store("FrameRate", ValueOf(choice));
}

void OptionPopup::SetShowGrid(bool on) {
    // A bool promotes to int, so this picks the int version of Store and keeps 0 or 1. The other
    // switches do the same.
    Store("ShowBlockGrid", on);
    Announce(OptionType::GRID, on);
}

void OptionPopup::SetChat(bool on) {
    Store("ShowChatting", on);
    Announce(OptionType::CHAT, on);
}

void OptionPopup::SetHdr(bool on) {
    Store("HDR", on);
    Announce(OptionType::HDR, on);
}

void OptionPopup::SetControlSensitivity(float sensitivity) {
    // Turned round, because a more sensitive control needs a shorter drag: the slider at 0 asks
    // for 0.12, at 0.5 for 0.08 and at 1 for 0.04. If this formula changes, the one in Sync must
    // change with it.
    Store("MOVE_THRESHOLD", LONGEST_DRAG - SENSITIVITY_SPAN * sensitivity);
}

void OptionPopup::SetControlScale(float scale) {
    Store("CONTROL_SCALE", scale);
    // The event carries whole numbers, so the scale travels as a percentage: 0.75 is sent as 75,
    // while the stored value stays a float.
    Announce(OptionType::CONTROL_SCALE, static_cast<int>(scale * 100));
}

void OptionPopup::SetBgmVolume(float volume) {
    Store("BGMVolume", volume);
    SoundManager& sounds = *SoundManager::Instance();
    sounds.SetBGMVolume(volume);
    // Raising the volume from 0 starts the music if it is not playing. The check of the state
    // keeps a drag of the slider from starting it over while it plays.
    if (volume > 0 && sounds.CurrentBGMState() != SoundManager::BGMStates::PLAYING) sounds.PlayBGM("");
}

void OptionPopup::SetSoundVolume(float volume) {
    Store("SoundVolume", volume);
    // The pointer holds a volume of its own, which Store does not reach.
    ui::Pointer::Current().soundVolume = volume;
}

void OptionPopup::OnClickLanguageButton() {
    MenuSelectPopup::AskForLanguage(engine::Bind(this, &OptionPopup::OnSelectLanguage));
}

void OptionPopup::OnSelectLanguage(const Language& language) {
    GlobalConfiguration::SetLocalization(language.name);
    Manager()->ShowMessage(Localized(language.key));
    // The customer line is localized and the EULA button depends on the language, so both are
    // drawn again after the switch.
    Sync();
}

void OptionPopup::OnClickEULAButton() {
    const bool asia = GlobalConfiguration::GetServerLocation() == GlobalConfiguration::ServerLocation::ASIA_PACIFIC;
    // Every server location but Asia Pacific gets the North American licence.
    GlobalPopups::OpenAddress(
        engine::Settings::Current().Text(asia ? "licence_url_asia_pacific" : "licence_url_north_america"));
}

void OptionPopup::OnClickDebugButton() {
    // The options close first, so the debug popup does not open on top of them.
    Close();
    OpenPopupWith<PopupBase>({}, "DebugPopup");
}
