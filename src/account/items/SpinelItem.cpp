/*
 * Rolls a gem's own values from its descriptor: a random cost between the descriptor's bounds, and
 * one new passive for each listed id that the tables know.
 */
#include "account/items/SpinelItem.h"

#include "core/Well512.h"
#include "data/battle/PassiveSkill.h"
#include "data/economy/SpinelItemDescriptor.h"
#include "data/store/TableManager.h"

const SpinelItemDescriptor* SpinelItem::SpinelDesc() const { return dynamic_cast<const SpinelItemDescriptor*>(_desc); }

void SpinelItem::ConvertUnique() {
    const SpinelItemDescriptor& desc = *SpinelDesc();
    _optionCost = Well512::Next(desc._minOptionCost, desc._maxOptionCost + 1);
    // Clearing first keeps a second call from adding another set to the first.
    _passives.clear();
    for (const int id : desc._passiveIds)
        if (const PassiveDescriptor* passive = TableManager::Instance().FindPassiveData(id))
            _passives.push_back(std::make_shared<PassiveSkill>(*passive));
}
