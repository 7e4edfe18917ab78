/*
 * Shows a skill button and keeps it in step with the cooldown reported to it. Setup stores the
 * slot, the rarity flag and the callback in _bound, whose handler Show draws the whole button.
 * After that UpdateCoolTime changes the number and redraws the background only when the state
 * flips. Taps go to the callback, while the cancel button talks over the event bus.
 */
#include "screens/character/skills/SkillSlotUI.h"

#include "account/heroes/SkillItem.h"
#include "core/EventManager.h"
#include "data/battle/SkillDescriptor.h"
#include "engine/files/Localization.h"
#include "engine/ui/Label.h"
#include "engine/ui/Sprite.h"
#include "engine/ui/Tween.h"
#include "screens/character/skills/SKillInfoPopup.h"
#include "screens/character/skills/SkillLook.h"

namespace {

REGISTER_COMPONENT(SkillSlotUI);

constexpr Color READY{1, 1, 1, 1}, WAITING{0.35f, 0.35f, 0.35f, 1};

}  // namespace

void SkillSlotUI::Describe(engine::ClassInfo& as) {
    as.Method("OnClick", &SkillSlotUI::OnClick).Method("OnLongPress", &SkillSlotUI::OnLongPress);
    as.Method("OnClickCancelButton", &SkillSlotUI::OnClickCancelButton);
}

void SkillSlotUI::OnStart() { engine::Show(IconOverlay(), false); }

void SkillSlotUI::OnEnable() {
    EventManager::Instance().AddEventListener(SHOW_SKILL_CANCEL_BUTTON,
                                              engine::Bind(this, &SkillSlotUI::OnShowSkillCancelButton));
}

void SkillSlotUI::OnDisable() {
    EventManager::Instance().RemoveEventListener(SHOW_SKILL_CANCEL_BUTTON,
                                                 engine::Bind(this, &SkillSlotUI::OnShowSkillCancelButton));
}

void SkillSlotUI::Setup(ItemSlot* slot, bool showRarity, OnClickCallback callback) {
    // Reset so that a ban on the former skill isn't drawn on the new one.
    _isSilence = false;  // the next UpdateCoolTime tells
    _bound = Bound{slot, showRarity, std::move(callback)};
}

std::shared_ptr<SkillItem> SkillSlotUI::Item() const {
    return Slot() ? std::dynamic_pointer_cast<SkillItem>(Slot()->Item()) : nullptr;
}

const SkillDescriptor* SkillSlotUI::Desc() const {
    const auto item = Item();
    // Null covers a missing slot, an empty item and an item that isn't a skill, so the drawing
    // code needs just this one test.
    return item ? item->SkillDesc() : nullptr;
}

void SkillSlotUI::Show() {
    const auto item = Item();
    const SkillDescriptor* desc = Desc();
    auto& icon = Part<ui::Sprite>("Icon");
    icon.Host().SetActive(true);
    icon.SetName(desc ? desc->_iconName : "");

    const auto write = [this](std::string_view path, const std::string& text) {
        // A label that is missing or inactive is left alone, so a layout may do without the name
        // or the level.
        if (auto* label = Find<ui::Label>(path); label && label->Host().Active()) label->SetText(text);
    };
    write("NameLabel", desc ? engine::Localized("pcSkill_name_" + std::to_string(desc->_id)) : "");
    write("LevelLabel", desc ? "Lv." + std::to_string(item->Level()) : "");
    ShowBackground();
    ShowRarity();
}

void SkillSlotUI::ShowBackground() {
    // Ready means that there is a slot and no turns are left. A ban doesn't count here: it only
    // adds the silence mark below. The starting value of -1 counts as ready, so a button is drawn
    // ready until a cooldown is reported.
    const bool ready = IsActive();
    const SkillDescriptor* desc = Desc();
    // Without a slot the button is grey but shows no count, because there is nothing to wait for.
    Part("Icon/Cooltime").SetActive(!ready && Slot() && !Slot()->IsEmpty());
    Part<ui::Sprite>("Icon").SetColor(ready ? READY : WAITING);
    auto* button = Host().Get<ui::Sprite>();
    if (ready)
        button->SetName(desc && desc->_iconType == SkillDescriptor::SkillIconType::UTILITY
                            ? "battle_skill_icon_active"
                            : "battle_skill_icon_active_attack");
    else
        button->SetName("battle_skill_icon_deactive");
    // A ready slot without a skill keeps the decoration it had.
    if (desc || !ready) Part<ui::Sprite>("Deco").SetName(ready ? "battle_skill_bg_active" : "battle_skill_bg_deactive");

    Host().Get<ui::Tween>()->Play(ready);
    // Each redraw of the background also takes the cancel button away, until the next event asks
    // for it.
    engine::Show(Find("Icon/CancelButton"), false);
    Part("Icon/Silence").SetActive(_isSilence);
}

void SkillSlotUI::ShowRarity() {
    // The gauge lies beside this object under the same parent, and a layout without it is
    // accepted.
    engine::Object* rarity = Host().Parent()->Find("Rarity");
    if (!rarity) return;
    rarity->SetActive(_bound->showRarity);
    ShowRarityGauge(rarity->Part<ui::Sprite>("Gauge"), Desc());
}

void SkillSlotUI::UpdateCoolTime(int coolTime, bool isSilence) {
    if (coolTime != _coolTime) Part<ui::Label>("Icon/Cooltime/Label").SetText(std::to_string(coolTime));
    // From 3 turns to 2 only the number changes; from 1 to 0, or when the ban changes, the
    // background does too.
    const bool changes = (_coolTime > 0) != (coolTime > 0) || isSilence != _isSilence;
    _coolTime = coolTime;
    _isSilence = isSilence;
    // Before the start only the values are kept; ShowBackground reads them when Show runs.
    if (changes && Started()) ShowBackground();
}

void SkillSlotUI::OnClick() {
    // Before Setup there is no callback, so the tap is dropped.
    if (_bound) _bound->callback(&Host());
}

void SkillSlotUI::OnLongPress() { SKillInfoPopup::Open(Item()); }

void SkillSlotUI::OnClickCancelButton() {
    EventManager::Instance().DispatchEvent({SKILL_CANCEL_BUTTON_CLICKED});
    engine::Show(Find("Icon/CancelButton"), false);
}

void SkillSlotUI::OnShowSkillCancelButton(CustomEvent& event) {
    // Every enabled button hears this event. The one named in it shows its cancel button and the
    // others hide theirs, so at most one offers it. "gameObj" is read only if "enable" is true.
    const bool isMine = event.Get<bool>("enable") && event.Get<engine::Object*>("gameObj") == &Host();
    engine::Show(Find("Icon/CancelButton"), isMine);
}
