/*
 * Draws random numbers from one shared state of sixteen words; the ranged and the float versions
 * build on the plain Next. A draw changes that state, so the order of calls decides who gets which
 * number.
 */
#include "core/Well512.h"

#include <chrono>
#include <random>

Well512::State::State(std::uint32_t s) {
    // Sixteen different words, whatever the seed: a state of zeros alone would give nothing but
    // zeros.
    for (std::uint32_t i = 0; i < 16; ++i) state[i] = s + 73 * i;
}

Well512::State& Well512::Shared() {
    static State shared(
        std::minstd_rand(static_cast<std::uint32_t>(std::chrono::system_clock::now().time_since_epoch().count()))());
    return shared;
}

void Well512::Seed(std::uint32_t s) { Shared() = State(s); }

std::uint32_t Well512::Next() {
    auto& [state, index] = Shared();
    std::uint32_t a = state[index], c = state[(index + 13) & 15];
    const std::uint32_t b = a ^ c ^ (a << 16) ^ (c << 15);
    c = state[(index + 9) & 15];
    c ^= c >> 11;
    a = state[index] = b ^ c;
    const std::uint32_t d = a ^ ((a << 5) & 0xDA442D24);
    // One step back around the ring: 0 is followed by 15.
    index = (index + 15) & 15;
    a = state[index];
    return state[index] = a ^ b ^ d ^ (a << 2) ^ (b << 18) ^ (c << 28);
}

int Well512::Next(int min, int max) {
    // In unsigned numbers, which wrap around when the two ends are too far apart.
    const std::uint32_t from = min, range = max - from;
    if (static_cast<int>(range) <= 0) return min;
    return static_cast<int>(from + Next(INT32_MAX) % range);
}

// The draw ends at 999,999, so dividing by that lets the result reach 1.
float Well512::Next01() { return static_cast<float>(Next(0, 1'000'000)) / 999'999.f; }

float Well512::Next(float min, float max) { return min < max ? min + Next01() * (max - min) : min; }
