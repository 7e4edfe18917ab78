/*
 * XML text is parsed by pugixml into a shared document, with failures raised as exceptions. A
 * successful parse is then walked once to refuse trees that are nested too deeply.
 */
#include "engine/base/Xml.h"

#include <algorithm>
#include <stdexcept>

namespace engine {

namespace {

constexpr int deepest = 200;

struct IsDeep final : pugi::xml_tree_walker {
    // Returning false stops the walk and makes traverse return false, which ParseXml takes as too
    // deep.
    bool for_each(pugi::xml_node&) override { return depth() < deepest; }
};

}  // namespace

XmlDocument ParseXml(std::string_view text) {
    auto document = std::make_shared<pugi::xml_document>();
    const auto result = document->load_buffer(text.data(), text.size());
    if (!result) {
        throw std::runtime_error("line " + std::to_string(LineAt(text, result.offset)) + ": " + result.description());
    }
    // Whoever walks a tree of thousands of levels falls off the stack.
    if (IsDeep deep; !document->traverse(deep)) throw std::runtime_error("elements inside each other without end");
    return document;
}

int LineAt(std::string_view text, std::ptrdiff_t offset) {
    // An offset outside the text is clamped, so it gives the first or the last line.
    const auto end = text.begin() + std::clamp<std::ptrdiff_t>(offset, 0, static_cast<std::ptrdiff_t>(text.size()));
    return 1 + static_cast<int>(std::count(text.begin(), end, '\n'));
}

}  // namespace engine
