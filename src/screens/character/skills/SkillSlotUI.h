#pragma once

#include "account/items/ItemSlot.h"
#include "engine/base/Handler.h"
#include "engine/scene/Deferred.h"
#include "engine/scene/Object.h"

class CustomEvent;
class SkillDescriptor;
class SkillItem;

// One of the four skill buttons of a battle: a skill that the hero has taken along, the turns until it is ready, and
// whether something forbids it. The stage says what it shows.
class SkillSlotUI final : public engine::Component {
public:
    using OnClickCallback = engine::Handler<void(engine::Object* slotObj)>;

    // Events of the touch control and for it. While a skill is aimed, its button offers to call that off.
    static constexpr const char* SHOW_SKILL_CANCEL_BUTTON = "SHOW_SKILL_CANCEL_BUTTON";  // "enable", "gameObj"
    static constexpr const char* SKILL_CANCEL_BUTTON_CLICKED = "SKILL_CANCEL_BUTTON_CLICKED";

    static void Describe(engine::ClassInfo& as);

    void Setup(ItemSlot* slot, bool showRarity, OnClickCallback callback);  // without a slot: an empty button
    ItemSlot* Slot() const { return _bound ? _bound->slot.Get() : nullptr; }
    void UpdateCoolTime(int coolTime, bool isSilence);  // the turns left, and whether something forbids the skill
    bool IsActive() const { return Slot() && _coolTime <= 0; }
    engine::Object* IconOverlay() const { return Find("Icon/Overlay"); }

    void OnStart() override;
    void OnEnable() override;
    void OnDisable() override;

private:
    struct Bound {
        engine::Ref<ItemSlot> slot;
        bool showRarity = false;
        OnClickCallback callback;
    };
    void Show();
    void ShowBackground();
    void ShowRarity();
    std::shared_ptr<SkillItem> Item() const;
    const SkillDescriptor* Desc() const;
    void OnClick();
    void OnLongPress();
    void OnClickCancelButton();
    void OnShowSkillCancelButton(CustomEvent& event);

    engine::Deferred<Bound> _bound{this, &SkillSlotUI::Show};
    int _coolTime = -1;
    bool _isSilence = false;
};
