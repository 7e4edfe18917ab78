#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "core/OrderedMap.h"
#include "data/economy/CraftMaterialDescriptor.h"
#include "data/economy/ShopGoodsData.h"

class CraftDescriptor;

// What a town shop sells and makes at one of its levels, and what the next level costs. Levels start at 1; the highest
// one costs neither gold nor materials.
class ShopLevelDescriptor final {
public:
    // By shop, then level. The recipes must be in the store.
    static OrderedMap<int, OrderedMap<int, ShopLevelDescriptor>> Parse(std::string_view text);
    static OrderedMap<int, ShopLevelDescriptor> Parse(const XmlElement& shop);
    explicit ShopLevelDescriptor(const XmlElement& element);

    int _id = 0;         // the level
    int _decompose = 0;  // how many items a rested blacksmith takes apart
    int _levelUpGold = 0;
    int _limitLevel = 0;  // the player level that the next level asks for
    std::string _desc;
    std::vector<CraftMaterialDescriptor> _needItems;
    std::vector<ShopGoodsData> _itemList;
    std::vector<const CraftDescriptor*> _recipeList;
};
