#pragma once

#include <string>

#include "core/OrderedMap.h"
#include "data/world/ShopDescriptor.h"

// A town on the world map, with its shops.
class TownDescriptor final : public DescriptorBase {
public:
    TownDescriptor() = default;
    explicit TownDescriptor(const XmlElement& element);

    int _id = 0;
    std::string _name;  // a localization key
    std::string _sprite;
    int _x = 0, _y = 0, _width = 0, _height = 0;  // of its spot on the world map
    OrderedMap<int, ShopDescriptor> _shops;

protected:
    void Fields(BinaryHelper& packed) override;
};
