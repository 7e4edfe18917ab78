/*
 * Makes sound from written tunes and judges it by the samples. For correct texts the pitch is
 * measured at chosen moments and compared with the notes in Hertz; for wrong ones the message of
 * the exception counts. The last test loads the tunes in the content folder and checks their
 * loudness and the seam of the loop.
 */
#include <cmath>
#include <filesystem>

#include "engine/files/Resources.h"
#include "engine/sound/AudioClip.h"
#include "support/FreshWorld.h"

namespace tune_test {

using engine::AudioClip;
using engine::Synthesize;
using Samples = std::vector<std::int16_t>;

// The pitch of a sine in the tenth of a second around a moment, in Hertz; 0 for silence.
int PitchAt(const Samples& samples, float second) {
    // Counted in frames, not samples: the two ears alternate, so frame i has its first ear at 2 *
    // i. That is the one measured.
    const int middle = static_cast<int>(second * AudioClip::Rate);
    // Count starts at -1 because the first crossing only opens the measurement. After it, count is
    // the number of whole waves between first and last.
    int first = 0, last = 0, count = -1;
    // The window is 4410 frames wide, begins at 1 at the earliest because the frame before is read
    // as well, and stops at the end of the samples.
    for (int i = std::max(middle - 2205, 1); i < middle + 2205 && i * 2 < static_cast<int>(samples.size()); ++i) {
        const int before = samples[2 * i - 2], now = samples[2 * i];
        // What counts is a step from below zero to zero or above, and by at least 100, so that a
        // faint tail passes for silence.
        if (before >= 0 || now < 0 || now - before < 100) continue;
        if (++count == 0) first = i;
        last = i;
    }
    // At 44100 frames a second, 22 waves in 2205 frames make 440. Fewer than two crossings give 0,
    // which also avoids a division by zero.
    return count > 0 ? static_cast<int>(std::lround(AudioClip::Rate * static_cast<float>(count) / (last - first))) : 0;
}

// Four beats a second, and so one bar.
std::vector<int> Pitches(const std::string& text, std::vector<float> seconds) {
    // At 240 beats a minute a beat lasts 0.25 s and a bar of four one second. The short release
    // keeps a note from sounding far into the next step.
    const Samples samples = Synthesize("tempo 240\n" + text, "sound beep sine release .01");
    std::vector<int> pitches;
    for (const float second : seconds) pitches.push_back(PitchAt(samples, second));
    return pitches;
}

TEST(Tunes, ArePlayedAsWritten) {
    using Hertz = std::vector<int>;
    constexpr int a3 = 220, c4 = 262, e4 = 330, a4 = 440, b4 = 494, c5 = 523, bFlat4 = 466, fSharp4 = 370;
    // The signs of a bar share it evenly, and brackets share one step: in | [a4 b] a3 | the first
    // two get 0.25 s each and a3 gets 0.5 s. A dash holds the note, a dot is silence. Numbers are
    // notes of the chord: with C from c4, 1 is c4, 2 is e4 and 4 is c5, while 0 is the bass, the e
    // in Am/e.
    const struct {
        std::string text;
        std::vector<float> seconds;
        Hertz expected;
    } cases[] = {
        {"track beep | a4 - . a3 |", {0.13f, 0.37f, 0.63f, 0.87f}, {a4, a4, 0, a3}},
        {"track beep | a4 bb | f# - - |\n| - - c5 c4 | # the end",
         {0.25f, 0.75f, 1.5f, 2.25f, 2.63f, 2.87f},
         {a4, bFlat4, fSharp4, fSharp4, c5, c4}},
        {"track beep | [a4 b] a3 |", {0.13f, 0.37f, 0.75f}, {a4, b4, a3}},
        {"track beep\n| a4 | x2\n| a3 |", {0.5f, 1.5f, 2.5f}, {a4, a4, a3}},
        // A double bar line is one; what stands between two others is a bar of silence, which no note goes on through.
        {"track beep | a4 | | - || a3 |", {0.5f, 1.5f, 2.5f, 3.5f}, {a4, 0, 0, a3}},
        // They belong to the octave of their letter.
        {"track beep | b#4 cb5 |", {0.25f, 0.75f}, {c5, b4}},
        {"play beep pitch cb5 length .5", {0.25f}, {b4}},
        // The chord of the moment, and a bar that begins again until the chords are through.
        {"chords | C | Am |\ntrack beep from c4 | 1 2 4 0 |",
         {0.13f, 0.37f, 0.63f, 0.87f, 1.13f, 1.37f},
         {c4, e4, c5, c4, a4, c5}},
        {"chords | C | | Am |\ntrack beep from c4 | 1 |", {0.5f, 1.5f, 2.5f}, {c4, c4, a4}},
        {"chords | Am/e |\ntrack beep from a3 | 0 1 |", {0.25f, 0.75f}, {e4, a3}},
        {"play beep pitch a4 length .2 at .5\nplay beep pitch 220 length .2 at 1", {0.25f, 0.6f, 1.1f}, {0, a4, a3}},
        {"sound low beep shift -12\ntrack low | a4 |", {0.5f}, {a3}},
    };
    for (const auto& test : cases) EXPECT_EQ(Pitches(test.text, test.seconds), test.expected) << test.text;
}

TEST(Tunes, MistakesAreNamedWithTheirLine) {
    // The number in a message is the line of the text, counted from 1 with empty lines included.
    // Only the length has none, as it belongs to the whole: at tempo 20 a bar takes 12 s, so 999
    // of them are far beyond 600 s.
    const struct {
        std::string text, expected;
    } cases[] = {
        {"\n\nsond a sine", "line 3: unknown word \"sond\""},
        {"track flut | a |", "line 1: no sound \"flut\""},
        {"play sine lowpas 300", "line 1: unknown setting \"lowpas\""},
        {"play sine volume loud", "line 1: volume takes a number from 0 to 10"},
        {"track sine\n| a4 h |", "line 2: \"h\" is no note"},
        {"track sine\n| a4 [b c |", "line 2: [ without ]"},
        {"track sine\n| a4 | b", "line 2: bars end with | or, for example, | x2"},
        {"chords | Dmoll |", "line 1: \"Dmoll\" is no chord"},
        {"track sine | 1 |", "line 1: \"1\" needs chords"},
        {"chords D | A |\ntrack sine | 1 |", "line 1: \"D\" has no place here"},
        {"tempo 92 beats 3", "line 1: \"beats\" has no place here"},
        {"track sine | a4 | x999\ntempo 20\n| a |", "line 3: bars need a track or chords before them"},
        {"tempo 20\ntrack sine | a4 | x999", "longer than ten minutes"},
        {"track sine | " + std::string(50, '[') + "a" + std::string(50, ']') + " |",
         "line 1: too many brackets within brackets"},
    };
    for (const auto& test : cases) {
        try {
            Synthesize(test.text);
            // Reached only if the text was accepted.
            ADD_FAILURE() << test.text;
        } catch (const std::runtime_error& e) {
            EXPECT_EQ(e.what(), test.expected);
        }
    }
}

// Every tune of the game: it can be read, is heard, is not distorted, and a loop has no click at its seam.
TEST_F(FreshWorld, TheTunesOfTheGameAreSound) {
    const std::filesystem::path content = PROJECT_ROOT "/content";
    for (const auto& file : std::filesystem::recursive_directory_iterator(content)) {
        if (file.path().extension() != ".tune" || file.path().stem() == "Instruments") continue;
        const std::string path = std::filesystem::relative(file, content).replace_extension();
        const auto clip = engine::Resources::Current().Load<AudioClip>(path);
        ASSERT_TRUE(clip) << path;
        const Samples& all = clip->Made().get();
        // Also guards what follows: the highest sample and the last two need a clip that isn't
        // empty.
        ASSERT_GT(all.size(), 1000u) << path;
        const int highest = *std::max_element(all.begin(), all.end());
        EXPECT_GT(highest, 1500) << path;
        EXPECT_LT(highest, 31000) << path;
        // The last frame is followed by the first when the clip loops. A step of 1000 or more
        // between them, in either ear, would be heard as a click.
        for (std::size_t ear = 0; ear < 2; ++ear)
            EXPECT_LT(std::abs(all[ear] - all[all.size() - 2 + ear]), 1000) << path;
    }
}

}  // namespace tune_test
