#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "core/OrderedMap.h"
#include "data/GridCell.h"
#include "data/Kinds.h"

// One thing that stands in a block: a prop, a unit or a gimmick.
struct ActorLocation {
    int Id = 0;  // of its record
    int x = 0, y = 0;
    int z = 0;  // height of a prop
    Direction Dir = Direction::BOTTOM;
    ActorTeam Team = ActorTeam::NONE;  // of a unit; one without a team is an enemy
};

// A numbered group of things. The stage picks one of the groups that have the category it asks for.
class BlockEntityTemplateDescriptor {
public:
    int Id = 0;
    std::vector<int> Category;
};
class BlockPropTemplateDescriptor final : public BlockEntityTemplateDescriptor {
public:
    std::vector<ActorLocation> Props;
};
class BlockUnitTemplateDescriptor final : public BlockEntityTemplateDescriptor {
public:
    std::vector<ActorLocation> Units;
};
class BlockTreasureTemplateDescriptor final : public BlockEntityTemplateDescriptor {
public:
    std::vector<ActorLocation> Treasures;
};
class BlockGimmickTemplateDescriptor final : public BlockEntityTemplateDescriptor {
public:
    std::vector<ActorLocation> Gimmicks;
};

// All groups that one dungeon has for one of its blocks. The map editor changes them in place.
class BlockTemplateDescriptor {
public:
    // The templates of a dungeon by their block, and the document that Parse reads them from, in the order of the ids.
    static OrderedMap<int, BlockTemplateDescriptor> Parse(std::string_view text);
    static std::string Write(const OrderedMap<int, BlockTemplateDescriptor>& templates);

    // The groups of a category. Category -1 gives all props, but no others.
    std::vector<const BlockPropTemplateDescriptor*> GetProps(int categoryId) const;
    std::vector<const BlockUnitTemplateDescriptor*> GetUnits(int categoryId) const;
    std::vector<const BlockTreasureTemplateDescriptor*> GetTreasures(int categoryId) const;
    std::vector<const BlockGimmickTemplateDescriptor*> GetGimmicks(int categoryId) const;

    int _id = 0;  // of the block
    OrderedMap<int, BlockPropTemplateDescriptor> _props;
    OrderedMap<int, BlockUnitTemplateDescriptor> _units;
    OrderedMap<int, BlockTreasureTemplateDescriptor> _treasures;
    OrderedMap<int, BlockGimmickTemplateDescriptor> _gimmicks;
};
