#pragma once

#include <memory>

#include "account/items/ItemSlot.h"
#include "engine/scene/Object.h"

class SkillItem;

// A skill in one line: icon, name, level and rarity. In the list of the skill screen it stands for a slot of the skill
// bag and can be chosen; on other screens it only tells.
class SkillRowUI final : public engine::Component {
public:
    static void Describe(engine::ClassInfo& as);

    void Setup(ItemSlot* slot, bool enableUpgrade);
    void Setup(std::shared_ptr<ItemBase> item, bool enableUpgrade);  // only to tell

    ItemSlot* Slot() const { return _slot; }
    const std::shared_ptr<SkillItem>& Item() const { return _item; }
    bool InformationMode() const { return !_slot; }
    bool IsEquipped() const { return _isEquipped; }
    void SetIsEquipped(bool isEquipped);
    void SetEquipHighLight(bool on);

private:
    void SetupItem(const std::shared_ptr<ItemBase>& item, bool enableUpgrade);
    void OnClick();
    void OnClickEnhanceButton();
    void OnLongPress();

    engine::Ref<ItemSlot> _slot;
    std::shared_ptr<SkillItem> _item;
    bool _isEquipped = false;
};
