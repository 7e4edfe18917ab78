/*
 * Checks how long sounds last and when they stop, how a loud mix is softened and how a recording
 * is read, without anybody listening. The Sounds fixture plays silent clips of a chosen length on
 * one source and moves time by hand. The test of the workers stands apart: it shows that tasks
 * still under way can be waited for while the runtime is being destroyed.
 */
#include "engine/sound/Audio.h"

#include <cmath>

#include "engine/base/Workers.h"
#include "engine/files/Resources.h"
#include "support/FreshWorld.h"

namespace audio_test {

using engine::AudioClip;
using engine::AudioSource;
using engine::Synthesize;

class Sounds : public FreshWorld {
protected:
    std::shared_ptr<AudioClip> Clip(float seconds) {
        // Samples lie in pairs, one for each ear, hence the factor 2: half a second takes Rate
        // samples.
        return std::make_shared<AudioClip>(AudioClip::Samples(static_cast<std::size_t>(seconds * AudioClip::Rate) * 2));
    }
    AudioSource& source = Make("source").Add<AudioSource>();
};

TEST_F(Sounds, EndAsLongAsTheyLastThoughNobodyHearsThem) {
    source.SetClip(Clip(0.5f));
    source.Play();
    // At a tenth of the speed the 0.52 seconds below are just 0.052 of game time, so the clip
    // can't end in time unless it follows real time.
    engine::Clock::Current().SetTimeScale(0.1f);  // sounds don't slow down with the game
    Pass(0.46f);
    EXPECT_TRUE(source.IsPlaying());
    Pass(0.06f);
    EXPECT_FALSE(source.IsPlaying());

    source.SetLoop(true);
    source.Play();
    Pass(5.1f);
    EXPECT_TRUE(source.IsPlaying());
    // After 5.1 seconds the clip is 0.1 into its eleventh round, so 0.4 remain: it still plays at
    // 5.46 and has ended at 5.52.
    source.SetLoop(false);  // the round is played to its end
    Pass(0.36f);
    EXPECT_TRUE(source.IsPlaying());
    Pass(0.06f);
    EXPECT_FALSE(source.IsPlaying());
}

TEST_F(Sounds, StopWithTheirSource) {
    source.SetClip(Clip(9));
    source.PlayOnce(Clip(0.1f), 1);
    source.Play();
    // The short sound is over by now, and its end must not stop the long one.
    Pass(0.2f);
    EXPECT_TRUE(source.IsPlaying());
    source.SetClip(nullptr);
    EXPECT_FALSE(source.IsPlaying());
    source.PlayOnce(Clip(9), 1);
    source.Host().SetActive(false);
    EXPECT_FALSE(source.IsPlaying());
    // A sound asked for while the object is inactive is dropped, not kept until it wakes.
    source.PlayOnce(Clip(9), 1);
    source.Host().SetActive(true);
    EXPECT_FALSE(source.IsPlaying());
}

TEST_F(Sounds, GoRoundNoLongerThanTheirSourceIsThere) {
    source.SetClip(Clip(1));
    source.SetLoop(true);
    source.Play();
    // The source got the clip as a temporary, so the test holds no share of its own and the weak
    // pointer shows when the last owner lets go.
    const std::weak_ptr<AudioClip> clip = source.Clip();
    source.Host().Destroy();
    Pass(0.1f);
    EXPECT_TRUE(clip.expired());
}

// Who plays what is still being made, for example.
struct Waiting {
    std::vector<std::future<int>> work;
    int made = 0, *told = nullptr;
    ~Waiting() {
        // get() waits for a task and rethrows what it threw, and an exception that leaves a
        // destructor ends the program.
        engine::log::Guarded("work", [&] {
            for (auto& one : work) made += one.get();
        });
        *told = made;
    }
};

TEST(TheWorkers, AreThereUntilNobodyWaitsForThem) {
    int told = 0;
    {
        engine::Runtime runtime;
        // Waiting is asked for before Workers, yet its destructor needs tasks that are still
        // running to be finished. The count of 20 is reached only if the workers outlast it.
        Waiting& waiting = runtime.Single<Waiting>();
        waiting.told = &told;
        for (int i = 0; i < 20; ++i)
            waiting.work.push_back(runtime.Single<engine::Workers>().Start([] {
                std::this_thread::sleep_for(std::chrono::milliseconds(2));
                return 1;
            }));
    }
    EXPECT_EQ(told, 20);
}

TEST(ManySoundsAtOnce, AreSofterInsteadOfCutOff) {
    constexpr int rate = AudioClip::Rate;
    std::vector<float> mix;
    for (int i = 0; i < rate / 10; ++i)
        for (int ear = 0; ear < 2; ++ear) mix.push_back(2.5f * std::sin(static_cast<float>(i) * 440 * 6.2832f / rate));
    const std::vector<float> loud = mix;
    // Calm changes the mix in place, which is why a copy was taken. The peak of 2.5 comes down to
    // 2.5 * 0.28 = 0.7; an even factor keeps the shape, while cutting at 1 would flatten the tops.
    engine::Limiter().Calm(mix);
    EXPECT_LE(std::abs(*std::ranges::max_element(mix, {}, [](float x) { return std::abs(x); })), 1);
    const std::size_t late = mix.size() / 2;
    for (std::size_t i = late; i < mix.size(); ++i) ASSERT_NEAR(mix[i], loud[i] * 0.28f, 0.01f) << "the same wave";
}

// One channel of 0, half and full volume, 22050 samples a second.
std::string Recording() {
    // The 6 stands for the bytes of the samples, three of two bytes each, and appears twice; both
    // places must change along with the samples.
    const std::uint32_t header[] = {0x46464952, 36 + 6, 0x45564157, 0x20746d66, 16, 0x00010001,
                                    22050,      44100,  0x00100002, 0x61746164, 6};
    const std::int16_t samples[] = {0, 16384, 32767};
    return std::string(reinterpret_cast<const char*>(header), sizeof header) +
           std::string(reinterpret_cast<const char*>(samples), sizeof samples);
}

TEST_F(Sounds, RecordingsAreRead) {
    const auto clip = AudioClip::Parse(Recording(), "a");
    // Three samples are doubled for the higher rate and again for the second ear: 3 * 2 * 2 = 12.
    EXPECT_EQ(clip->Made().get().size(), 12u) << "twice as many, for two ears";
    EXPECT_EQ(clip->Made().get()[0], clip->Made().get()[1]);
    EXPECT_THROW(AudioClip::Parse("no sound at all", "b"), std::runtime_error);
}

}  // namespace audio_test
