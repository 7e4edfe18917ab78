/*
 * Keeps the stored choices in fields, so that their getters show the values of the last
 * UpdatePrefs, while the agreement to the chat policy is read from and written to the store at
 * each call.
 */
#include "core/PlayerSettings.h"

#include "engine/Runtime.h"
#include "engine/files/Preferences.h"

using engine::Preferences;

namespace {

constexpr const char* CHAT_POLICY = "CHAT_POLICY_AGREEMENT";

}  // namespace

PlayerSettings& PlayerSettings::Instance() { return engine::Runtime::Current().Single<PlayerSettings>(); }

// The second argument stands in for a choice that was never stored. HDR, the block grid and
// chatting are kept as whole numbers, where anything but 0 means on; of the switches, allminimap
// alone is read as a bool.
void PlayerSettings::UpdatePrefs() {
    const Preferences& stored = Preferences::Current();
    _controlType = stored.GetInt("ControlType", 0);
    _moveThreshold = stored.GetFloat("MOVE_THRESHOLD", 0.055f);
    _controlScale = stored.GetFloat("CONTROL_SCALE", 0.75f);
    _graphicQuality = stored.GetInt("QualityLevel", 1);
    _rotationType = stored.GetInt("RotationType", 1);
    _showHDR = stored.GetInt("HDR", 0) != 0;
    _showBlockGrid = stored.GetInt("ShowBlockGrid", 1) != 0;
    _showChatting = stored.GetInt("ShowChatting", 1) != 0;
    _clearMinimapAlways = stored.GetBool("allminimap", false);
    _soundVolume = stored.GetFloat("SoundVolume", 1);
    _bgmVolume = stored.GetFloat("BGMVolume", 1);
}

bool PlayerSettings::IsAgreeChatPolicy() const { return Preferences::Current().GetBool(CHAT_POLICY); }
void PlayerSettings::AgreeChatPolicy() { Preferences::Current().SetBool(CHAT_POLICY, true); }
