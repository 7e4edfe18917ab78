#include "account/EgoPlayer.h"

#include "engine/Runtime.h"
#include "engine/files/Preferences.h"

EgoPlayer& EgoPlayer::Instance() { return engine::Runtime::Current().Single<EgoPlayer>(); }

EgoPlayer::EgoPlayer() { UpdatePrefs(); }

void EgoPlayer::UpdatePrefs() {
    const engine::Preferences& stored = engine::Preferences::Current();
    _soundVolume = stored.GetFloat("SoundVolume", 1);
    _bgmVolume = stored.GetFloat("BGMVolume", 1);
}
