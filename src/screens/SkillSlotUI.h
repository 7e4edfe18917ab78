#pragma once

#include "account/ItemSlot.h"
#include "engine/base/Handler.h"
#include "engine/scene/Deferred.h"
#include "engine/scene/Object.h"

// A button with a skill on it, of the battle and of the skill screens.
class SkillSlotUI final : public engine::Component {
public:
    using OnClickCallback = engine::Handler<void(engine::Object* slotObj)>;

    static void Describe(engine::ClassInfo& as);

    void Setup(ItemSlot* slot, bool showRarity, OnClickCallback callback);  // without a slot: an empty button
    ItemSlot* Slot() const;
    void UpdateCoolTime(int coolTime, bool isSilence);  // the turns left, and whether something forbids the skill
};
