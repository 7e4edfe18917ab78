#pragma once

#include <string_view>
#include <vector>

#include "core/OrderedMap.h"
#include "data/economy/ItemDescriptor.h"

struct BlackMarketItemDescriptor {
    MEMBER_ENUM(CurrencyType, int, GOLD = 0, CRYSTAL)

    explicit BlackMarketItemDescriptor(const XmlElement& element);

    ItemDescriptor::ItemType _itemType = ItemDescriptor::ItemType::UNKNOWN;
    int _itemId = 0, _itemCount = 0;
    CurrencyType _sellPriceType = CurrencyType::GOLD;
    int _sellPrice = 0;
    float _prob = 0;
};

// Shows one of its goods, drawn by their weights.
struct BlackMarketSlotDescriptor {
    explicit BlackMarketSlotDescriptor(const XmlElement& element);

    int PickupItem() const;  // the index of a good; 0 for a slot without goods too

    int _id = 0;
    std::vector<BlackMarketItemDescriptor> _items;
    float _sumProb = 0;
};

class BlackMarketDescriptor final {
public:
    static OrderedMap<int, BlackMarketDescriptor> Parse(std::string_view text);
    explicit BlackMarketDescriptor(const XmlElement& element);

    std::vector<int> PickupItems() const;  // one draw for each slot

    int _id = 0;
    bool _refresh = false;
    std::vector<BlackMarketSlotDescriptor> _slots;
};
