/*
 * Declares the three nested levels of the cash shop's table. Each level owns the next by value in
 * a vector, and each is built from its own XML element, so constructing a tab reads everything
 * below it.
 */
#pragma once

#include <string_view>
#include <vector>

#include "core/OrderedMap.h"
#include "data/economy/ItemDescriptor.h"

// The type and the id together name the goods; the item's own descriptor is needed as well to tell
// how many are sold.
struct CashShopItemDescriptor {
    explicit CashShopItemDescriptor(const XmlElement& element);

    int CountOnSale(const ItemDescriptor& item) const;  // one at least, and no more than a stack

    ItemDescriptor::ItemType _itemType = ItemDescriptor::ItemType::UNKNOWN;
    int ItemId = 0, Count = 0;
};

// One offer: all of its items for one price.
struct CashShopSlotDescriptor {
    explicit CashShopSlotDescriptor(const XmlElement& element);

    int Desc = 0;
    int SellPrice = 0;
    std::vector<CashShopItemDescriptor> _itemDescriptors;
};

class CashShopTabDescriptor final {
public:
    // The names matter as much as the values: the table's text is compared with them, so renaming
    // a member changes what the table has to say.
    MEMBER_ENUM(TabType, int, SPECIAL = 0, COSTUME, PACKAGE, UNKNOWN)

    static OrderedMap<TabType, CashShopTabDescriptor> Parse(std::string_view text);
    explicit CashShopTabDescriptor(const XmlElement& element);

    TabType _tabType = TabType::SPECIAL;
    std::vector<CashShopSlotDescriptor> _slotDescriptors;
};
