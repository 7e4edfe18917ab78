#include "account/Character.h"

// There are no units yet, which a hero could have.
Unit* Character::Instance() const { return nullptr; }
Unit* Character::BaseInstance() const { return nullptr; }
bool Character::AddInstance(Unit*) { return false; }
bool Character::RemoveInstance(Unit*) { return false; }
void Character::SetLevel(int) {}
void Character::SetAdvLevel(int) {}
void Character::Equip(const std::shared_ptr<ItemBase>&) {}
void Character::Unequip(const std::shared_ptr<ItemBase>&, bool) {}
void Character::TakeOffDuring(const std::shared_ptr<ItemBase>&, const std::function<void()>& change) { change(); }
void Character::ShowSkill(int) {}
