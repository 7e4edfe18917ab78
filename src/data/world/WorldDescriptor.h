/*
 * Declares the root of the place data, which holds the towns and dungeons in ordered maps with int
 * keys.
 */
#pragma once

#include <string_view>

#include "core/OrderedMap.h"
#include "data/world/DungeonDescriptor.h"
#include "data/world/TownDescriptor.h"

// Every place that the player can go to.
class WorldDescriptor final : public DescriptorBase {
public:
    WorldDescriptor() = default;
    explicit WorldDescriptor(const XmlElement& element);
    static WorldDescriptor Parse(std::string_view text);
    using DescriptorBase::Load;
    // It would hide the inherited Load, which it calls itself, if the using line didn't bring that
    // back.
    static WorldDescriptor Load(std::string_view bytes);

    OrderedMap<int, TownDescriptor> _towns;
    OrderedMap<int, DungeonDescriptor> _dungeons;

protected:
    void Fields(BinaryHelper& packed) override;
};
