/*
 * Reads the cash shop from XML as tabs that hold offers, which hold items, and keys the tabs by
 * their type. The type is matched by name without regard to case, and a text that matches no name
 * is refused.
 */
#include "data/economy/CashShopTabDescriptor.h"

#include <algorithm>

#include "data/store/XmlTable.h"
#include "engine/base/Log.h"
#include "engine/base/Parse.h"

CashShopItemDescriptor::CashShopItemDescriptor(const XmlElement& element) {
    RecordXml xml(element);
    xml("itemType", _itemType)("itemId", ItemId)("count", Count);
}

int CashShopItemDescriptor::CountOnSale(const ItemDescriptor& item) const {
    // The lower bound is applied last and wins: a count of 10 with stacks of 5 gives 5, while a
    // count or stack of 0 still gives 1.
    return std::max(1, std::min(Count, item._stackCount));
}

CashShopSlotDescriptor::CashShopSlotDescriptor(const XmlElement& element) {
    RecordXml xml(element);
    xml("desc", Desc)("sellPrice", SellPrice);
    for (const XmlElement& item : xml.Children()) _itemDescriptors.emplace_back(item);
}

OrderedMap<CashShopTabDescriptor::TabType, CashShopTabDescriptor> CashShopTabDescriptor::Parse(std::string_view text) {
    OrderedMap<TabType, CashShopTabDescriptor> tabs;
    for (CashShopTabDescriptor& tab : ParseList<CashShopTabDescriptor>(text)) {
        // Copied first, because the tab is moved from when it is added.
        const TabType type = tab._tabType;
        // A repeated type is logged and doesn't stop the reading.
        if (tabs.Has(type)) engine::log::Error("Parsing Error has same ID : " + EnumName(type));
        tabs.Add(type, std::move(tab));
    }
    return tabs;
}

CashShopTabDescriptor::CashShopTabDescriptor(const XmlElement& element) {
    RecordXml xml(element);
    std::string type;
    xml("tabType", type);
    for (const auto& tab : EnumMembers<TabType>())
        if (engine::Lowered(tab.name) == engine::Lowered(type)) _tabType = tab.value;
    // _tabType starts as SPECIAL, so a text without a match would pass for that tab. Comparing the
    // name back tells them apart: "special" is accepted, an empty or misspelt text is refused.
    if (engine::Lowered(EnumName(_tabType)) != engine::Lowered(type)) xml.Refuse("tabType");
    for (const XmlElement& slot : xml.Children()) _slotDescriptors.emplace_back(slot);
}
