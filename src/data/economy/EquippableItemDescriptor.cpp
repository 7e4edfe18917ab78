/*
 * Builds the records of equipment and rolls from them what a new copy gets. The XML constructor
 * fills a record by attribute name, Fields by position. The rolling methods are const: they take
 * ranges and group ids from the record, random numbers from Well512, and the option groups from
 * TableManager.
 */
#include "data/economy/EquippableItemDescriptor.h"

#include "core/Well512.h"
#include "data/economy/EquipOptionDescriptor.h"
#include "data/store/PackedTable.h"
#include "data/store/TableManager.h"

OrderedMap<int, EquippableItemDescriptor> EquippableItemDescriptor::Load(std::string_view bytes) {
    return LoadRecords<EquippableItemDescriptor>("EquippableItemDescriptor", bytes);
}

// The default constructor runs first because it sets _type; neither this constructor nor Read
// takes the type from the XML.
EquippableItemDescriptor::EquippableItemDescriptor(const XmlElement& element) : EquippableItemDescriptor() {
    RecordXml xml(element);
    xml("id", _id);
    Read(xml);
    xml("iconType", _iconType)("isViewInfo", _isViewInfo);
    xml("atkMin_min", _atkMinMin)("atkMin_max", _atkMinMax)("atkMax_min", _atkMaxMin)("atkMax_max", _atkMaxMax);
    xml("defMin", _defMin)("defMax", _defMax)("optionCost", _optionCost)("slotCount", _slotCount);
    xml.List("optionPassiveId", _optionPassiveIds, ',')("enhanceIncreaseId", _enhanceIncreaseId);
}

std::string EquippableItemDescriptor::GetRandomInfluenceStr() const {
    // All three are drawn for every item, so that the draws after them don't depend on its kind.
    const int atkMin = std::max(Well512::Next(_atkMinMin, _atkMinMax), 0);
    int atkMax = std::max(Well512::Next(_atkMaxMin, _atkMaxMax), 0);
    const int defense = std::max(Well512::Next(_defMin, _defMax), 0);

    if (IsWeapon()) {
        // Equal rolls are spread by one: 5 and 5 become "AttackMin+5;AttackMax+6;".
        if (atkMax == atkMin) ++atkMax;
        return "AttackMin+" + std::to_string(atkMin) + ";AttackMax+" + std::to_string(atkMax) + ";";
    }
    if (IsArmor() || IsAccessory()) return "Defense+" + std::to_string(defense) + ";";
    return "";
}

std::vector<const PassiveDescriptor*> EquippableItemDescriptor::GetRandomPassives() const {
    std::vector<const PassiveDescriptor*> passives;
    for (const int id : _optionPassiveIds) TableManager::Instance().GetRandomEquipOptions(id, passives);
    return passives;
}

void EquippableItemDescriptor::GetPassiveOptionInfo(int& min, int& max) const {
    // Counts groups, not passives. Groups with chances 0.3 and 1 and an id that isn't in the table
    // give min 1 and max 2.
    min = max = 0;
    for (const int id : _optionPassiveIds) {
        const EquipOptionDescriptor* option = TableManager::Instance().FindEquipOption(id);
        if (!option) continue;
        ++max;
        if (option->_prob >= 1) ++min;
    }
}

void EquippableItemDescriptor::Fields(BinaryHelper& packed) {
    // The order and the widths are the packed format, as no names are stored. A value moved or
    // widened here no longer fits tables packed before.
    packed.Serialize(_id, _name, AsByte(_iconType), _iconName, _descriptionNo, Int16(_stackCount), _crystal, _value,
                     _sellValue, _throwable, _propId, AsByte(_rarity), AsByte(_kind), AsByte(_part), _prefab,
                     ByteCount(_deco), AsByte(_limitClass), AsByte(_limitLevel), _decomposeId, Int16(_atkMinMin),
                     Int16(_atkMinMax), Int16(_atkMaxMin), Int16(_atkMaxMax), Int16(_defMin), Int16(_defMax),
                     Int16(_optionCost), AsByte(_slotCount), ByteCount(_optionPassiveIds), _enhanceIncreaseId,
                     _isViewInfo, _effectId, _effectNode);
}
