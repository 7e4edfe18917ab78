#pragma once

#include <array>

#include "engine/draw/Model.h"

namespace engine {

// The corners of all shapes that models are built of, in one buffer on the graphics card.
class Shapes {
public:
    Shapes();
    ~Shapes();
    Shapes(const Shapes&) = delete;

    static constexpr int Count = static_cast<int>(Shape::Ring) + 1;
    struct Part {
        int first = 0, count = 0;
    };
    const Part& operator[](Shape shape) const { return _parts[static_cast<std::size_t>(shape)]; }

    // Tells the bound vertex array where the corners are: attributes 0 to 2.
    void Attach() const;

    struct Corner {
        vec3 place;
        float up;        // 0 at the lower end, 1 at the upper; 0 to -1 along a flat shape
        vec3 outward;    // away from the shape's middle, shared by all faces that meet here
        vec2 stretched;  // the place on a texture that covers the face
    };

private:
    std::array<Part, Count> _parts;
    unsigned _buffer = 0;
};

}  // namespace engine
