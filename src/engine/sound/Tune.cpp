/*
 * Turns a piece of music written as text into parts with timed notes. Split cuts each line into
 * words, Reader::ReadLine stores settings, sounds and bars, and Reader::Play then shares out the
 * time of the bars and makes notes of their words. The two stages are apart because tempo, beats,
 * chords and further tracks may stand on any line. Chords are played before tracks, since Pitches
 * looks up the chord at a note's start. Words are views, so both texts must stay alive until Play
 * returns. Mistakes travel as exceptions, to which Reader::At adds the line number.
 */
#include "engine/sound/Tune.h"

#include <cmath>
#include <optional>
#include <stdexcept>
#include <variant>

#include "engine/base/Parse.h"

namespace engine::tune {

namespace {

using Words = std::vector<std::string_view>;
using Word = Words::const_iterator;

// A slip of the pen must not fill the memory.
constexpr double longestTune = 600;
constexpr int mostTimes = 999, deepestGroup = 8;

[[noreturn]] void Fail(const std::string& what) { throw std::runtime_error(what); }
std::string Quoted(std::string_view word) { return std::string(1, '"').append(word).append(1, '"'); }

// Words stand between blanks; bar lines, double ones too, and brackets are words of their own. "#" begins a comment,
// unless it follows a letter.
Words Split(std::string_view line) {
    Words words;
    while (!(line = Trimmed(line)).empty() && line[0] != '#') {
        // A separator at the very start gives 0, which the max below turns into a word of one
        // character. Without a separator, npos takes the rest of the line. As "#" is no separator,
        // the one in "f#" stays within its word.
        const auto end = line.find_first_of(" \t|[]");
        words.push_back(line.substr(0, std::max<std::size_t>(end, 1)));
        line.remove_prefix(words.back().size());
        while (words.back() == "|" && line.starts_with('|')) line.remove_prefix(1);
    }
    return words;
}

bool Take(std::string_view& text, char c) {
    const bool there = text.starts_with(c);
    if (there) text.remove_prefix(1);
    return there;
}

// A note at the start of a text, "c", "f#" or "bb", in semitones above the c of its octave: "b#" is 12, "cb" -1.
std::optional<int> TakeNote(std::string_view& text) {
    constexpr int places[] = {9, 11, 0, 2, 4, 5, 7};  // a to g
    if (text.empty() || text[0] < 'a' || text[0] > 'g') return {};
    // The first letter is the note and a "b" after it a flat, so "bb" is 11 - 1 = 10. When no note
    // is found, the text is left untouched.
    int place = places[text[0] - 'a'];
    text.remove_prefix(1);
    if (Take(text, '#'))
        ++place;
    else if (Take(text, 'b'))
        --place;
    return place;
}

// Place 69 is a4 at 440 Hertz and 12 places double the frequency, so c4, 60, gives about 261.6.
float Frequency(float note) { return 440 * std::exp2((note - 69) / 12); }

// The lowest note at or above `from` with that place in the octave.
int LowestFrom(int from, int place) { return from + ((place - from) % 12 + 12) % 12; }

struct Chord {
    int root = 0, bass = 0;  // places in the octave
    std::vector<int> steps;  // semitones above the root
};

// "D", "Bm7", "F#sus4", "G/b"
Chord ReadChord(std::string_view word) {
    struct Kind {
        std::string_view name;
        std::vector<int> steps;
    };
    static const Kind kinds[] = {{"", {0, 4, 7}},         {"m", {0, 3, 7}},         {"7", {0, 4, 7, 10}},
                                 {"maj7", {0, 4, 7, 11}}, {"m7", {0, 3, 7, 10}},    {"6", {0, 4, 7, 9}},
                                 {"m6", {0, 3, 7, 9}},    {"9", {0, 4, 7, 10, 14}}, {"add9", {0, 4, 7, 14}},
                                 {"sus2", {0, 2, 7}},     {"sus4", {0, 5, 7}},      {"5", {0, 7}},
                                 {"dim", {0, 3, 6}},      {"aug", {0, 4, 8}}};
    std::string text(word);
    // TakeNote knows small letters alone, so the root is made small in a copy. The bass after the
    // slash has to be small already.
    if (text[0] >= 'A' && text[0] <= 'G') text[0] += 'a' - 'A';
    std::string_view rest = text;
    Chord chord;
    const std::optional<int> root = TakeNote(rest);
    std::optional<int> bass = root;
    // What stands between root and slash names the kind, and may be empty: "G/b" has root 7, the
    // plain major steps and bass 11. Without a slash the name is all of the rest, and the bass
    // stays the root.
    const std::string_view name = rest.substr(0, rest.find('/'));
    if (name.size() < rest.size()) {
        rest.remove_prefix(name.size() + 1);
        bass = TakeNote(rest);
    }
    for (const Kind& kind : kinds)
        if (kind.name == name) chord.steps = kind.steps;
    // Each kind has at least one step, so empty steps mean that no name matched.
    if (!root || !bass || chord.steps.empty()) Fail(Quoted(word) + " is no chord");
    chord.root = *root;
    chord.bass = *bass;
    return chord;
}

// A number, or a note with its octave, as a place on the keyboard or as its frequency.
float ReadPitch(std::string_view word, bool asFrequency) {
    float value = 0;
    // A plain number comes back as it is in both modes: Hertz for a glide, a place on the keyboard
    // for "from".
    if (ReadNumber(word, value)) return value;
    std::string_view rest = word;
    const std::optional<int> place = TakeNote(rest);
    int octave = 0;
    if (!place || !ReadNumber(rest, octave)) Fail(Quoted(word) + " is neither a number nor a note like c4");
    // Octave 0 begins at place 12, so c4 is 12 * 5 + 0 = 60.
    const float note = 12 * (static_cast<float>(octave) + 1) + static_cast<float>(*place);
    return asFrequency ? Frequency(note) : note;
}

Glide ReadGlide(std::string_view word) {
    Glide glide;
    // In "300>4000" the points start at 0 and 4, and the next start, 9, lies beyond the 8
    // characters and ends the loop. The <= lets an empty point after a last ">" reach ReadPitch
    // too, instead of being passed over.
    for (std::size_t at = 0; at <= word.size();) {
        const std::string_view point = word.substr(at, word.find('>', at) - at);
        glide.points.push_back(ReadPitch(point, true));
        // Written as a negation so that NaN fails as well. Points of at least 1 also keep the
        // division in Glide::At away from zero.
        if (!(glide.points.back() >= 1 && glide.points.back() <= 20000)) Fail(Quoted(word) + " leaves 1 to 20000");
        at += point.size() + 1;
    }
    return glide;
}

using Target = std::variant<std::monostate, float Voice::*, float Part::*, Glide Voice::*>;

struct Setting {
    std::string_view name;
    Target first, second = {};  // the second value may be left out
    // One range serves both values of a setting; for "echo" it is 0 to 0.9 each time. Glides don't
    // use it, as ReadGlide has limits of its own.
    float least = 0, most = 60;
};
constexpr Setting settings[] = {{"attack", &Voice::attack},
                                {"decay", &Voice::decay},
                                {"sustain", &Voice::sustain, {}, 0, 1},
                                {"release", &Voice::release},
                                {"pitch", &Voice::pitch},
                                {"bend", &Voice::bend, &Voice::bendSeconds, -60},
                                {"vibrato", &Voice::vibrato, &Voice::vibratoRate},
                                {"shift", &Voice::shift, {}, -60},
                                {"detune", &Voice::detune},
                                {"fm", &Voice::fm, &Voice::fmRatio},
                                {"lowpass", &Voice::lowpass, &Voice::peak},
                                {"highpass", &Voice::highpass, &Voice::peak},
                                {"volume", &Part::volume, {}, 0, 10},
                                {"pan", &Part::pan, {}, -1, 1},
                                {"echo", &Part::echo, &Part::echoSeconds, 0, 0.9f},
                                {"strum", &Part::strum},
                                {"at", &Part::at, {}, 0, longestTune},
                                {"length", &Part::length}};

float ReadWithin(std::string_view name, std::string_view word, float least, float most) {
    float value = 0;
    // The negated comparison refuses NaN too, which would pass a test for too small or too large.
    if (!ReadNumber(word, value) || !(value >= least && value <= most)) {
        Fail(std::string(name) + " takes a number from " + NumberText(least) + " to " + NumberText(most));
    }
    return value;
}

void Set(Part& part, const Setting& setting, const Target& target, std::string_view word) {
    // Glides go first, because ReadWithin expects a single number and not a text like "300>4000".
    // A setting of the voice goes to all voices the part has so far, so a track that names a
    // layered sound changes each layer.
    if (const auto* glide = std::get_if<Glide Voice::*>(&target)) {
        for (Voice& voice : part.voices) voice.*(*glide) = ReadGlide(word);
        return;
    }
    const float value = ReadWithin(setting.name, word, setting.least, setting.most);
    if (const auto* ofPart = std::get_if<float Part::*>(&target)) part.*(*ofPart) = value;
    if (const auto* ofVoice = std::get_if<float Voice::*>(&target)) {
        for (Voice& voice : part.voices) voice.*(*ofVoice) = value;
    }
}

// "attack .02 lowpass 300>4000 volume .5"
void ReadSettings(Part& part, Word word, Word end) {
    // The volume starts again from 1 while the words are read, and the old one is multiplied in at
    // the end. A sound of .5 on a track with "volume .8" gives .4, and without the word it stays
    // .5.
    const float ownVolume = std::exchange(part.volume, 1);
    while (word != end) {
        const std::string_view name = *word++;
        if (word == end) Fail(Quoted(name) + " needs a value");
        if (name == "from") {
            part.from = ReadPitch(*word++, false);
            if (!(part.from >= 0 && part.from <= 127)) Fail("from takes a note from c0 to g9");
            continue;
        }
        const auto* setting = std::find_if(std::begin(settings), std::end(settings),
                                           [&](const Setting& one) { return one.name == name; });
        if (setting == std::end(settings)) Fail("unknown setting " + Quoted(name));
        Set(part, *setting, setting->first, *word++);
        // A second value is recognized by its first character, a digit or a point, as the names of
        // settings begin with letters. A word with a minus sign is therefore taken as the next
        // name.
        const bool goesOn = word != end && word->find_first_of("0123456789.") == 0;
        if (goesOn && setting->second.index() > 0) Set(part, *setting, setting->second, *word++);
    }
    part.volume *= ownVolume;  // a track's volume counts on top of its sound's
}

// The words of one bar, and the line on which it stands.
struct Bar {
    int line;
    Words words;
};

// "| a b | c d | x2": the bars of a line, so many times.
void AddBars(std::vector<Bar>& bars, int line, Word from, Word end) {
    const std::size_t before = bars.size();
    Words words;
    for (Word word = from; word != end; ++word) {
        // The first bar line opens a bar and each later one closes the bar before it. Two bar
        // lines with a blank between them make an empty bar, which is a silent one; Split has
        // already joined those that touch.
        if (*word != "|")
            words.push_back(*word);
        else if (word != from)
            bars.push_back({line, std::exchange(words, {})});
    }
    // What is left after the last bar line can only be the count. "| a b | c d | x2" has stored
    // two bars by now and leaves "x2".
    if (words.empty()) return;
    int times = 0;
    if (words.size() > 1 || !Take(words[0], 'x') || !ReadNumber(words[0], times) || times < 1 || times > mostTimes) {
        Fail("bars end with | or, for example, | x2");
    }
    // Only the bars of this line are repeated, not those that earlier lines added. They are copied
    // first, because inserting into a vector from its own elements is not allowed. With x2 the
    // copy goes in once, as the bars already stand there one time.
    const std::vector<Bar> once(bars.begin() + before, bars.end());
    while (--times > 0) bars.insert(bars.end(), once.begin(), once.end());
}

class Reader {
public:
    void ReadLines(std::string_view text);
    Tune Play();

private:
    struct Track {
        // An index and not a pointer, since the list of parts grows with later lines and may move.
        std::size_t part;
        std::vector<Bar> bars;
    };
    struct ChordAt {
        double start;
        Chord chord;
    };
    using Play1 = void (Reader::*)(std::string_view word, double start, double seconds);

    template <class Work>
    static void At(int line, const Work& work);
    void ReadLine(int number, const Words& words);
    Part Named(std::string_view name) const;

    void PlayBars(const std::vector<Bar>& bars, int count, Play1 step);
    void PlaySteps(Word& word, Word end, double start, double seconds, int depth, Play1 step);
    void PlayChord(std::string_view word, double start, double seconds);
    void PlayNotes(std::string_view word, double start, double seconds);
    std::vector<float> Pitches(std::string_view word, double start);

    Tune _tune;
    std::map<std::string, Part, std::less<>> _sounds;
    Part* _layered = nullptr;  // what a "+" line adds to
    std::vector<Track> _tracks;
    std::vector<Bar> _chordBars, *_open = nullptr;  // _open: what a line of bars goes on with
    std::vector<ChordAt> _chords;
    float _tempo = 100, _beats = 4;

    // The track that is being played.
    Part* _part = nullptr;
    int _octave = 4;
    std::size_t _held = 0;  // how many notes a "-" makes longer
};

template <class Work>
void Reader::At(int line, const Work& work) {
    try {
        work();
    } catch (const std::exception& e) {
        Fail("line " + std::to_string(line) + ": " + e.what());
    }
}

void Reader::ReadLines(std::string_view text) {
    for (int number = 1; !text.empty(); ++number) {
        const std::string_view line = text.substr(0, text.find('\n'));
        // The last line may lack its line break, so no more is removed than there is. Empty lines
        // are counted too, which keeps the numbers right.
        text.remove_prefix(std::min(text.size(), line.size() + 1));
        if (const Words words = Split(line); !words.empty()) At(number, [&] { ReadLine(number, words); });
    }
}

// A wave alone, or a sound that was described before.
Part Reader::Named(std::string_view name) const {
    // The caller gets a copy, so the settings of one track leave the sound and other tracks alone.
    // The name of a wave goes before a described sound of the same name.
    Part part;
    part.voices.emplace_back();
    if (EnumFromName(name, part.voices[0].wave)) return part;
    const auto known = _sounds.find(name);
    if (known == _sounds.end()) Fail("no sound " + Quoted(name));
    return known->second;
}

void Reader::ReadLine(int number, const Words& words) {
    const std::string_view first = words[0], second = words.size() > 1 ? words[1] : "";
    const auto bars = std::find(words.begin(), words.end(), "|");
    if (first == "|") {
        if (!_open) Fail("bars need a track or chords before them");
        AddBars(*_open, number, bars, words.end());
        return;
    }
    if (first == "+") {
        if (!_layered) Fail("+ needs a sound before it");
        Part layer = Named(second);
        ReadSettings(layer, words.begin() + 2, words.end());
        // Just the voices pass over to the sound above, so the layer's own volume has to be
        // multiplied into each of them.
        for (Voice& voice : layer.voices) {
            voice.volume *= layer.volume;
            _layered->voices.push_back(voice);
        }
        return;
    }
    // Both pointers may lead into vectors that the lines below make longer, which can move the
    // elements. Clearing them first keeps them from dangling, and makes bars and "+" belong to the
    // line that opened them.
    _open = nullptr;
    _layered = nullptr;
    // Nobody would read what stands behind these, up to the first bar line.
    constexpr std::pair<std::string_view, int> plain[] = {{"tempo", 2}, {"beats", 2}, {"volume", 2},
                                                          {"room", 2},  {"loop", 1},  {"chords", 1}};
    // The number is how many words may stand before the first bar line, the name included. "tempo
    // 120 5" has three where two are allowed, and the "5" is reported.
    for (const auto& [name, count] : plain)
        if (first == name && bars - words.begin() > count) Fail(Quoted(words[count]) + " has no place here");
    if (first == "tempo") {
        _tempo = ReadWithin(first, second, 20, 600);
    } else if (first == "beats") {
        _beats = ReadWithin(first, second, 1, 32);
    } else if (first == "volume") {
        _tune.volume = ReadWithin(first, second, 0, 10);
    } else if (first == "room") {
        _tune.room = ReadWithin(first, second, 0, 1);
    } else if (first == "loop") {
        _tune.loop = true;
    } else if (first == "chords") {
        _open = &_chordBars;
        AddBars(_chordBars, number, bars, words.end());
    } else if (first == "sound") {
        if (words.size() < 3) Fail("a sound needs a name and a wave");
        Part sound = Named(words[2]);
        ReadSettings(sound, words.begin() + 3, words.end());
        _layered = &(_sounds[std::string(second)] = sound);
    } else if (first == "play") {
        Part& part = _tune.parts.emplace_back(Named(second));
        part.line = number;
        ReadSettings(part, words.begin() + 2, words.end());
        // A single note outside all bars; its frequency 0 stands for the pitch of the voice.
        part.notes.push_back({part.at, part.length, 0, 1});
        _layered = &part;
    } else if (first == "track") {
        Part& part = _tune.parts.emplace_back(Named(second));
        part.line = number;
        ReadSettings(part, words.begin() + 2, bars);
        _open = &_tracks.emplace_back(Track{_tune.parts.size() - 1, {}}).bars;
        AddBars(*_open, number, bars, words.end());
    } else {
        Fail("unknown word " + Quoted(first));
    }
}

Tune Reader::Play() {
    std::size_t count = _chordBars.size();
    for (const Track& track : _tracks) count = std::max(count, track.bars.size());
    // Four beats at tempo 100 last 4 * 60 / 100 = 2.4 seconds. The longest track, or the chords,
    // sets the length of the piece, and the limit is tested before any notes are made.
    const double bar = _beats * 60 / _tempo;
    _tune.seconds = static_cast<double>(count) * bar;
    if (_tune.seconds > longestTune) Fail("longer than ten minutes");

    PlayBars(_chordBars, count, &Reader::PlayChord);
    for (const Track& track : _tracks) {
        _part = &_tune.parts[track.part];
        // Octave and held notes pass from bar to bar within a track, but must not leak into the
        // next one.
        _octave = 4;
        _held = 0;
        PlayBars(track.bars, count, &Reader::PlayNotes);
    }
    for (Part& part : _tune.parts) {
        // An echo without a time of its own comes after three quarters of a beat, 0.45 seconds at
        // tempo 100. This waits until here because the tempo may stand below the part.
        if (part.echoSeconds == 0) part.echoSeconds = 0.75f * 60 / _tempo;
        // With bars the length is settled. Without them it is the latest end of the single notes.
        if (count > 0) continue;
        for (const Note& note : part.notes) _tune.seconds = std::max(_tune.seconds, note.start + note.seconds);
    }
    // The tune is moved out, so a Reader can play once.
    return std::move(_tune);
}

// What is shorter than the piece begins again. A bar without a word is silent, and leaves the chord as it was.
void Reader::PlayBars(const std::vector<Bar>& bars, int count, Play1 step) {
    const double length = _beats * 60 / _tempo;
    for (int i = 0; i < count && !bars.empty(); ++i) {
        const Bar& bar = bars[i % bars.size()];
        // A "-" at the start of a bar lengthens notes of the bar before. After an empty bar there
        // is nothing to hold, or the note would grow by time that isn't next to it.
        if (bar.words.empty()) _held = 0;
        At(bar.line, [&] {
            Word word = bar.words.begin();
            PlaySteps(word, bar.words.end(), i * length, length, 0, step);
        });
    }
}

// A bar, or a group in brackets, is shared equally among what stands in it.
void Reader::PlaySteps(Word& word, Word end, double start, double seconds, int depth, Play1 step) {
    if (depth > deepestGroup) Fail("too many brackets within brackets");
    // Counts the shares at this level. A group counts once, at its "[", and its words are skipped
    // while open is above 0. The "]" that ends this group itself brings open to -1 and stops the
    // count, so a group that ends with open at 0 or more was never closed.
    int count = 0, open = 0;
    for (Word w = word; w != end && open >= 0; ++w) {
        if (*w == "]")
            --open;
        else if (open == 0)
            ++count;
        if (*w == "[") ++open;
    }
    if (open >= 0 && depth > 0) Fail("[ without ]");
    // The max avoids a division by zero for an empty group, which is silent for its share.
    const double length = seconds / std::max(count, 1);
    for (; word != end && *word != "]"; start += length) {
        if (*word == "[")
            PlaySteps(++word, end, start, length, depth + 1, step);
        else
            (this->*step)(*word, start, length);
        ++word;
    }
    if (word != end && depth == 0) Fail("] without [");
}

void Reader::PlayChord(std::string_view word, double start, double) {
    // A chord lasts until the next one, so its length isn't needed. Bars are played in order,
    // which keeps the list sorted by start, as the search in Pitches requires.
    if (word != "-") _chords.push_back({start, ReadChord(word)});
}

void Reader::PlayNotes(std::string_view word, double start, double seconds) {
    if (word == "-") {
        // The notes of the last word are the last _held ones of the part, so a whole chord grows
        // together. After a rest _held is 0 and "-" prolongs the silence.
        for (std::size_t i = 0; i < _held; ++i) _part->notes[_part->notes.size() - 1 - i].seconds += seconds;
        return;
    }
    _held = 0;
    if (word == ".") return;

    // Written louder or softer, and a little by the place in the bar, as a person plays.
    const double beat = start * _tempo / 60, place = std::fmod(beat + 1e-6, _beats);
    float loudness = place < 1e-4 ? 1 : std::fmod(place, 1) < 1e-4 ? 0.92f : 0.84f;
    if (Take(word, '(') && word.ends_with(')')) {
        word.remove_suffix(1);
        loudness *= 0.5f;
    } else if (word.ends_with('!')) {
        word.remove_suffix(1);
        loudness *= 1.4f;
    }
    for (const float pitch : Pitches(word, start)) {
        // _held counts up as the notes are added and so delays each one by a further strum: with
        // .02, the third note starts 0.04 seconds late.
        _part->notes.push_back({start + _part->strum * static_cast<float>(_held), seconds, pitch, loudness});
        ++_held;
    }
}

// "x" is the sound's own pitch; "c4", "c4+e+g" are notes; "0" to "9" and "*" belong to the chord of the moment.
std::vector<float> Reader::Pitches(std::string_view word, double start) {
    if (word == "x") return {0};
    const bool digit = word.size() == 1 && word[0] >= '0' && word[0] <= '9';
    std::vector<float> pitches;
    if (word == "*" || digit) {
        // Finds the first chord that begins later; the one before it is in force. The tolerance is
        // needed because chords and notes divide the bar differently, and equal times may differ
        // by rounding.
        const auto next =
            std::find_if(_chords.begin(), _chords.end(), [&](const ChordAt& at) { return at.start > start + 1e-6; });
        if (next == _chords.begin()) Fail(Quoted(word) + " needs chords");
        const Chord& chord = std::prev(next)->chord;
        const int from = static_cast<int>(_part->from), count = static_cast<int>(chord.steps.size());
        if (word == "0") return {Frequency(LowestFrom(from, chord.bass))};
        if (digit) {
            // "1" is the root, higher digits climb the steps, and past the last one they go on an
            // octave up. For G from 60 the root is 67; "5" is index 4, so step 4 % 3 = 1 adds 4
            // and 4 / 3 = 1 adds 12, giving 83.
            const int index = word[0] - '1';
            return {Frequency(LowestFrom(from, chord.root) + chord.steps[index % count] + 12 * (index / count))};
        }
        // Each note is brought as low as `from` allows, so the chord may lie in another order than
        // its steps: G from 60 gives 67, 71 and 62. Sorting makes a strum run upwards.
        for (const int step : chord.steps) pitches.push_back(Frequency(LowestFrom(from, (chord.root + step) % 12)));
        std::sort(pitches.begin(), pitches.end());
        return pitches;
    }
    // -1 marks the first note, which needs no "+" before it; real places are 11 or more.
    int last = -1;
    for (std::string_view rest = word; last < 0 || Take(rest, '+');) {
        const std::optional<int> place = TakeNote(rest);
        if (!place) Fail(Quoted(word) + " is no note");
        const bool named = !rest.empty() && rest[0] >= '0' && rest[0] <= '9';
        if (named) {
            // A written octave stays for later words of the track, whereas a climb within a chord
            // doesn't change it. "c4+e+g" gives 60, then the lowest e from 61, 64, then the lowest
            // g from 65, 67.
            _octave = rest[0] - '0';
            rest.remove_prefix(1);
        }
        // In a chord, a note without an octave is the next one upwards.
        last = last < 0 || named ? 12 * (_octave + 1) + *place : LowestFrom(last + 1, *place);
        pitches.push_back(Frequency(static_cast<float>(last)));
        if (!rest.empty() && rest[0] != '+') Fail(Quoted(word) + " is no note");
    }
    return pitches;
}

}  // namespace

// Needs at least one point, so a caller has to test for an empty glide first. Between two points
// it moves by equal ratios, not equal steps, as pitch is heard: in 300>4000>500, 0.75 is place
// 1.5, halfway from 4000 to 500, which gives about 1414.
float Glide::At(float part) const {
    if (points.size() == 1) return points[0];
    const float place = std::clamp(part, 0.f, 1.f) * static_cast<float>(points.size() - 1);
    // At the very end place is the last index, and the min keeps i + 1 within the points; the
    // exponent is then 1 and gives the last point.
    const std::size_t i = std::min(static_cast<std::size_t>(place), points.size() - 2);
    return points[i] * std::pow(points[i + 1] / points[i], place - static_cast<float>(i));
}

Tune Read(std::string_view text, std::string_view instruments) {
    // One Reader takes both texts, so the tune finds the sounds of the instruments and may
    // describe them anew. The added word in the message tells which text a line number belongs to.
    Reader reader;
    try {
        reader.ReadLines(instruments);
    } catch (const std::exception& e) {
        Fail(std::string("instruments, ") + e.what());
    }
    reader.ReadLines(text);
    return reader.Play();
}

}  // namespace engine::tune
