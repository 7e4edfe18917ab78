#pragma once

#include <cstdint>

namespace engine {

// Time as the game sees it. Only Runtime::Frame moves it.
class Clock {
public:
    static Clock& Current();
    static constexpr float StepLength = 0.02f;  // game seconds of one fixed step
    static constexpr int MostSteps = 10;        // in one frame, however fast the game runs

    // Game seconds that this frame takes; within OnStep, those of the step.
    float Delta() const { return _stepping ? StepLength : _delta; }
    // How far the game is from the last fixed step to the next one, from 0 to 1: for showing what moves in steps.
    float StepPart() const { return static_cast<float>(_owed / StepLength); }
    float RealDelta() const { return _realDelta; }  // of the frame, whatever the time scale
    double Now() const { return _now; }             // game seconds since start-up
    double RealNow() const { return _realNow; }     // real seconds since start-up
    std::uint64_t Frame() const { return _frame; }

    float TimeScale() const { return _scale; }
    void SetTimeScale(float scale) { _scale = scale < 0 ? 0 : scale; }

    // The device's clock, in ticks of 100 ns since the first of January of year 1.
    std::int64_t LocalTicks() const;
    std::int64_t UtcTicks() const;
    std::int64_t UtcOffsetTicks() const { return OffsetAt(UtcTicks()); }
    void SetWallClock(std::int64_t utcTicks, std::int64_t offsetTicks);  // for tests; it stands still

    static constexpr std::int64_t TicksPerSecond = 10'000'000;
    static constexpr std::int64_t UnixEpochTicks = 621'355'968'000'000'000;

private:
    friend class Runtime;
    void Advance(float realSeconds);
    bool TakeStep();  // whether another fixed step is due in this frame
    std::int64_t OffsetAt(std::int64_t utcTicks) const;

    float _scale = 1, _delta = 0, _realDelta = 0;
    double _now = 0, _realNow = 0, _owed = 0;
    int _steps = 0;
    bool _stepping = false;
    std::uint64_t _frame = 0;
    std::int64_t _fixedUtc = -1, _fixedOffset = 0;
};

}  // namespace engine
