#pragma once

#include <future>
#include <memory>
#include <optional>
#include <string>
#include <string_view>

#include "engine/base/Math.h"
#include "engine/draw/Texture.h"

namespace engine {

// An SVG file on its way to pixels, which may take half a second. That happens beside the frame: a small picture is
// there at once, a large one comes roughly first, and sharp a little later. One that is given up before its turn
// isn't drawn at all.
class Drawing {
public:
    // What the file's first tag says. Raises std::runtime_error.
    struct Head {
        vec2 size;
        vec4 border;  // left, bottom, right, top
    };
    static Head ReadHead(std::string_view svg);
    // Tells in the log, by line, what in the file won't be seen, or not in its colour.
    static void Check(std::string_view svg, const std::string& path);

    enum class Colors { Straight, MultipliedByAlpha };
    Drawing(std::string svg, int width, int height, Colors colors);  // as large as fits

    // Better pixels than the last time, if there are any yet; it waits as long as the frame can afford. Raises
    // std::runtime_error for a broken file, and is finished then.
    std::optional<Pixels> Take();
    bool Finished() const { return !_sharp.valid(); }

private:
    std::shared_ptr<const std::string> _svg;
    bool _large;
    std::future<Pixels> _rough, _sharp;
};

}  // namespace engine
