#pragma once

#include "data/GridCell.h"
#include "data/battle/ActorDescriptor.h"

// A trap, a switch, a box to push, a door: what players meet in a dungeon besides monsters. How it behaves is the
// pattern of its level row.
class GimmickDescriptor final : public ActorDescriptor {
public:
    MEMBER_ENUM(GimmickTypeEnum, int, PROP = 0, TRAP, SWITCH, SWITCH_LEVER, PUSH_BOX, PORTAL, DOOR, FRACTURE)

    GimmickDescriptor();
    explicit GimmickDescriptor(const XmlElement& element);
    static OrderedMap<int, GimmickDescriptor> Parse(std::string_view text);
    using DescriptorBase::Load;
    static OrderedMap<int, GimmickDescriptor> Load(std::string_view bytes);

    int _category_id = 0;
    GimmickTypeEnum _gimmickType = GimmickTypeEnum::PROP;
    Direction _interactDir = Direction::NONE;  // the side from which it is used, as seen from its front; NONE: any

protected:
    void Fields(BinaryHelper& packed) override;
};
