#pragma once

#include "account/items/ItemSlot.h"
#include "engine/scene/Object.h"

// One slot of a skill set on the skill screen; the tag of its object tells which. It opens with the player's level, and
// one for a chain skill must be bought as well.
class SkillEquipSlotUI final : public engine::Component {
public:
    static void Describe(engine::ClassInfo& as);

    // `slot` is that of the skill bag, if a skill lies here. A `limitLevel` of 0 is never reached.
    void Setup(ItemSlot* slot, bool unlock, int limitLevel);
    ItemSlot* Slot() const { return _slot; }
    void SetHighLight(bool on);  // only an open one lights up

private:
    bool IsForSale() const;
    void OnClick();
    void OnLongPress();
    void OnClickUnlockSkillSlotButton();

    engine::Ref<ItemSlot> _slot;
    bool _unlock = true;
    int _limitLevel = 0;
};
