#pragma once

#include "account/items/IPassiveItem.h"
#include "account/items/ItemBase.h"

class SpinelItemDescriptor;

// A gem. It lies in a bag, or is set in a piece of equipment and lies in the account's Tessaron.
class SpinelItem final : public ItemBase, public IPassiveItem {
public:
    SpinelItem(std::int64_t uid, int id) : ItemBase(uid, ItemType::SPINEL, id) {}
    const SpinelItemDescriptor* SpinelDesc() const;

    void ConvertUnique() override;

    // What it takes of what an item can carry.
    int OptionCost() const { return _optionCost; }
    void SetOptionCost(int cost) { _optionCost = cost; }

private:
    int _optionCost = 0;
};
