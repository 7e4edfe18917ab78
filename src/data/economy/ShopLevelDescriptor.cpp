/*
 * Reads town shops from XML into a map of shops, each a map of its levels. Goods and materials are
 * copied into the level, but recipes are only pointed to in the craft table. That table must
 * therefore be loaded first and must stay in place as long as these levels are used.
 */
#include "data/economy/ShopLevelDescriptor.h"

#include "data/store/TableManager.h"
#include "data/store/XmlTable.h"

OrderedMap<int, OrderedMap<int, ShopLevelDescriptor>> ShopLevelDescriptor::Parse(std::string_view text) {
    OrderedMap<int, OrderedMap<int, ShopLevelDescriptor>> shops;
    const XmlDocument document = ParseTable(text);
    for (const XmlElement& shop : RecordXml(document->document_element()).Children()) {
        int id = 0;
        RecordXml{shop}("id", id);
        shops.Add(id, Parse(shop));
    }
    return shops;
}

// Handles the levels of one shop; the text overload calls it for each shop element.
OrderedMap<int, ShopLevelDescriptor> ShopLevelDescriptor::Parse(const XmlElement& shop) {
    return ReadRecords<ShopLevelDescriptor>(RecordXml(shop).Children());
}

ShopLevelDescriptor::ShopLevelDescriptor(const XmlElement& element) {
    RecordXml xml(element);
    xml("id", _id)("levelUpPlyerLv", _limitLevel)("decompose", _decompose)("levelUpGold", _levelUpGold)("desc", _desc);
    const auto children = [&xml](const char* name) { return RecordXml(xml.Child(name)).Children(); };
    for (const XmlElement& material : children("needItems")) _needItems.emplace_back(material);
    for (const XmlElement& good : children("itemList")) {
        // ShopGoodsData has no default constructor, so its values are read into locals before the
        // good is built.
        auto type = ItemDescriptor::ItemType::UNKNOWN;
        int id = 0, stack = 0, limit = 0;
        RecordXml{good}("type", type)("id", id)("stack", stack)("limit", limit);
        _itemList.emplace_back(type, id, stack, limit);
    }
    for (const XmlElement& child : children("recipes")) {
        int id = 0;
        RecordXml{child}("id", id);
        // An unknown recipe id is skipped, so the list never holds null but can be shorter than
        // the one in the XML.
        if (const CraftDescriptor* recipe = TableManager::Instance().FindCraftData(id)) _recipeList.push_back(recipe);
    }
}
