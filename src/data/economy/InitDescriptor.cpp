/*
 * Reads the starting values and the named prices from one XML document and answers lookups in
 * them. Parse builds the whole object; after that the Get and Find methods only search its lists,
 * and the pointers they return lead into those lists. A price takes two steps: find the usage by
 * name, then ask it for its amount or for the amount of a number.
 */
#include "data/economy/InitDescriptor.h"

#include <algorithm>

#include "data/store/XmlTable.h"
#include "engine/base/Log.h"
#include "engine/base/Parse.h"

InitCharacterDescriptor::InitCharacterDescriptor(const XmlElement& element) {
    RecordXml xml(element);
    xml("class", _class)("level", _level)("exp", _exp);
    for (const XmlElement& skills : xml.Children("skills")) {
        for (const XmlElement& skill : RecordXml(skills).Children()) {
            // A slot of -1 means that the skill is known but not equipped.
            int id = 0, slot = -1;
            RecordXml{skill}("id", id)("equipIndex", slot);
            _skills.push_back(id);
            // Only slots 0 to 3 exist; a skill with another index still joins _skills. If two
            // skills name the same slot, the later one takes it.
            if (slot >= 0 && slot < static_cast<int>(_equipSkills.size())) _equipSkills[slot] = id;
        }
    }
}

CrystalUsageDescriptor::CrystalUsageDescriptor(const XmlElement& element) {
    RecordXml xml(element);
    xml("name", _name)("amount", _amount);
    for (const XmlElement& child : xml.Children()) {
        std::string number;
        int id = 0, amount = 0;
        RecordXml{child}("id", number)("amount", amount);
        // A child whose id can't be read as a number is left out, so asking for it later gives the
        // default.
        if (engine::ReadNumber(number, id)) _numberSubUsages.Add(id, amount);
    }
}

// Zero counts as not set, so a price of nothing can't be expressed here: it is logged and the
// default is used.
int CrystalUsageDescriptor::GetAmount(int defaultAmount) const {
    if (_amount != 0) return _amount;
    engine::log::Error("[" + _name + "] amount == 0");
    return defaultAmount;
}

int CrystalUsageDescriptor::GetSubAmount(int subId, int defaultAmount) const {
    // Null means that the number has no entry, which the log tells apart from an entry of zero.
    // Either way the caller gets its default.
    const int* amount = _numberSubUsages.Find(subId);
    if (amount && *amount != 0) return *amount;
    engine::log::Error("[" + _name + "] " +
                       (amount ? "subAmount == 0" : "_numberSubUsages dosen't contain " + std::to_string(subId)));
    return defaultAmount;
}

InitDescriptor InitDescriptor::Parse(std::string_view text) {
    return InitDescriptor(ParseTable(text)->document_element());
}

InitDescriptor::InitDescriptor(const XmlElement& element) {
    RecordXml xml(element);
    xml("gold", _gold)("crystal", _crystal)("quest", _quest)("inven_slot_count", _invenSlotCount);
    for (const XmlElement& hero : xml.Children("character")) _heroes.emplace_back(hero);
    for (const XmlElement& usages : xml.Children("crystalUsages"))
        for (const XmlElement& usage : RecordXml(usages).Children()) _crystalUsages.emplace_back(usage);
    for (const XmlElement& taxes : xml.Children("taxes")) {
        for (const XmlElement& tax : RecordXml(taxes).Children()) {
            std::string country;
            float rate = 0;
            RecordXml{tax}("country", country)("value", rate);
            // An entry without a country could never be looked up by one, so it is dropped.
            if (!country.empty()) _taxes.Add(country, rate);
        }
    }
    for (const XmlElement& shop : xml.Children("crystalShop")) _crystalShops.emplace_back(shop);
    for (const XmlElement& shop : xml.Children("goldShop")) _goldShops.emplace_back(shop);
}

namespace {

// The result points into the vector and holds only as long as the vector isn't changed. When
// several records match, the first wins.
template <class Record, class Condition>
const Record* First(const std::vector<Record>& records, Condition condition) {
    const auto found = std::find_if(records.begin(), records.end(), condition);
    return found == records.end() ? nullptr : &*found;
}

}  // namespace

const CrystalUsageDescriptor* InitDescriptor::GetCrystalUsage(std::string_view name) const {
    const auto* usage = First(_crystalUsages, [&](const auto& usage) { return usage._name == name; });
    // Unlike the shop lookups below, a missing usage is logged; the caller must still expect null.
    if (!usage) engine::log::Error("can't find usage " + std::string(name));
    return usage;
}

const ResourceShopDescriptor* InitDescriptor::FindCrystalShop(ResourceShopDescriptor::PlatformType platform,
                                                              ResourceShopDescriptor::CurrencyType currency) const {
    return First(_crystalShops,
                 [&](const auto& shop) { return shop._platform == platform && shop._currency == currency; });
}

const ResourceShopDescriptor* InitDescriptor::FindGoldShop(ResourceShopDescriptor::PlatformType platform) const {
    return First(_goldShops, [&](const auto& shop) { return shop._platform == platform; });
}
