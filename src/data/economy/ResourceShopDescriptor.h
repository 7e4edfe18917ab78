#pragma once

#include <string>
#include <vector>

#include "engine/base/Enum.h"
#include "engine/base/Xml.h"

// A catalogue of crystal packs, sold for real money, or of gold packs, sold for crystals.
class ResourceShopDescriptor final {
public:
    MEMBER_ENUM(PlatformType, int, ALL = 0, ANDROID, IOS)
    MEMBER_ENUM(CurrencyType, int, GOLD = 0, CRYSTAL, USD, EUR, GBP, JPY, CNY, KRW)

    struct ResourceTier {
        explicit ResourceTier(const XmlElement& element);

        int _level = 0;
        std::string _id;   // what the store calls it
        float _price = 0;  // before tax
        int _crystal = 0;  // given; in a gold catalogue, the price
        int _gold = 0;
        int _bonus = 0;
        bool _event = false;
    };

    explicit ResourceShopDescriptor(const XmlElement& element);

    PlatformType _platform = PlatformType::ALL;
    CurrencyType _currency = CurrencyType::GOLD;
    std::string _label;
    std::vector<ResourceTier> _tiers;
};
