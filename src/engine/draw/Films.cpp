/*
 * Turns lines, weapon trails and particles into triangles at each Draw and hands them to the
 * graphics card in one buffer. Draw takes the camera's axes from the view matrix, then three
 * gathering steps append corners to one list, placed relative to the eye, while Begin notes where
 * the texture or the blending changes. Band and the particle loop add to the newest run, so Begin
 * has to come before them. The runs are drawn as they were gathered: lines, trails, then
 * particles, from the farthest system to the nearest.
 */
#include "engine/draw/Films.h"

#include <algorithm>
#include <cmath>

#include "engine/Clock.h"
#include "engine/draw/Lines.h"
#include "engine/draw/Particles.h"
#include "engine/draw/Shaders.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Panel.h"

namespace engine {

namespace {

Color Multiplied(const Color& color) { return {color.r * color.a, color.g * color.a, color.b * color.a, color.a}; }

// The shift binds tighter than the `&`: layer 3 is on when the mask has the bit 8.
bool IsOn(const Component& component, int layerMask) { return layerMask & 1 << component.Host().Layer(); }

}  // namespace

Films::Films() : _program(FilmVertexShader, FilmFragmentShader) {
    glGenVertexArrays(1, &_array);
    glGenBuffers(1, &_buffer);
    glBindVertexArray(_array);
    // The buffer has to be bound before the attributes are described: each description remembers
    // the buffer of that moment, and the vertex array keeps it for Draw.
    glBindBuffer(GL_ARRAY_BUFFER, _buffer);
    const auto attribute = [](unsigned index, int size, std::size_t offset) {
        glEnableVertexAttribArray(index);
        glVertexAttribPointer(index, size, GL_FLOAT, GL_FALSE, sizeof(Corner), reinterpret_cast<const void*>(offset));
    };
    attribute(0, 3, offsetof(Corner, place));
    attribute(1, 2, offsetof(Corner, texel));
    attribute(2, 4, offsetof(Corner, color));
}

Films::~Films() {
    glDeleteVertexArrays(1, &_array);
    glDeleteBuffers(1, &_buffer);
}

int Films::Draw(int layerMask, vec3 eye, const mat4& toView, const mat4& toClip) {
    _corners.clear();
    _runs.clear();
    _eye = eye;
    // The matrix is stored by columns, so this reads its rows: the camera's axes in the world, as
    // long as the view just turns and moves.
    _right = {toView[0][0], toView[1][0], toView[2][0]};
    _up = {toView[0][1], toView[1][1], toView[2][1]};
    _forward = {toView[0][2], toView[1][2], toView[2][2]};
    AddLines(layerMask);
    AddTrails(layerMask);
    AddParticles(layerMask);
    if (_corners.empty()) return 0;

    glBindVertexArray(_array);
    glBindBuffer(GL_ARRAY_BUFFER, _buffer);
    glBufferData(GL_ARRAY_BUFFER, static_cast<GLsizeiptr>(_corners.size() * sizeof(Corner)), _corners.data(),
                 GL_STREAM_DRAW);
    _program.Use();
    _program.Set("toClip", toClip);
    for (const Run& run : _runs) {
        glBindTexture(GL_TEXTURE_2D, run.texture);
        // What is added shines a little, so that the soft glow takes part in it.
        _program.Set("shine", run.additive ? 0.3f : 1.f);
        // Added light leaves what is behind it in full. Otherwise a film of alpha 0.25 leaves 0.75
        // of the colour behind it, and 0.75 of the picture's stored alpha. Draw sets how to blend,
        // but doesn't switch blending on.
        if (run.additive)
            glBlendFunc(GL_ONE, GL_ONE);
        else
            glBlendFuncSeparate(GL_ONE, GL_ONE_MINUS_SRC_ALPHA, GL_ZERO, GL_ONE_MINUS_SRC_ALPHA);
        glDrawArrays(GL_TRIANGLES, run.first, run.count);
    }
    return static_cast<int>(_runs.size());
}

// Joins corners to the last run alone, not to an earlier one of the same kind: that would change
// the order of drawing.
void Films::Begin(unsigned texture, bool additive) {
    if (_runs.empty() || _runs.back().texture != texture || _runs.back().additive != additive)
        _runs.push_back({texture, additive, static_cast<int>(_corners.size()), 0});
}

void Films::Band(const vec3 (&places)[4], const Color& from, const Color& to) {
    const Color colors[] = {Multiplied(from), Multiplied(to)};
    // Two triangles that share the edge from 1 to 2. `corner / 2` is 0 for the places 0 and 1, and
    // 1 for 2 and 3, so the first pair gets `from` and the second `to`.
    for (const int corner : {0, 1, 2, 2, 1, 3})
        _corners.push_back({places[corner] - _eye, vec2(0.5f), colors[corner / 2]});
    _runs.back().count += 6;
}

void Films::AddLines(int layerMask) {
    for (const LineRenderer* line : LineRenderer::All()) {
        const std::size_t points = line->points.size();
        if (!IsOn(*line, layerMask) || points < 2) continue;
        Begin(_white.Id(), false);
        const mat4& place = line->Host().ToWorld();
        // Four points make three bands, or four when closed: the last then leads from point 3 back
        // to point 0 by the `%` below.
        const std::size_t bands = line->closed ? points : points - 1;
        for (std::size_t i = 0; i < bands; ++i) {
            const vec3 a = vec3(place * vec4(line->points[i], 1));
            const vec3 b = vec3(place * vec4(line->points[(i + 1) % points], 1));
            const vec3 along = Normalized(b - a);
            // At right angles to both the line and the view, so the band turns its flat side to
            // the camera. The width is in units of the world; the host's scale moves the points
            // but doesn't widen the band.
            const vec3 half = Normalized(glm::cross(along, _forward)) * (line->width * 0.5f);
            const vec3 more = along * (line->width * 0.5f);  // the bands meet in full corners
            const auto shade = [&](std::size_t at) {
                return Mix(line->startColor, line->endColor, static_cast<float>(at) / static_cast<float>(bands));
            };
            Band({a - half - more, a + half - more, b - half + more, b + half + more}, shade(i), shade(i + 1));
        }
    }
}

void Films::AddTrails(int layerMask) {
    const double now = Clock::Current().Now();
    for (const TrailRenderer* trail : TrailRenderer::All()) {
        const auto& points = trail->Points();
        if (!IsOn(*trail, layerMask) || points.size() < 2) continue;
        Begin(_white.Id(), false);
        const auto shade = [&](const TrailRenderer::Point& point) {
            // The age as a part of the trail's time: a point 0.1 old in a trail of 0.4 asks for
            // the colour at 0.25.
            return trail->ColorAt(static_cast<float>(now - point.born) / trail->time);
        };
        for (std::size_t i = 1; i < points.size(); ++i) {
            const auto &a = points[i - 1], &b = points[i];
            Band({a.lower, a.upper, b.lower, b.upper}, shade(a), shade(b));
        }
    }
}

void Films::AddParticles(int layerMask) {
    _clouds.clear();
    for (const Particles* particles : Particles::All()) {
        if (!IsOn(*particles, layerMask) || particles->Count() == 0) continue;
        if (particles->Host().GetInParents<ui::Panel>()) continue;  // the panel draws them
        _clouds.push_back({particles, glm::distance(particles->Host().Position(), _eye)});
    }
    // Whole systems are sorted, not single particles: those of one system keep their own order.
    std::sort(_clouds.begin(), _clouds.end(), [](const Cloud& a, const Cloud& b) { return a.depth > b.depth; });
    for (const Cloud& cloud : _clouds) {
        const ui::Canvas::Image image = ui::Canvas::Current().Locate("Sprites", cloud.particles->sprite);
        if (!image.texture) continue;  // it isn't drawn yet
        Begin(image.texture, cloud.particles->additive);
        for (int i = 0; i < cloud.particles->Count(); ++i) {
            const Particles::Spark spark = cloud.particles->At(i);
            const float half = spark.size * 0.5f, turn = glm::radians(spark.turn);
            // The camera's axes, turned within the picture: at 90 degrees x points up and y to the
            // left.
            const vec3 x = (_right * std::cos(turn) + _up * std::sin(turn)) * half;
            const vec3 y = (_up * std::cos(turn) - _right * std::sin(turn)) * half;
            const Color color = Multiplied(spark.color);
            const vec3 middle = spark.position - _eye;
            // `from` is the upper left of the image and `to` the lower right, so the lower corners
            // take `to.y`.
            const Corner corners[] = {{middle - x - y, {image.from.x, image.to.y}, color},
                                      {middle + x - y, image.to, color},
                                      {middle - x + y, image.from, color},
                                      {middle + x + y, {image.to.x, image.from.y}, color}};
            for (const int corner : {0, 1, 2, 2, 1, 3}) _corners.push_back(corners[corner]);
            _runs.back().count += 6;
        }
    }
}

}  // namespace engine
