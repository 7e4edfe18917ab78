/*
 * Turns the text of an SVG into pixels on the workers, and can read its size or check its elements
 * without drawing it. The constructor queues one job or two, and Take collects what they return
 * through futures. The sharp future doubles as the state of the drawing: once its result has been
 * taken, there is nothing more to come. ReadHead parses the opening tag alone, while Check walks
 * the whole tree and logs what it finds.
 */
#include "engine/draw/Drawing.h"

#include <algorithm>
#include <memory>
#include <stdexcept>

#include "engine/Runtime.h"
#include "engine/base/Log.h"
#include "engine/base/Parse.h"
#include "engine/base/Workers.h"
#include "engine/base/Xml.h"
#include "engine/draw/Display.h"

namespace engine {

namespace {

constexpr int largePicture = 300 * 300;  // pixels
constexpr int roughness = 6;             // a rough pixel is so many sharp ones wide

// The number is read over the fallback, so "64px" gives 64, and the fallback comes back when
// nothing was written to it.
float SideOf(const XmlElement& svg, const char* attribute, float otherwise) {
    std::string_view text = svg.attribute(attribute).value();
    if (text.ends_with("px")) text.remove_suffix(2);
    ReadNumber(text, otherwise);
    return otherwise;
}

// What the library draws, and what needn't be drawn.
constexpr std::string_view knownElements[] = {
    "svg",    "g",       "a",     "switch",   "defs",    "path",           "rect",
    "circle", "ellipse", "line",  "polyline", "polygon", "linearGradient", "radialGradient",
    "stop",   "style",   "title", "desc",     "metadata"};
constexpr std::string_view knownColors[] = {"none", "black", "white",  "gray", "grey",   "red",
                                            "blue", "green", "yellow", "cyan", "magenta"};

// Any other is drawn as some colour or other, mostly a grey.
bool IsColor(std::string_view text) {
    // With its # a colour has four characters or seven, so #12345 is refused. Of rgb() only the
    // two commas are checked, and names have to match in lower case.
    text = Trimmed(text);
    if (text.starts_with("rgb(")) return std::ranges::count(text, ',') == 2;
    if (!text.starts_with('#')) return text.starts_with("url(") || std::ranges::count(knownColors, text) > 0;
    const bool hasDigits = text.find_first_not_of("0123456789abcdefABCDEF", 1) == text.npos;
    return hasDigits && (text.size() == 4 || text.size() == 7);
}

void CheckElements(const XmlElement& parent, const auto& complain) {
    for (const XmlElement& element : parent.children()) {
        const std::string name = element.name();
        if (element.type() != pugi::node_element || name.find(':') != name.npos) continue;  // a note of some editor's
        if (std::ranges::count(knownElements, name) == 0) {
            // What lies inside an unknown element isn't looked at, so one complaint stands for the
            // whole branch.
            complain(element, "a picture has no <" + name + ">: write plain shapes");
            continue;
        }
        const auto check = [&](std::string_view property, std::string_view value) {
            if ((property == "fill" || property == "stroke" || property == "stop-color") && !IsColor(value))
                complain(element, std::string(property) + " can't be \"" + std::string(value) + "\": write #rrggbb");
        };
        for (const auto& attribute : element.attributes()) check(attribute.name(), attribute.value());
        for (std::string_view rest = element.attribute("style").value(); !rest.empty();) {
            const std::string_view entry = rest.substr(0, rest.find(';'));
            // The semicolon goes with its entry: of "fill:red;stroke:blue" first 9 characters are
            // removed, then 11. The last entry has no semicolon, and without the minimum the view
            // would be cut beyond its end.
            rest.remove_prefix(std::min(rest.size(), entry.size() + 1));
            if (const auto colon = entry.find(':'); colon != entry.npos)
                check(Trimmed(entry.substr(0, colon)), Trimmed(entry.substr(colon + 1)));
        }
        CheckElements(element, complain);
    }
}

// Adding 127 before the division rounds to the nearest value: a shade of 100 at alpha 127 becomes
// 50, where plain division would give 49.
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
    // The tag is closed on the spot to make a document of its own, so the shapes after it needn't
    // be parsed. One that ends in a slash already has only its bracket put back.
    const XmlDocument tag =
        ParseXml(std::string(text.substr(start, end - start)) + (text[end - 1] == '/' ? ">" : "/>"));
    const XmlElement svg = tag->document_element();
    const std::string_view border = svg.attribute("data-border").value(), box = svg.attribute("viewBox").value();
    const vec4 view = box.empty() ? vec4(0) : ParseValue<vec4>(box);
    const vec2 size(SideOf(svg, "width", view.z), SideOf(svg, "height", view.w));
    // Width and height win over the viewBox; a file with neither ends here, as does one with a
    // negative side.
    if (!(size.x > 0 && size.y > 0)) throw std::runtime_error("no size");
    return {size, border.empty() ? vec4(0) : ParseValue<vec4>(border)};
}

void Drawing::Check(std::string_view svg, const std::string& path) {
    log::Guarded(path, [&] {
        const XmlDocument document = ParseXml(svg);
        CheckElements(*document, [&](const XmlElement& element, const std::string& what) {
            log::Warning(path + ":" + std::to_string(LineAt(svg, element.offset_debug())) + ": " + what);
        });
    });
}

Drawing::Drawing(std::string svg, int width, int height, Colors colors)
    : _svg(std::make_shared<const std::string>(std::move(svg))), _large(width * height > largePicture) {
    const auto start = [&](int shrink, Workers::Turn turn) {
        // The job holds the text weakly: if the drawing is destroyed before the job's turn, the
        // lock fails and nothing is drawn. Once locked, the text lives until the pixels are done.
        const auto draw = [=, file = std::weak_ptr(_svg)] {
            const auto text = file.lock();
            if (!text) return Pixels();
            Pixels pixels = ReadPicture(*text, std::max(width / shrink, 1), std::max(height / shrink, 1));
            if (colors == Colors::MultipliedByAlpha) MultiplyByAlpha(pixels);
            return pixels;
        };
        return Runtime::Current().Single<Workers>().Start(draw, turn);
    };
    // A rough version pays off only where frames don't wait. At 600 by 400 it is drawn as 100 by
    // 66, a thirty-sixth of the pixels.
    if (_large && Display::Current().keepsPace) _rough = start(roughness, Workers::Turn::First);
    _sharp = start(1, _large ? Workers::Turn::Last : Workers::Turn::First);
}

std::optional<Pixels> Drawing::Take() {
    if (Finished()) return {};
    const Display& display = Display::Current();
    const auto ready = [](const std::future<Pixels>& pixels, std::chrono::steady_clock::time_point until) {
        return pixels.valid() && pixels.wait_until(until) == std::future_status::ready;
    };
    // Without a pace to keep, this blocks until the sharp pixels are there, however long they
    // take.
    if (!display.keepsPace) return _sharp.get();
    // For a large one's sharp pixels no frame is held up.
    if (ready(_sharp, _large ? std::chrono::steady_clock::now() : display.Deadline())) return _sharp.get();
    // Taking the result leaves the future invalid, so rough pixels are handed out once, and later
    // calls can bring only the sharp ones.
    if (ready(_rough, display.Deadline())) return _rough.get();
    return {};
}

}  // namespace engine
