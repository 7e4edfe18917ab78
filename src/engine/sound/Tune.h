#pragma once

#include <string_view>
#include <vector>

#include "engine/base/Enum.h"

// What a .tune text says, ready for the synthesizer. docs/tunes.md tells how one is written.
namespace engine::tune {

ENUM(Wave, int, sine, triangle, square, saw, noise, pluck)

// A value that may move while a note sounds: "300>4000>500".
struct Glide {
    std::vector<float> points;
    float At(float part) const;  // 0 is the start of the note, 1 its end
};

// One oscillator with what shapes it. Times are in seconds, pitches in semitones, filters in Hertz.
struct Voice {
    Wave wave = Wave::sine;
    float volume = 1;
    float attack = 0.005f, decay = 0, sustain = 0, release = 0.06f;
    float vibrato = 0, vibratoRate = 5;
    float bend = 0, bendSeconds = 0.05f;  // begins so many semitones off and slides to its pitch
    float fm = 0, fmRatio = 1;
    float shift = 0;   // always so many semitones above its note
    float detune = 0;  // two waves, so far apart
    Glide pitch;       // of notes that name none
    Glide lowpass, highpass;
    float peak = 0.7f;

    // Whether it dies away by itself, however long its note is held.
    bool Rings() const { return wave == Wave::pluck || (decay > 0 && sustain == 0); }
};

struct Note {
    double start, seconds;
    float frequency;  // 0: the pitch of the voice
    float loudness;
};

// A sound of one or more voices, and the notes that it plays.
struct Part {
    int line = 0;  // of the text
    std::vector<Voice> voices;
    float volume = 1, pan = 0;
    float echo = 0, echoSeconds = 0;
    float strum = 0;              // seconds from note to note of a chord
    float from = 60;              // the lowest place for the notes of a chord; 60 is c4
    float at = 0, length = 0.1f;  // of a single note
    std::vector<Note> notes;
};

struct Tune {
    std::vector<Part> parts;
    double seconds = 0;  // from the start to the end of the last note; a loop begins again there
    bool loop = false;
    float volume = 1, room = 0;
};

// `instruments` says what further sounds the tune may name. Raises std::runtime_error with the line of a mistake.
Tune Read(std::string_view text, std::string_view instruments);

// How loud each part is beside the whole, in decibels: for authors who balance a piece.
std::vector<float> Balance(const Tune& tune);

}  // namespace engine::tune
