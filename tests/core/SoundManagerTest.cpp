/*
 * Plays effects and music through the manager from a bundle of generated sounds. Effects use a
 * limited pool of sources and are refused with null when a limit, the volume or the distance
 * forbids them. Music has one source of its own and moves between the states idle, fading in,
 * playing and fading out as frames pass. Volumes come from the preferences.
 */
#include "core/SoundManager.h"

#include "core/PlayerSettings.h"
#include "core/ResourceManager.h"
#include "engine/files/Bundle.h"
#include "engine/files/Preferences.h"
#include "support/Files.h"
#include "support/FreshWorld.h"

namespace sound_manager_test {

using engine::AudioSource;
using enum SoundManager::BGMStates;

class GameSounds : public FreshWorld {
protected:
    GameSounds() {
        const std::string files = Tar({{"assets/assetbundle/root/sound/test/hit.wav", Wav(1)},
                                       {"assets/assetbundle/root/bgm/test/fen.wav", Wav(5)},
                                       {"assets/assetbundle/root/bgm/test/town.wav", Wav(5)}});
        ResourceManager::Instance().RegisterAssetBundle(engine::Bundle::Open("sounds", files));
        // The members below are built before this body runs, so the manager exists already but
        // gets its first frame only now, with the bundle in place.
        runtime.Frame(0.02f);
    }
    static void Choose(const char* setting, float volume) {
        engine::Preferences::Current().SetFloat(setting, volume);
        // The preference is written directly, so the player's settings have to read it again.
        PlayerSettings::Instance().UpdatePrefs();
    }
    const std::string hit = "Sound/Test/Hit", fen = "BGM/Test/Fen", town = "BGM/Test/Town";
    SoundManager& manager = Make("Sound").Add<SoundManager>();
    // Adding the manager also puts an AudioSource on its object, the one that plays the music. The
    // manager must therefore be declared first.
    AudioSource& music = *manager.Host().Get<AudioSource>();
};

TEST_F(GameSounds, AClipStartsTwiceInAFrameAtMost) {
    const AudioSource* first = manager.PlaySound(hit);
    const AudioSource* second = manager.PlaySound(hit);
    EXPECT_TRUE(first && second && first != second);
    // A third start in the same frame is refused. The next frame counts afresh.
    EXPECT_FALSE(manager.PlaySound(hit));
    runtime.Frame(0.02f);
    EXPECT_TRUE(manager.PlaySound(hit));
    Pass(1.1f);
    EXPECT_EQ(manager.PlaySound(hit), first) << "its source is free again";
}

TEST_F(GameSounds, NoMoreThanThePoolHolds) {
    int playing = 0;
    // Two starts in each of 20 frames make 40 tries. The frames last 0.4 seconds together, too
    // short for a sound to end and free its source, so 32 succeed and the last 8 are refused.
    for (int frame = 0; frame < 20; ++frame, runtime.Frame(0.02f))
        for (int i = 0; i < 2; ++i) playing += manager.PlaySound(hit, 1, true) != nullptr;
    EXPECT_EQ(playing, 32);
}

TEST_F(GameSounds, TheVolumeIsTheSettingTimesTheCallers) {
    Choose("SoundVolume", 0.5f);
    // 0.5 from the setting times 0.8 from the caller.
    EXPECT_FLOAT_EQ(manager.PlaySound(hit, 0.8f)->Volume(), 0.4f);
    Choose("SoundVolume", 0);
    // Silence takes no source from the pool: the result is null, as for a missing clip.
    EXPECT_FALSE(manager.PlaySound(hit));
    EXPECT_FALSE(manager.PlaySound("Sound/Test/None"));
}

TEST_F(GameSounds, WhatIsTooFarAwayIsNotPlayed) {
    manager.SetListenerObj(&Make("listener"));
    const vec3 place(0, 0, 12);
    EXPECT_TRUE(manager.PlaySound(hit, place)) << "no limit yet";
    manager.SetMaxDistance(10);
    EXPECT_FALSE(manager.PlaySound(hit, place));
    // The limit is inclusive, so a sound exactly 12 away is played, and its source is moved to the
    // place.
    manager.SetMaxDistance(12);
    EXPECT_EQ(manager.PlaySound(hit, place)->Host().Position(), place);
}

TEST_F(GameSounds, MusicFadesOutBeforeTheNext) {
    Choose("BGMVolume", 0.6f);
    manager.PlayBGM(fen);
    EXPECT_EQ(manager.CurrentBGMState(), FADE_IN);
    // With no music to fade out first, one frame is enough to get from FADE_IN to PLAYING.
    runtime.Frame(0.02f);
    EXPECT_EQ(manager.CurrentBGMState(), PLAYING);
    const auto first = music.Clip();
    EXPECT_TRUE(music.IsPlaying() && music.Loop());

    // Asking for the music that plays changes nothing, not even the looping.
    manager.PlayBGM(fen, false);
    EXPECT_EQ(manager.CurrentBGMState(), PLAYING) << "it plays already";
    EXPECT_TRUE(music.Loop());

    // The volume falls by 1 per second: from 0.6 it is at 0.1 after half a second and at 0 after
    // 0.6. At 0.7 the new clip plays at full setting.
    manager.PlayBGM(town);
    Pass(0.5f);
    EXPECT_EQ(music.Clip(), first);
    EXPECT_NEAR(music.Volume(), 0.1f, 0.01f);
    Pass(0.2f);
    EXPECT_NE(music.Clip(), first);
    EXPECT_EQ(manager.CurrentBGMState(), PLAYING);
    EXPECT_FLOAT_EQ(music.Volume(), 0.6f);

    manager.StopBGM();
    Pass(0.7f);
    EXPECT_EQ(manager.CurrentBGMState(), IDLE);
    EXPECT_FALSE(music.IsPlaying());
    // Town was the last music asked for, but after a stop it must not pass for playing already.
    manager.PlayBGM(town);
    EXPECT_TRUE(music.IsPlaying()) << "stopped music may be asked for again";
}

TEST_F(GameSounds, MutedMusicIsRemembered) {
    Choose("BGMVolume", 0);
    // At volume 0 nothing starts, but the clip and its wish not to loop are kept. The empty name
    // further down starts just that.
    manager.PlayBGM(fen, false);
    Pass(0.1f);
    EXPECT_FALSE(music.IsPlaying());
    Choose("BGMVolume", 1);
    manager.PlayBGM("");
    EXPECT_TRUE(music.IsPlaying());
    EXPECT_FALSE(music.Loop());
}

TEST_F(GameSounds, MissingMusicEndsInSilence) {
    manager.PlayBGM("BGM/Test/None");
    EXPECT_EQ(manager.CurrentBGMState(), FADE_OUT);
    Pass(1.1f);
    EXPECT_EQ(manager.CurrentBGMState(), IDLE);
    manager.PlayBGM(fen);
    // No frame lies between the two requests, so the missing name comes while fen has barely
    // begun. It must still end fen and lead to IDLE.
    manager.PlayBGM("BGM/Test/None");
    Pass(2.2f);
    EXPECT_EQ(manager.CurrentBGMState(), IDLE);
    EXPECT_FALSE(music.IsPlaying());
}

}  // namespace sound_manager_test
