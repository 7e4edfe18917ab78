/*
 * Setup stores what the slot holds and whether it is open, then draws the ground, icon and lock
 * marks from that; the later taps go by the stored values. A tap on an open slot goes to the
 * SkillPopup above it, which decides what to equip or empty. A tap on a slot for sale asks for
 * confirmation, and only the confirmed callback checks the gold and sends the purchase.
 */
#include "screens/character/skills/SkillEquipSlotUI.h"

#include "account/CrystalManager.h"
#include "account/EgoPlayer.h"
#include "account/heroes/SkillItem.h"
#include "data/battle/SkillDescriptor.h"
#include "data/economy/Prices.h"
#include "data/store/TableManager.h"
#include "engine/files/Localization.h"
#include "engine/ui/Label.h"
#include "engine/ui/Sprite.h"
#include "screens/character/skills/SKillInfoPopup.h"
#include "screens/character/skills/SkillLook.h"
#include "screens/character/skills/SkillPopup.h"
#include "shell/SceneManagerGame.h"
#include "shell/Tell.h"

using engine::Localized;

namespace {

REGISTER_COMPONENT(SkillEquipSlotUI);

// In gold. Whichever was tapped, it is the next one from the left that opens.
int PriceOfNextChainSlot() {
    return economy::ChainSlotPrice(TableManager::Instance(), EgoPlayer::Instance().ChainSlot());
}

}  // namespace

void SkillEquipSlotUI::Describe(engine::ClassInfo& as) {
    as.Method("OnClick", &SkillEquipSlotUI::OnClick).Method("OnLongPress", &SkillEquipSlotUI::OnLongPress);
}

void SkillEquipSlotUI::Setup(ItemSlot* slot, bool unlock, int limitLevel) {
    _slot = slot;
    _unlock = unlock;
    _limitLevel = limitLevel;

    const auto* item = slot ? dynamic_cast<const SkillItem*>(slot->Item().get()) : nullptr;
    const SkillDescriptor* skill = item ? item->SkillDesc() : nullptr;
    // A slot that still holds a skill is drawn with that skill even when it isn't open, so the
    // lock marks appear only on a slot without one.
    const bool locked = !unlock && !slot;
    auto& ground = *Host().Get<ui::Sprite>();
    if (skill)
        ground.SetName(IsAttack(*skill) ? "skill_slot_red" : "skill_slot_blue");
    else
        ground.SetName(locked ? "battle_skill_icon_silence" : "skill_slot_empty");
    Part<ui::Sprite>("Icon").SetName(skill ? skill->_iconName : "");
    Part("EquipSprite").SetActive(skill);
    Part("PurchaseButton").SetActive(locked && IsForSale());
    // The level mark and the purchase button exclude each other: with a limit of 20, a player at
    // level 15 sees the mark and one at level 20 the button. With a limit of 0 neither appears.
    Part("LimitLv").SetActive(locked && EgoPlayer::Instance().Level() < limitLevel);
    Part<ui::Label>("LimitLv/LimitLabel").SetText(Localized("CAPTION_LEVEL") + " " + std::to_string(limitLevel));
}

void SkillEquipSlotUI::SetHighLight(bool on) { Part("HighLight").SetActive(on && _unlock); }

bool SkillEquipSlotUI::IsForSale() const {
    // SkillPopup opens a first-row slot as soon as its level is reached, so one that is still shut
    // fails the level test here. Only chain slots can pass.
    return !_unlock && _limitLevel > 0 && EgoPlayer::Instance().Level() >= _limitLevel;
}

void SkillEquipSlotUI::OnClick() {
    if (_unlock) return Host().GetInParents<SkillPopup>()->EquipSkillSelectedSlot(std::stoi(Host().Tag()));
    if (!IsForSale()) return;
    SceneManagerGame::Instance()->ShowAlertPopup(
        {.title = Localized("UNLOCK_SKILL_SLOT"),
         .message = Localized("UNLOCK_SKILL_SLOT_DESC"),
         .confirmStr = Localized("CONFIRM"),
         .cancelStr = Localized("CANCEL"),
         .confirmCallback = engine::Bind(this, &SkillEquipSlotUI::OnClickUnlockSkillSlotButton),
         .needGold = PriceOfNextChainSlot()});
}

void SkillEquipSlotUI::OnLongPress() {
    if (_unlock && _slot) SKillInfoPopup::Open(_slot->Item());
}

void SkillEquipSlotUI::OnClickUnlockSkillSlotButton() {
    EgoPlayer& player = EgoPlayer::Instance();
    // The price is worked out again at confirmation, and the gold is compared with this value,
    // which is also the one sent.
    const int price = PriceOfNextChainSlot();
    if (player.Gold() < price) return Tell(Localized("NOT_ENOUGH_GOLD"));
    // The screen is held through a Ref and tested before use, while the success message is told
    // with or without it.
    const auto bought = [screen = engine::Ref<SkillPopup>(Host().GetInParents<SkillPopup>())] {
        if (screen) screen->Sync();
        Tell(Localized("UNLOCK_SKILL_SLOT_SUCCESS"));
    };
    player.CrystalMgr().SendToUnlockChainSlot(price, bought);
}
