/*
 * Holds the data for two kinds of band: a line whose points come from text, and a trail that
 * samples its object's placement frame by frame. OnFrame drops aged samples from the front and
 * adds new ones at the back, so the list stays sorted by birth. Drawing is left to whoever reads
 * Points and asks ColorAt for the colours.
 */
#include "engine/draw/Lines.h"

#include <algorithm>

#include "engine/Clock.h"

namespace engine {

REGISTER_COMPONENT(LineRenderer);
REGISTER_COMPONENT(TrailRenderer);

void LineRenderer::Describe(ClassInfo& as) {
    as.Field("points", &LineRenderer::SetPoints).Field("width", &LineRenderer::width);
    as.Field("closed", &LineRenderer::closed).Field("color", &LineRenderer::SetColor);
    as.Field("startColor", &LineRenderer::startColor).Field("endColor", &LineRenderer::endColor);
    as.Element("line");
}

void LineRenderer::SetPoints(std::string text) {
    points.clear();
    // The first part of "0 0 0; 1 0 0" has 5 characters, so 6 go with its ";". The last part has
    // no ";" after it, hence the min.
    for (std::string_view rest = text; !rest.empty();) {
        const std::string_view point = rest.substr(0, rest.find(';'));
        rest.remove_prefix(std::min(rest.size(), point.size() + 1));
        if (!Trimmed(point).empty()) points.push_back(ParsePlace(point));
    }
}

void TrailRenderer::Describe(ClassInfo& as) {
    as.Field("emit", &TrailRenderer::emit).Field("time", &TrailRenderer::time);
    as.Field("width", &TrailRenderer::width).Field("color", &TrailRenderer::SetColor);
    as.Element("trail");
}

void TrailRenderer::SetColor(Color color) { colors = {{0, color}, {1, color.WithAlpha(0)}}; }

void TrailRenderer::OnDisable() {
    Enlisted::OnDisable();
    _points.clear();
}

void TrailRenderer::OnFrame() {
    const double now = Clock::Current().Now();
    const auto young = [&](const Point& point) { return now - point.born < time; };
    _points.erase(_points.begin(), std::find_if(_points.begin(), _points.end(), young));
    // Stores the new state and keeps the old one, so that the first frame after a pause can be
    // told from the rest.
    const bool paused = std::exchange(_paused, !emit || time <= 0);
    if (_paused) return;
    if (paused) _points.clear();  // no band leads from one swing to the next
    const mat4& place = Host().ToWorld();
    const vec3 half = vec3(place[1]) * (width * 0.5f), middle = vec3(place[3]);
    const Point point{middle - half, middle + half, now};
    // While it rests, the trace begins anew at every moment.
    if (!_points.empty() && _points.back().lower == point.lower && _points.back().upper == point.upper) {
        _points.back().born = now;
    } else {
        _points.push_back(point);
    }
}

Color TrailRenderer::ColorAt(float at) const {
    if (colors.empty()) return {};
    // Needs the keys in rising order. With keys at 0 and 1, 0.25 mixes in a quarter of the second.
    // The two returns below keep next[-1] within the list.
    const auto next = std::find_if(colors.begin(), colors.end(), [&](const ColorKey& key) { return key.at >= at; });
    if (next == colors.end()) return colors.back().color;
    if (next == colors.begin()) return next->color;
    const ColorKey& before = next[-1];
    return Mix(before.color, next->color, (at - before.at) / (next->at - before.at));
}

}  // namespace engine
