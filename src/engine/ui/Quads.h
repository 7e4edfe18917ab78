#pragma once

#include <cstdint>
#include <iterator>
#include <memory>
#include <vector>

#include "engine/base/Math.h"

namespace engine::gl {
class Program;
}

namespace ui {

// Four-cornered pieces of textures, collected over a frame and drawn in one go: one call for as many textures as the
// graphics card reads at once.
class Quads {
public:
    Quads();
    ~Quads();

    struct Corner {
        vec2 place;  // in screen pixels from the lower left
        vec2 part;   // of the texture, 0 to 1
    };
    struct Clip {
        std::int16_t left, bottom, right, top;  // in screen pixels
        bool operator==(const Clip&) const = default;
    };
    // `color` is multiplied by its alpha already, and so are the textures, unless `straight` says otherwise.
    void Add(unsigned texture, const Corner (&corners)[4], const Clip& clip, std::uint32_t color,
             bool straight = false);

    int Count() const { return static_cast<int>(_vertices.size() / 4); }
    int Draw(int width, int height);  // the number of calls
    void Clear();

private:
    static constexpr int Slots = 15, SlotCounts[] = {1, 2, 4, Slots};
    struct Vertex {
        Corner corner;
        std::uint32_t color;
        Clip clip;
        std::uint32_t slot;  // and 16 for a straight texture
    };
    struct Batch {
        int first;
        int slots = 0;
        unsigned textures[Slots];
    };
    const engine::gl::Program& ProgramFor(int slots);
    void Prepare();
    void Send();
    void MakeIndices(int quads);

    std::vector<Vertex> _vertices, _sent;
    std::vector<Batch> _batches;
    std::unique_ptr<engine::gl::Program> _programs[std::size(SlotCounts)];
    unsigned _array = 0, _buffer = 0, _indices = 0;
    int _indexed = 0;
};

}  // namespace ui
