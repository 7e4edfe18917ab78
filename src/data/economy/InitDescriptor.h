#pragma once

#include <array>
#include <string>
#include <string_view>
#include <vector>

#include "core/OrderedMap.h"
#include "data/Kinds.h"
#include "data/economy/ResourceShopDescriptor.h"

struct InitCharacterDescriptor {
    explicit InitCharacterDescriptor(const XmlElement& element);

    ActorClass _class = ActorClass::ALL;
    int _level = 1, _exp = 0;
    std::vector<int> _skills;
    std::array<int, 4> _equipSkills{-1, -1, -1, -1};  // the skill in each slot
};

// A price with a name. It may differ by a number, such as that of the slot that is bought.
struct CrystalUsageDescriptor {
    explicit CrystalUsageDescriptor(const XmlElement& element);

    int GetAmount(int defaultAmount) const;
    int GetSubAmount(int subId, int defaultAmount) const;

    std::string _name;
    int _amount = 0;
    OrderedMap<int, int> _numberSubUsages;
};

// What a new account starts with, and what things cost everywhere in the game.
class InitDescriptor final {
public:
    static InitDescriptor Parse(std::string_view text);
    InitDescriptor() = default;
    explicit InitDescriptor(const XmlElement& element);

    const CrystalUsageDescriptor* GetCrystalUsage(std::string_view name) const;
    const ResourceShopDescriptor* FindCrystalShop(ResourceShopDescriptor::PlatformType platform,
                                                  ResourceShopDescriptor::CurrencyType currency) const;
    const ResourceShopDescriptor* FindGoldShop(ResourceShopDescriptor::PlatformType platform) const;

    int _gold = 0, _crystal = 0;
    int _quest = 0;
    int _invenSlotCount = 0;
    std::vector<InitCharacterDescriptor> _heroes;
    OrderedMap<std::string, float> _taxes;  // by country, as a part of the price
    std::vector<CrystalUsageDescriptor> _crystalUsages;
    std::vector<ResourceShopDescriptor> _crystalShops, _goldShops;
};
