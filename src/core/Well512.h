#pragma once

#include <concepts>
#include <cstdint>

// The random numbers of the whole game: maps, drops, hits, choices. All draw from one state, seeded from the clock.
class Well512 {
public:
    static std::uint32_t Next();
    template <std::integral T>
    static std::uint32_t Next(T max) {  // below max, which is above 0
        return Next() % static_cast<std::uint32_t>(max);
    }
    static int Next(int min, int max);        // min <= n < max; min, without a draw, when there is no such n
    static float Next(float min, float max);  // min <= x <= max; min, without a draw, when max isn't above it
    static float Next01();                    // 0 <= x <= 1

    // Sizes and other whole numbers count as int. A whole number beside a real one doesn't say what is wanted.
    template <std::integral A, std::integral B>
    static int Next(A min, B max) {
        return Next(static_cast<int>(min), static_cast<int>(max));
    }
    template <class A, class B>
    static void Next(A min, B max) = delete;

    // One of a list that isn't empty, each as likely as the others.
    template <class List>
    static auto& Pick(List& list) {
        return list.at(Next(0, list.size()));
    }

    // Starts the same sequence again, for tests and battles that can be repeated.
    static void Seed(std::uint32_t s);

    // What the same number always gives. The game's own luck then goes on as if nothing had been drawn.
    template <class Draw>
    static auto Fixed(std::uint32_t s, const Draw& draw) {
        const State luck = Shared();
        Seed(s);
        auto drawn = draw();
        Shared() = luck;
        return drawn;
    }

private:
    struct State {
        explicit State(std::uint32_t s);
        std::uint32_t state[16], index = 0;
    };
    static State& Shared();
};
