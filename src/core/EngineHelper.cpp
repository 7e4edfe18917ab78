/*
 * Finds and changes objects of the scene, and adds small helpers for pointer tests, geometry,
 * ordinals and versions. Nothing is remembered between calls: the functions work on their
 * arguments, and only the pointer test also reads the current UI root and pointer. Searches by
 * part of a name share one comparison that ignores case. Version texts are parsed and checked
 * completely before they are compared.
 */
#include "core/EngineHelper.h"

#include <array>

#include "core/DataError.h"
#include "core/StringHelper.h"
#include "engine/base/Parse.h"
#include "engine/ui/Panel.h"
#include "engine/ui/Pointer.h"
#include "engine/ui/Widget.h"

using engine::Object;

namespace {

bool Contains(const Object& node, std::string_view text) {
    return engine::Lowered(node.Name()).find(engine::Lowered(text)) != std::string::npos;
}

using Version = std::array<int, 4>;

// Unused places stay at -1, so "1.6" becomes {1, 6, -1, -1} and ranks below "1.6.0", which is {1,
// 6, 0, -1}.
Version ParseVersion(std::string_view text) {
    const auto parts = StringHelper::Split(text, ".,");
    Version version = {-1, -1, -1, -1};
    // The count is checked first, so the loop can't write past the four places.
    bool good = parts.size() >= 2 && parts.size() <= version.size();
    for (std::size_t i = 0; good && i < parts.size(); ++i)
        good = engine::ReadNumber(parts[i], version[i]) && version[i] >= 0;
    if (!good) throw DataError("\"" + std::string(text) + "\" is not a version");
    return version;
}

}  // namespace

Object* EngineHelper::FindNodeRecursive(Object* node, std::string_view name) {
    return !node || node->Name() == name ? node : node->FindBelow(name);
}

Object* EngineHelper::FindNodeContains(const Object* node, std::string_view text) {
    if (!node) return nullptr;
    for (const auto& child : node->Children())
        if (Contains(*child, text)) return child.get();
    return nullptr;
}

// Adds a parent before its children and doesn't clear the list, so results of several searches can
// be gathered in one.
void EngineHelper::SearchNodeContainsRecursive(Object& node, std::string_view text, std::vector<Object*>& list) {
    if (Contains(node, text)) list.push_back(&node);
    for (const auto& child : node.Children()) SearchNodeContainsRecursive(*child, text, list);
}

// The filter decides only about the node itself: children are visited even when their parent is on
// another layer.
void EngineHelper::ChangeLayerRecursive(Object& node, int layer, int srcLayer) {
    if (srcLayer == -1 || node.Layer() == srcLayer) node.SetLayer(layer);
    for (const auto& child : node.Children()) ChangeLayerRecursive(*child, layer, srcLayer);
}

void EngineHelper::AdjustDepth(Object& object, int adjustment) {
    for (ui::Widget* widget : object.GetAllInChildren<ui::Widget>()) widget->SetDepth(widget->Depth() + adjustment);
}

void EngineHelper::RemoveAllChildNodes(Object* node) {
    if (node) node->DestroyChildren();
}

void EngineHelper::AttachParent(Object& object, Object* parent) { object.SetParent(parent); }

vec3 EngineHelper::RotateAroundPoint(vec3 point, vec3 pivot, const quat& rotation) {
    // Turns the offset from the pivot, not the point itself: (3,0,0) half a turn about the y axis
    // at (1,0,0) ends at (-1,0,0).
    return pivot + rotation * (point - pivot);
}

bool EngineHelper::IsOverUI(const Object* object) {
    const ui::Root* root = ui::Root::First();
    const Object* hit = ui::Pointer::Current().HitObject();
    if (!root || hit == &root->Host()) return false;  // the root is hit where no widget is
    // A hit on a child of the object doesn't count.
    return !object || hit == object;
}

bool EngineHelper::IsEqual(float a, float b, float epsilon) { return std::abs(a - b) < epsilon; }

std::string EngineHelper::AddOrdinal(int number) {
    constexpr const char* endings[] = {"th", "st", "nd", "rd"};
    const int last = number % 10, lastTwo = number % 100;
    // 11 to 13 are exceptions to the last digit: 112 gets "th", but 22 gets "nd". A negative
    // remainder is below 1, so it takes "th" too and never becomes an index.
    const bool regular = last < 1 || last > 3 || (lastTwo >= 11 && lastTwo <= 13);
    return std::to_string(number) + endings[regular ? 0 : last];
}

int EngineHelper::CompareVersions(std::string_view a, std::string_view b) {
    const auto order = ParseVersion(a) <=> ParseVersion(b);
    return order < 0 ? -1 : order > 0;
}
