#pragma once

#include "data/Kinds.h"
#include "data/battle/ActorDescriptor.h"

// A hero of one class. Its skill list holds the basic attacks of that class.
class PlayerDescriptor final : public ActorDescriptor {
public:
    PlayerDescriptor();
    explicit PlayerDescriptor(const XmlElement& element);
    static OrderedMap<int, PlayerDescriptor> Parse(std::string_view text);
    using DescriptorBase::Load;
    static OrderedMap<int, PlayerDescriptor> Load(std::string_view bytes);

    ActorClass _classType = ActorClass::ALL;
    int _passiveSetId = 0, _aiId = 0, _skillSlotNum = 0;
    int _advLevelSetId = 0;  // what the adventure level adds to the numbers of the ordinary one

protected:
    void Fields(BinaryHelper& packed) override;
};
