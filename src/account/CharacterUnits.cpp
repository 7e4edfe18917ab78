/*
 * Keeps the units that stand for a hero and passes changes of level, equipment and skills on to
 * them. The other methods go through Instances, which leaves out references that have gone empty
 * and returns a fresh list, so a loop over it isn't disturbed when _instances changes.
 */
#include <algorithm>

#include "account/Character.h"
#include "account/ItemBase.h"
#include "engine/base/Log.h"
#include "units/Unit.h"

std::vector<Unit*> Character::Instances() const {
    std::vector<Unit*> units;
    for (const auto& unit : _instances)
        if (unit) units.push_back(unit);
    return units;
}

// The unit added last wins among those that still exist.
Unit* Character::Instance() const {
    const auto units = Instances();
    return units.empty() ? nullptr : units.back();
}

Unit* Character::BaseInstance() const { return _baseInstance; }

bool Character::AddInstance(Unit* unit) {
    if (!unit || std::ranges::count(Instances(), unit) > 0) return false;
    _instances.emplace_back(unit);
    LogInstances("added", *unit);
    return true;
}

// Null is turned away before the comparison, since it could match entries that have gone empty.
bool Character::RemoveInstance(Unit* unit) {
    if (!unit || std::erase_if(_instances, [=](const auto& known) { return known == unit; }) == 0) return false;
    LogInstances("removed", *unit);
    return true;
}

void Character::LogInstances(const char* change, const Unit& unit) const {
    engine::log::Info("character instance " + std::string(change) + ". id=" + std::to_string(unit.Id()) +
                      ", count=" + std::to_string(Instances().size()));
}

void Character::SetLevel(int level) {
    for (Unit* unit : Instances()) unit->SetLevel(level);
}

void Character::SetAdvLevel(int level) {
    for (Unit* unit : Instances()) unit->SetAdvLevel(level);
}

void Character::Equip(const std::shared_ptr<ItemBase>& item) {
    // The cast gives null for an item that is no AvatarItem, and the units get that null.
    for (Unit* unit : Instances()) unit->Equip(std::dynamic_pointer_cast<AvatarItem>(item));
}

void Character::Unequip(const std::shared_ptr<ItemBase>& item, bool useBaseModel) {
    for (Unit* unit : Instances()) unit->Unequip(std::dynamic_pointer_cast<AvatarItem>(item), useBaseModel);
}

// The change has to run between the two calls, while the units are without the item.
void Character::TakeOffDuring(const std::shared_ptr<ItemBase>& item, const std::function<void()>& change) {
    Unequip(item, true);
    change();
    Equip(item);
}

void Character::ShowSkill(int slotIndex) {
    for (Unit* unit : Instances()) unit->EquipSkill(slotIndex, GetSkillDescBySlotIndex(slotIndex));
}
