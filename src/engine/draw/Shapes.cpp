/*
 * Builds each shape once, around the origin and within a unit cube, and keeps them one after the
 * other in a single buffer of plain triangles. Build chooses the outlines, Builder cuts them into
 * corners, and the constructor notes where each shape starts and how many corners it has, so that
 * one can be drawn by itself. Attach ties the buffer to locations 0 to 2, as PieceVertexShader
 * reads them. The constructor needs a current GL context, and Attach the vertex array bound that
 * is to remember the layout.
 */
#include "engine/draw/Shapes.h"

#include <cmath>
#include <vector>

#include "engine/draw/Graphics.h"

namespace engine {

namespace {

constexpr int sides = 12;  // of everything round

// Puts shapes together from flat faces, whose corners may come in either order.
class Builder {
public:
    std::vector<Shapes::Corner> corners;

    // Brings the corners into the one order that counts as the front, then cuts the face into a
    // fan from its first corner: a square gives 2 triangles, a round outline of 12 gives 10. That
    // works for convex faces only. The normal may have any length, as only its direction is used.
    void Face(std::vector<vec3> places, vec3 normal) {
        if (glm::dot(glm::cross(places[1] - places[0], places[2] - places[0]), normal) > 0)
            std::reverse(places.begin(), places.end());
        // Outward depends on the place and not on the face, so faces that meet in a corner move it
        // the same way and the outline stays closed at the edges.
        for (std::size_t i = 2; i < places.size(); ++i)
            for (const vec3& place : {places[0], places[i - 1], places[i]})
                corners.push_back({place, place.y + 0.5f, outward(place), Stretched(place, normal)});
    }
    // The same for a face of a shape that bulges around its middle.
    void Face(std::vector<vec3> places) {
        vec3 normal = glm::cross(places[1] - places[0], places[2] - places[0]);
        vec3 middle(0);
        for (const vec3& place : places) middle += place;
        Face(std::move(places), glm::dot(normal, middle - center) < 0 ? -normal : normal);
    }
    // Walls between two outlines, and both of them closed. An upper outline of one point makes a tip.
    void Solid(const std::vector<vec3>& lower, const std::vector<vec3>& upper) {
        // Corner i is joined with corner i of the other outline, so both must run the same way
        // and, unless the upper is a tip, have the same count.
        for (std::size_t i = 0; i < lower.size(); ++i) {
            const std::size_t next = (i + 1) % lower.size();
            if (upper.size() == 1)
                Face({lower[i], lower[next], upper[0]});
            else
                Face({lower[i], lower[next], upper[next], upper[i]});
        }
        Face(lower);
        if (upper.size() > 1) Face(upper);
    }
    void Flat(const std::vector<vec3>& outline) {
        const std::size_t from = corners.size();
        Face(outline, {0, 1, 0});
        Face(outline, {0, -1, 0});
        // Replaces the height, which would be 0.5 everywhere, by 0 to -1 along z. The sign tells
        // the vertex shader to taper x alone.
        for (std::size_t i = from; i < corners.size(); ++i) corners[i].up = -(corners[i].place.z + 0.5f);
    }

    vec3 center{0};
    vec3 (*outward)(vec3) = [](vec3 place) { return Normalized(place); };

private:
    // Looks at the face along the largest axis of its normal and turns the sideways axis so that a
    // picture isn't mirrored on opposite walls. The upper left corner of the wall towards -z,
    // (-0.5, 0.5), gets (0, 0).
    static vec2 Stretched(vec3 place, vec3 normal) {
        const vec3 size = glm::abs(normal);
        vec2 at(place.x, place.z);
        if (size.x > size.y && size.x >= size.z)
            at = {normal.x > 0 ? place.z : -place.z, place.y};
        else if (size.z > size.y)
            at = {normal.z < 0 ? place.x : -place.x, place.y};
        return {at.x + 0.5f, 0.5f - at.y};
    }
};

std::vector<vec3> Square(float y) { return {{-0.5f, y, -0.5f}, {0.5f, y, -0.5f}, {0.5f, y, 0.5f}, {-0.5f, y, 0.5f}}; }

std::vector<vec3> Round(float y, float radius = 0.5f) {
    std::vector<vec3> outline;
    for (int i = 0; i < sides; ++i) {
        // The half step turns flat sides, not edges, towards the axes: with 12 sides the corners
        // lie at 15, 45, 75 degrees and so on.
        const float angle = glm::radians(360.f * (static_cast<float>(i) + 0.5f) / sides);
        outline.push_back({radius * std::sin(angle), y, radius * std::cos(angle)});
    }
    return outline;
}

void Ball(Builder& build) {
    // Twenty triangles, each split into four, blown up to a ball.
    constexpr float t = 1.618034f;
    constexpr vec3 v[] = {{-1, t, 0},  {1, t, 0},  {-1, -t, 0}, {1, -t, 0}, {0, -1, t},  {0, 1, t},
                          {0, -1, -t}, {0, 1, -t}, {t, 0, -1},  {t, 0, 1},  {-t, 0, -1}, {-t, 0, 1}};
    constexpr int faces[][3] = {{0, 11, 5},  {0, 5, 1},  {0, 1, 7},  {0, 7, 10}, {0, 10, 11}, {1, 5, 9}, {5, 11, 4},
                                {11, 10, 2}, {10, 7, 6}, {7, 1, 8},  {3, 9, 4},  {3, 4, 2},   {3, 2, 6}, {3, 6, 8},
                                {3, 8, 9},   {4, 9, 5},  {2, 4, 11}, {6, 2, 10}, {8, 6, 7},   {9, 8, 1}};
    const auto on = [](vec3 place) { return Normalized(place) * 0.5f; };
    for (const auto& face : faces) {
        const vec3 a = v[face[0]], b = v[face[1]], c = v[face[2]];
        // The sum of two corners needs no halving, as on() sets the length anyway.
        build.Face({on(a), on(a + b), on(a + c)});
        build.Face({on(b), on(b + c), on(a + b)});
        build.Face({on(c), on(a + c), on(b + c)});
        build.Face({on(a + b), on(b + c), on(a + c)});
    }
}

void Ring(Builder& build) {
    constexpr float inner = 0.4f, half = 0.05f;
    // The inner wall, at 0.4, has to grow into the hole and the outer one, at 0.5, away from it;
    // 0.45 tells them apart.
    build.outward = [](vec3 place) {
        const vec3 flat(place.x, 0, place.z);
        return Normalized(Normalized(flat) * (glm::length(flat) > 0.45f ? 1.f : -1.f) +
                          vec3(0, place.y > 0 ? 1 : -1, 0));
    };
    const auto outside = Round(half), inside = Round(half, inner);
    const vec3 down(0, -2 * half, 0);
    for (std::size_t i = 0; i < outside.size(); ++i) {
        const std::size_t next = (i + 1) % outside.size();
        const vec3 a = outside[i], b = outside[next], c = inside[next], d = inside[i];
        // Normals are given by hand here, because the ring's center lies in the hole and would
        // turn the inner wall the wrong way round.
        const vec3 away = (a + b) * vec3(1, 0, 1);
        build.Face({a, b, c, d}, {0, 1, 0});
        build.Face({a + down, b + down, c + down, d + down}, {0, -1, 0});
        build.Face({a, b, b + down, a + down}, away);
        build.Face({d, c, c + down, d + down}, -away);
    }
}

void Build(Shape shape, Builder& build) {
    const auto low = Square(-0.5f);
    switch (shape) {
        case Shape::Box:
            return build.Solid(low, Square(0.5f));
        case Shape::Pyramid:
            return build.Solid(low, {{0, 0.5f, 0}});
        case Shape::Cylinder:
            return build.Solid(Round(-0.5f), Round(0.5f));
        case Shape::Cone:
            return build.Solid(Round(-0.5f), {{0, 0.5f, 0}});
        case Shape::Ball:
            return Ball(build);
        case Shape::Plane:
            return build.Flat(Square(0));
        case Shape::Disc:
            return build.Flat(Round(0));
        case Shape::Ring:
            return Ring(build);
        case Shape::Wedge:
        case Shape::Prism: {
            const float ridge = shape == Shape::Wedge ? 0.5f : 0;
            // The wedge's slope runs through the origin, from where neither side of it is outside;
            // this point lies within the body.
            build.center = {0, -0.2f, ridge * 0.3f};
            if (shape == Shape::Wedge) {
                const vec3 left(-0.5f, 0.5f, 0.5f), right(0.5f, 0.5f, 0.5f);
                build.Face(low);
                build.Face({low[0], low[1], right, left});
                build.Face({low[3], low[2], right, left});
                build.Face({low[0], low[3], left});
                build.Face({low[1], low[2], right});
            } else {
                const vec3 front(0, 0.5f, -0.5f), back(0, 0.5f, 0.5f);
                build.Face(low);
                build.Face({low[0], low[3], back, front});
                build.Face({low[1], low[2], back, front});
                build.Face({low[0], low[1], front});
                build.Face({low[3], low[2], back});
            }
        }
    }
}

}  // namespace

Shapes::Shapes() {
    std::vector<Corner> corners;
    for (int i = 0; i < Count; ++i) {
        // A new builder for each shape, since some of them change center or outward.
        Builder build;
        Build(static_cast<Shape>(i), build);
        _parts[static_cast<std::size_t>(i)] = {static_cast<int>(corners.size()),
                                               static_cast<int>(build.corners.size())};
        corners.insert(corners.end(), build.corners.begin(), build.corners.end());
    }
    glGenBuffers(1, &_buffer);
    glBindBuffer(GL_ARRAY_BUFFER, _buffer);
    glBufferData(GL_ARRAY_BUFFER, static_cast<GLsizeiptr>(corners.size() * sizeof(Corner)), corners.data(),
                 GL_STATIC_DRAW);
}

Shapes::~Shapes() { glDeleteBuffers(1, &_buffer); }

void Shapes::Attach() const {
    glBindBuffer(GL_ARRAY_BUFFER, _buffer);
    const auto attribute = [](unsigned index, int size, std::size_t offset) {
        glEnableVertexAttribArray(index);
        glVertexAttribPointer(index, size, GL_FLOAT, GL_FALSE, sizeof(Corner), reinterpret_cast<const void*>(offset));
    };
    // Four floats: the place and the height that follows it in Corner, which the shader reads as
    // corner.w.
    attribute(0, 4, offsetof(Corner, place));
    attribute(1, 3, offsetof(Corner, outward));
    attribute(2, 2, offsetof(Corner, stretched));
}

}  // namespace engine
