#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "engine/scene/Object.h"

// What many screens and actors do with objects of the scene. None in place of an object does nothing and finds none.
class EngineHelper {
public:
    // Searches. "Contains" ignores the case of letters; an exact name doesn't.
    static engine::Object* FindNodeRecursive(engine::Object* node, std::string_view name);  // the node itself first
    static engine::Object* FindNodeContains(const engine::Object* node, std::string_view text);  // direct children only
    static void SearchNodeContainsRecursive(engine::Object& node, std::string_view text,
                                            std::vector<engine::Object*>& list);

    // Changes to a whole subtree, inactive objects included.
    static void ChangeLayerRecursive(engine::Object& node, int layer,
                                     int srcLayer = -1);              // only those on srcLayer; -1: all
    static void AdjustDepth(engine::Object& object, int adjustment);  // of its widgets
    static void RemoveAllChildNodes(engine::Object* node);
    static void AttachParent(engine::Object& object, engine::Object* parent);  // keeps its place relative to the parent

    static vec3 RotateAroundPoint(vec3 point, vec3 pivot, const quat& rotation);

    // Whether the pointer is over a widget; with an object, over that very one.
    static bool IsOverUI(const engine::Object* object = nullptr);

    static bool IsEqual(float a, float b, float epsilon);
    static std::string AddOrdinal(int number);  // "1st", "12th"
    // Below 0 when a is the lower version, 0 when both are equal. Versions have 2 to 4 numbers ("1.6.13" or "1,6,13");
    // one that is missing counts less than 0. Anything else raises a DataError.
    static int CompareVersions(std::string_view a, std::string_view b);
};
