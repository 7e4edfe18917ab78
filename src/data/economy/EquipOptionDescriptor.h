#pragma once

#include <vector>

#include "core/OrderedMap.h"
#include "data/store/DescriptorBase.h"
#include "engine/base/Xml.h"

// A group of passives of which a new piece of equipment may get one.
class EquipOptionDescriptor final : public DescriptorBase {
public:
    EquipOptionDescriptor() = default;
    explicit EquipOptionDescriptor(const XmlElement& element);
    using DescriptorBase::Load;
    static OrderedMap<int, EquipOptionDescriptor> Load(std::string_view bytes);

    int _id = 0;
    float _prob = 0;  // from 1 on it always gets one
    std::vector<int> _passiveIds;

protected:
    void Fields(BinaryHelper& packed) override;
};
