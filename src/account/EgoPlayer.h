#pragma once

#include "account/Player.h"
#include "core/LocalPlayer.h"
#include "shell/LoginType.h"

// The player of this device, with the settings. Every screen, the stage and the actors read the account here.
// It is made when it is first asked for, before there are tables, and lasts for the whole run.
class EgoPlayer final : public Player, public LocalPlayer {
public:
    static EgoPlayer& Instance();
    EgoPlayer();

    void Update() override {}  // an account that isn't loaded has nothing to do

    // The normal speed of the game: what scene changes and hits that stop the time go back to.
    float BaseTimeScale() const { return _baseTimeScale; }
    void SetBaseTimeScale(float scale) { _baseTimeScale = scale; }

    // The settings, as last read. Whoever stores another one calls UpdatePrefs.
    void UpdatePrefs();
    float SoundVolume() const override { return _soundVolume; }
    float BGMVolume() const override { return _bgmVolume; }

private:
    float _baseTimeScale = 1;
    float _soundVolume = 1, _bgmVolume = 1;
};
