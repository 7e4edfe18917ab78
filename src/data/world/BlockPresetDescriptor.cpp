/*
 * Reads a preset: its blocks by shape, the blocks that stand in for others, and the door gimmicks
 * by rarity. The constructor walks the "Blocks" and "Doors" lists, and Shape turns each block's
 * key into the bit sum that serves as the map key. An unknown name or a repeated shape ends the
 * reading with a DataError.
 */
#include "data/world/BlockPresetDescriptor.h"

#include "data/store/RecordXml.h"
#include "engine/base/Parse.h"

namespace {

// "BOTTOM,START", or the number that this makes.
int Shape(std::string_view key) {
    // The position of a name is its bit, so the order must match BlockColumn. "BOTTOM,START" sets
    // bits 3 and 6, which makes 8 + 64 = 72.
    static constexpr std::string_view columns[] = {"MARK", "TOP",    "RIGHT",  "BOTTOM", "LEFT",   "ROOM",   "START",
                                                   "END",  "DOOR_L", "DOOR_R", "DOOR_T", "DOOR_B", "PASSAGE"};
    int shape = 0;
    if (engine::ReadNumber(key, shape)) return shape;
    for (std::string_view name : StringHelper::Split(key, ",")) {
        name = engine::Trimmed(name);
        const auto column = std::find(std::begin(columns), std::end(columns), name);
        // EMPTY has no bit and adds nothing, so it is let through without a place in the list.
        if (column != std::end(columns))
            shape |= 1 << (column - columns);
        else if (name != "EMPTY")
            throw DataError("\"" + std::string(name) + "\" is no part of a shape");
    }
    return shape;
}

}  // namespace

BlockPresetDescriptor::BlockPresetDescriptor(const XmlElement& element) {
    const auto entries = [&element](const char* list) { return RecordXml(element.child(list)).Children(); };
    RecordXml{element}("id", _id)("name", _name);
    for (const XmlElement& entry : entries("Blocks")) {
        std::string key;
        int block = 0, revised = 0;
        RecordXml{entry}("key", key)("value", block)("revise", revised);
        // Shapes are compared as numbers, so "BOTTOM" and "8" count as the same one.
        if (!_blockDict.emplace(Shape(key), block).second) throw DataError("repeated shape " + key);
        // Kept by block, not by shape: if a block stands under several shapes, the last
        // replacement other than 0 holds for all of them.
        if (revised != 0) _revisedBlockDict[block] = revised;
    }
    for (const XmlElement& entry : entries("Doors")) {
        auto rarity = ItemDescriptor::ItemRarity::COMMON;
        int gimmick = 0;
        RecordXml{entry}("rarity", rarity)("value", gimmick);
        _doorDict.Add(rarity, gimmick);
    }
}
