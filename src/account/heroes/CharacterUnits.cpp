/*
 * Keeps track of the units that show the hero and passes each change on to them. The list holds
 * references that may have become null, so the methods go through Instances, which leaves those
 * out.
 */
#include <algorithm>

#include "account/heroes/Character.h"
#include "account/items/ItemBase.h"
#include "engine/base/Log.h"
#include "units/Unit.h"

// A fresh copy, so a loop over it isn't disturbed when a unit joins or leaves meanwhile. The plain
// pointers are meant for immediate use, not for keeping.
std::vector<Unit*> Character::Instances() const {
    std::vector<Unit*> units(_instances.begin(), _instances.end());
    std::erase(units, nullptr);
    return units;
}

Unit* Character::Instance() const {
    // AddInstance appends, so the last one is the newest.
    const auto units = Instances();
    return units.empty() ? nullptr : units.back();
}

Unit* Character::BaseInstance() const { return _baseInstance; }

bool Character::AddInstance(Unit* unit) {
    // A unit listed twice would get each change twice.
    if (!unit || std::ranges::count(Instances(), unit)) return false;
    std::erase(_instances, nullptr);
    _instances.push_back(unit);
    LogInstances("added", *unit);
    return true;
}

bool Character::RemoveInstance(Unit* unit) {
    if (!unit || !std::erase(_instances, unit)) return false;
    LogInstances("removed", *unit);
    return true;
}

void Character::LogInstances(const char* change, const Unit& unit) const {
    engine::log::Info(std::string("character instance ") + change + ". id=" + std::to_string(unit.Id()) +
                      ", count=" + std::to_string(Instances().size()));
}

void Character::SetLevel(int level) {
    for (Unit* unit : Instances()) unit->SetLevel(level);
}

void Character::SetAdvLevel(int level) {
    for (Unit* unit : Instances()) unit->SetAdvLevel(level);
}

void Character::Equip(const std::shared_ptr<ItemBase>& item) {
    // Only an AvatarItem can be worn; other items are ignored.
    if (const auto worn = std::dynamic_pointer_cast<AvatarItem>(item))
        for (Unit* unit : Instances()) unit->Equip(worn);
}

void Character::Unequip(const std::shared_ptr<ItemBase>& item, bool useBaseModel) {
    if (const auto worn = std::dynamic_pointer_cast<AvatarItem>(item))
        for (Unit* unit : Instances()) unit->Unequip(worn, useBaseModel);
}

// Hit points are noted first and given back last, after the item is on again. Say a unit has 900
// of 1000 and the item is worth 200: taken off, it may drop to 800, and the end restores 900. If
// the change leaves a maximum of 850, it gets 850. The units must outlive the change, as they are
// held by plain pointers.
void Character::TakeOffDuring(const std::shared_ptr<ItemBase>& item, const std::function<void()>& change) {
    std::vector<std::pair<Unit*, int>> hitPoints;  // without the item, a unit may bear fewer
    for (Unit* unit : Instances()) hitPoints.emplace_back(unit, unit->Hp());
    Unequip(item, false);
    change();
    Equip(item);
    for (const auto& [unit, hp] : hitPoints) unit->SetHp(std::min(hp, unit->MaxHp()));
}

// The units have the skills of the current set.
void Character::ShowSkill(int slotIndex) {
    // An empty slot passes null.
    for (Unit* unit : Instances()) unit->EquipSkill(slotIndex, GetSkillDescBySlotIndex(slotIndex));
}
