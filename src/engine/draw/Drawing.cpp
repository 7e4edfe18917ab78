#include "engine/draw/Drawing.h"

#include <algorithm>
#include <memory>
#include <stdexcept>

#include "engine/Runtime.h"
#include "engine/base/Parse.h"
#include "engine/base/Workers.h"
#include "engine/base/Xml.h"
#include "engine/draw/Display.h"

namespace engine {

namespace {

constexpr int largePicture = 300 * 300;  // pixels
constexpr int roughness = 6;             // a rough pixel is so many sharp ones wide

float SideOf(const XmlElement& svg, const char* attribute, float otherwise) {
    std::string_view text = svg.attribute(attribute).value();
    if (text.ends_with("px")) text.remove_suffix(2);
    ReadNumber(text, otherwise);
    return otherwise;
}

void MultiplyByAlpha(Pixels& pixels) {
    for (std::size_t i = 0; i < pixels.rgba.size(); i += 4)
        for (std::size_t c = i; c < i + 3; ++c)
            pixels.rgba[c] = static_cast<std::uint8_t>((pixels.rgba[c] * pixels.rgba[i + 3] + 127) / 255);
}

}  // namespace

Drawing::Head Drawing::ReadHead(std::string_view text) {
    const auto start = text.find("<svg");
    const auto end = start == text.npos ? text.npos : text.find('>', start);
    if (end == text.npos) throw std::runtime_error("no <svg> element at its beginning");
    const XmlDocument tag =
        ParseXml(std::string(text.substr(start, end - start)) + (text[end - 1] == '/' ? ">" : "/>"));
    const XmlElement svg = tag->document_element();
    const std::string_view border = svg.attribute("data-border").value(), box = svg.attribute("viewBox").value();
    const vec4 view = box.empty() ? vec4(0) : ParseValue<vec4>(box);
    const vec2 size(SideOf(svg, "width", view.z), SideOf(svg, "height", view.w));
    if (!(size.x > 0 && size.y > 0)) throw std::runtime_error("no size");
    return {size, border.empty() ? vec4(0) : ParseValue<vec4>(border)};
}

Drawing::Drawing(std::string svg, int width, int height, Colors colors)
    : _svg(std::make_shared<const std::string>(std::move(svg))), _large(width * height > largePicture) {
    const auto start = [&](int shrink, Workers::Turn turn) {
        const auto draw = [=, file = std::weak_ptr(_svg)] {
            const auto text = file.lock();
            if (!text) return Pixels();
            Pixels pixels = ReadPicture(*text, std::max(width / shrink, 1), std::max(height / shrink, 1));
            if (colors == Colors::MultipliedByAlpha) MultiplyByAlpha(pixels);
            return pixels;
        };
        return Runtime::Current().Single<Workers>().Start(draw, turn);
    };
    if (_large && Display::Current().keepsPace) _rough = start(roughness, Workers::Turn::First);
    _sharp = start(1, _large ? Workers::Turn::Last : Workers::Turn::First);
}

std::optional<Pixels> Drawing::Take() {
    if (Finished()) return {};
    const Display& display = Display::Current();
    const auto ready = [](const std::future<Pixels>& pixels, std::chrono::steady_clock::time_point until) {
        return pixels.valid() && pixels.wait_until(until) == std::future_status::ready;
    };
    if (!display.keepsPace) return _sharp.get();
    // For a large one's sharp pixels no frame is held up.
    if (ready(_sharp, _large ? std::chrono::steady_clock::now() : display.Deadline())) return _sharp.get();
    if (ready(_rough, display.Deadline())) return _rough.get();
    return {};
}

}  // namespace engine
