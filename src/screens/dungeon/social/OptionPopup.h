#pragma once

#include "shell/PopupBase.h"

struct Language;

// The player's settings. Each change is stored and holds at once; whoever must follow it in the middle of play hears
// OPTION_CHANGED. The account button belongs to the LoginLink beside it.
class OptionPopup final : public PopupBase {
public:
    static void Describe(engine::ClassInfo& as);
    static void Open();

    void OnStart() override { Sync(); }
    void Sync() override;

private:
    // The tag of a choice is its value.
    void OnClickControl(engine::Object& choice);
    void OnClickGraphic(engine::Object& choice);
    void OnClickRotation(engine::Object& choice);
    void OnClickFps(engine::Object& choice);

    void SetShowGrid(bool on);
    void SetChat(bool on);
    void SetHdr(bool on);

    // Sliders go from 0 to 1.
    void SetControlSensitivity(float sensitivity);
    void SetControlScale(float scale);
    void SetBgmVolume(float volume);
    void SetSoundVolume(float volume);

    void OnClickLanguageButton();
    void OnSelectLanguage(const Language& language);
    void OnClickEULAButton();
    void OnClickDebugButton();
};
