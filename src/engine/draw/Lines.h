#pragma once

#include <vector>

#include "engine/base/Math.h"
#include "engine/scene/Object.h"
#include "engine/scene/Roster.h"

namespace engine {

// A flat band through points that are given relative to its object.
class LineRenderer final : public Enlisted<LineRenderer> {
public:
    static void Describe(ClassInfo& as);

    std::vector<vec3> points;
    Color startColor, endColor;
    float width = 0.05f;
    bool closed = false;

private:
    void SetPoints(std::string text);  // "0 0 0; 1 0 0"
    void SetColor(Color color) { startColor = endColor = color; }
};

// The trace that a moving object leaves: a weapon's swing. It fades within `time` seconds.
class TrailRenderer final : public Enlisted<TrailRenderer> {
public:
    static void Describe(ClassInfo& as);

    struct ColorKey {
        float at;  // 0 where the trace is newest, 1 where it ends
        Color color;
    };

    bool emit = true;
    float time = 0.3f;
    float width = 0.4f;  // along the object's y axis
    std::vector<ColorKey> colors{{0, {1, 1, 1, 0.6f}}, {1, {1, 1, 1, 0}}};

    void OnDisable() override;
    void OnFrame() override;

    struct Point {
        vec3 lower, upper;
        double born;
    };
    const std::vector<Point>& Points() const { return _points; }  // the oldest first
    Color ColorAt(float at) const;

private:
    void SetColor(Color color);  // from this colour to nothing
    std::vector<Point> _points;
    bool _paused = false;
};

}  // namespace engine
