/*
 * Lets the player pick one piece as material, and some dust, and sends an attempt to enhance the
 * piece in _enhanceSlot. Sync redraws the page and, through RefreshState, works out the chances
 * and the price. EnhanceItem later sends those stored numbers, so a change to the material or the
 * dust has to be followed by a Sync. OnClickEnhance checks and may ask first; the reply then
 * starts PlayEffect, which hides the outcome until its end and opens ItemEnhanceResultPopup.
 * _enhancing is set from the request until then and keeps a second attempt out.
 */
#include "screens/items/workshop/ItemEnhancePopup.h"

#include <cmath>

#include "account/EgoPlayer.h"
#include "account/items/EquippableItem.h"
#include "account/items/InventoryManager.h"
#include "core/JsonHelper.h"
#include "data/economy/ConsumableItemDescriptor.h"
#include "data/economy/EnhancedGear.h"
#include "data/economy/EquippableItemDescriptor.h"
#include "engine/base/Parse.h"
#include "engine/files/Localization.h"
#include "engine/ui/Label.h"
#include "engine/ui/Sprite.h"
#include "screens/ActionEffect.h"
#include "screens/items/bag/BagActions.h"
#include "screens/items/cells/ItemLook.h"
#include "screens/items/dialogs/ItemCountPopup.h"
#include "shell/OpenPopup.h"
#include "shell/SceneManagerBase.h"

using engine::Localized;
using engine::NumberText;

namespace {

REGISTER_COMPONENT(ItemEnhancePopup);
REGISTER_COMPONENT(ItemEnhanceResultPopup);

// Type and id together name the dust; Show creates it by them and ShowMaterials counts it by them.
constexpr auto CASH_MATERIAL_TYPE = ItemDescriptor::ItemType::MATERIAL;
constexpr int CASH_MATERIAL_ID = 50001;

// Null for no slot, for an empty one and for anything that is not equipment, so callers need a
// single test.
std::shared_ptr<EquippableItem> EquipmentIn(const ItemSlot* slot) {
    return slot ? std::dynamic_pointer_cast<EquippableItem>(slot->Item()) : nullptr;
}

// Rounds to a tenth of a percent: 0.1234 becomes 123.4, then 123, then 12.3.
std::string Percent(float chance) { return NumberText(std::round(chance * 1000) / 10) + "%"; }

// The numbers that a forge can change.
using Stats = OrderedMap<ActorParameterType, float>;
// Leans on the order of the enum: whatever stands after Defense is left out, so a parameter put in
// before it would show up in ShowStats. Several influences of one type add up.
Stats StatsOf(const Influence::List& influences) {
    Stats stats;
    for (const auto& influence : influences)
        if (influence->_parameterType <= ActorParameterType::Defense)
            stats[influence->_parameterType] += influence->_bendingValue;
    return stats;
}

}  // namespace

void ItemEnhancePopup::Describe(engine::ClassInfo& as) {
    WorkbenchPopup::Describe(as);
    as.Method("OnClickCashItemButton", &ItemEnhancePopup::OnClickCashItemButton);
    as.Method("OnClickEnhance", &ItemEnhancePopup::OnClickEnhance);
}

// What it shows

void ItemEnhancePopup::Show() {
    for (const char* cell : {"Background/EnhanceItemSlot", "Background/Material/Slots/MaterialSlot"})
        Part<ItemSlotUI>(cell).SetManager(this);
    // The count of 1 is a placeholder. ShowMaterials, called by Sync below, puts in what the
    // player really owns.
    _cashSlot.SetItem(ItemBase::CreateItem(0, CASH_MATERIAL_TYPE, CASH_MATERIAL_ID), 1);
    OpenBag(EgoPlayer::Instance().DefaultBag());
    UpdateProgress(0);
    Sync();
}

// Looked up through the slot each time and not kept, so the page follows what the slot holds. Null
// before Setup, or when the slot holds no equipment.
std::shared_ptr<EquippableItem> ItemEnhancePopup::TargetItem() const {
    return _enhanceSlot ? EquipmentIn(*_enhanceSlot) : nullptr;
}

// The first entry is enough, as SelectSlot empties the choice before it adds one.
ItemSlot* ItemEnhancePopup::MaterialSlot() const {
    return _multiSelectDict.empty() ? nullptr : _multiSelectDict.begin()->first;
}

// Less strict than CanSelectSlot: a piece of too low a rarity counts as suitable here and is
// refused when it is picked.
bool ItemEnhancePopup::IsSuitable(const ItemSlot& slot) const { return &slot != *_enhanceSlot && EquipmentIn(&slot); }

void ItemEnhancePopup::Sync() {
    const auto target = TargetItem();
    if (!_itemBag || !target) return;
    Part<ItemSlotUI>("Background/EnhanceItemSlot").Setup(*_enhanceSlot);
    Text("Background/InfoBackground/NameLabel", InRarityColor(*target->Desc(), NameWithLevel(*target)));
    // The order matters: ShowMaterials renews the dust stack before RefreshState reads it, and
    // RefreshState sets the _enhanceLevel that ShowStats shows.
    ShowMaterials();
    ShowBag();
    RefreshState();
    ShowStats();
}

void ItemEnhancePopup::ShowMaterials() {
    const auto material = EquipmentIn(MaterialSlot());
    Part<ItemSlotUI>("Background/Material/Slots/MaterialSlot").Setup(MaterialSlot());
    Text("Background/Material/Slots/MaterialSlot/ItemNameLabel", material ? NameWithLevel(*material) : "");

    int owned = 0;
    // The number comes back through owned. The cell's stack takes that, while the amount label
    // below shows how much of it is to be used.
    EgoPlayer::Instance().HasItemLikeServer(CASH_MATERIAL_ID, CASH_MATERIAL_TYPE, 0, owned, false);
    _cashSlot.SetCount(owned);
    auto& cash = Part<ItemSlotUI>("Background/Material/Slots/CashMaterialSlot");
    cash.Setup(&_cashSlot);
    cash.Part<ui::Label>("ItemNameLabel").SetText(cash.Desc() ? Localized(cash.Desc()->GetLocalNameKey()) : "");
    cash.Part<ui::Label>("ItemAmountLabel").SetText("x" + std::to_string(_cashMaterialCount));
}

// The chance, the levels and the price.
void ItemEnhancePopup::RefreshState() {
    const auto target = TargetItem(), material = EquipmentIn(MaterialSlot());
    _enhanceLevel = 1;
    std::string chance;
    // With no material the two chances keep their old values. Nothing reads them then: the risk
    // label asks for a material first, and OnClickEnhance refuses.
    if (material) {
        _materialProb = target->GetEnhanceProb(*material, _enhanceLevel);
        // The extra chance is the material's own bonus plus that of the dust. A bonus of 0.05 and
        // 2 dust at 0.1 give 0.25; with a material chance of 0.35 the label reads 35% (+25%).
        _additionalProb = material->Gear().BonusAsMaterial();
        if (const auto dust = std::dynamic_pointer_cast<ConsumableItem>(_cashSlot.Item()))
            _additionalProb += dust->ConsumableDesc()->_enhanceUpProb * static_cast<float>(_cashMaterialCount);

        chance = "+" + std::to_string(_enhanceLevel) + " " + Localized("SUCCESS_PROB") + " " + Percent(_materialProb);
        if (_additionalProb > 0) chance += " [657EC0](+" + Percent(_additionalProb) + ")[-]";
    }
    Text("Background/ProbLabel", chance);
    // The example above adds up to 0.6, so the risk shows; from 1 on it does not.
    Part("Background/RiskLabel").SetActive(material && _materialProb + _additionalProb < 1);
    Part("Background/HintLabel").SetActive(!material && target->CanItemEnhance());
    _enhanceGold = target->Gear().Next(_enhanceLevel, &EquipEnhanceDescriptor::_needGold);
    Part("Background/Coin").SetActive(target->CanItemEnhance());
    Text("Background/EnhanceGoldLabel", target->CanItemEnhance() ? std::to_string(_enhanceGold) : "");
}

// What the piece does now, and after a success.
void ItemEnhancePopup::ShowStats() {
    using enum ActorParameterType;
    using Row = EquipEnhanceDescriptor;
    const auto target = TargetItem();
    Stats own = StatsOf(target->Influences());
    const Stats bonus = StatsOf(target->EnhanceInfluences());
    // Adds the piece's own value, what earlier enhancement gave and what the next levels bring.
    // With 10 + 2 + 1 for the lower end and 14 + 3 + 2 for the upper, attack reads 13~19.
    const auto number = [&](ActorParameterType type, int Row::*column, int levels) {
        return NumberText(own.Get(type) + bonus.Get(type) + target->Gear().Next(levels, column));
    };
    const auto attack = [&](int levels) {
        return Localized("Attack") + " " + number(AttackMin, &Row::_atkMin, levels) + "~" +
               number(AttackMax, &Row::_atkMax, levels);
    };
    const auto defense = [&](int levels) {
        return Localized("Defense") + " " + number(Defense, &Row::_defense, levels);
    };

    std::string now, enhanced;
    // A piece that can go no further, or has none of these stats, shows just the name of its part.
    // Clearing own keeps the loop below from adding to that.
    if (!target->CanItemEnhance() || own.empty()) {
        now = Localized(EnumName(target->EquipDesc()->_part));
        own.clear();
    } else if (own.Has(AttackMin) && own.Has(AttackMax)) {
        // What has its own text is removed from own, or the loop below would list it a second
        // time. If neither branch applies, enhanced stays empty and the arrow is hidden.
        now = attack(0);
        enhanced = attack(_enhanceLevel);
        own.Remove(AttackMin);
        own.Remove(AttackMax);
    } else if (own.Has(Defense)) {
        now = defense(0);
        enhanced = defense(_enhanceLevel);
        own.Remove(Defense);
    }
    for (const auto& [type, value] : own) now += Localized(EnumName(type)) + "[F12B11]+" + NumberText(value) + "[-]";
    Text("Background/InfoBackground/InfoLabel", now);
    Text("Background/InfoBackground/EnhancedLabel", enhanced);
    Part("Background/InfoBackground/Arrow").SetActive(!enhanced.empty());
}

// It rises from both materials, turns, and closes in on the piece.
void ItemEnhancePopup::UpdateProgress(float percent) {
    constexpr float corner = 60, fullWidth = 162, fullHeight = 300;
    // The first 60 percent fill the lower bars, the rest the upper ones. At 30 the lower bars are
    // 150 high and the upper ones hidden; at 80 the lower are full at 300 and the upper 20 / 40 *
    // 162 = 81 wide.
    percent = std::min(percent, 100.f);
    for (const char* path : {"Background/ProbBarBL/Bar", "Background/ProbBarBR/Bar"})
        Part<ui::Sprite>(path).SetHeight(std::trunc(std::min(percent, corner) / corner * fullHeight));
    for (const char* path : {"Background/ProbBarUL/Bar", "Background/ProbBarUR/Bar"}) {
        Part(path).SetActive(percent > corner);
        if (percent > corner)
            Part<ui::Sprite>(path).SetWidth(std::trunc((percent - corner) / (100 - corner) * fullWidth));
    }
}

// Choosing

bool ItemEnhancePopup::CanSelectSlot(ItemSlotUI& target, int) {
    // A cell that is already chosen passes without the checks. The others need a target piece,
    // which is dereferenced below.
    if (target.IsSelected()) return true;
    const auto item = TargetItem(), material = EquipmentIn(target.Slot());
    if (!item->CanItemEnhance()) return Refuse("NO_MORE_ENHANCE");
    if (!material) return Refuse("NEED_EQUIP_OR_MATERIAL_ITEM");
    if (material == item) return Refuse("CANNOT_SELECT_SAME_ITEM");
    // Equal rarity will do; only a lower one is refused.
    if (material->Desc()->_rarity < item->Desc()->_rarity) return Refuse("REQUIRE_OVER_RARITY");
    return true;
}

void ItemEnhancePopup::SelectSlot(ItemSlotUI& target, int count) {
    // PlayEffect leaves the gauge full, so the next choice has to empty it.
    UpdateProgress(0);
    _multiSelectDict.clear();  // one at a time
    WorkbenchPopup::SelectSlot(target, count);
    Sync();
}

void ItemEnhancePopup::OnClickCashItemButton() {
    if (_cashSlot.Count() == 0) {
        Refuse("ITEM_ENHANCE_NO_CASH_MATERIAL");
        return;
    }
    const auto chosen = [this](int count) {
        _cashMaterialCount = count;
        Sync();
    };
    // The limit is the smaller of the stack and MAX_CASH_MATERIAL_SIZE: 7 owned allow 4, 2 owned
    // allow 2. Zero is accepted so that the player can take the dust back.
    Manager()->ShowItemCountPopup({.slot = &_cashSlot,
                                   .count = _cashMaterialCount,
                                   .maxCount = std::min(_cashSlot.Count(), MAX_CASH_MATERIAL_SIZE),
                                   .confirmCallback = engine::Bind(this, chosen),
                                   .selectType = ItemSlotUI::MultiSelectType::ENHANCE,
                                   .canBeZero = true});
}

// The attempt

void ItemEnhancePopup::OnClickEnhance() {
    // The first check that fails decides what the player hears. Gems in the material end the
    // attempt, while a precious one merely needs a yes. As _enhancing is set in EnhanceItem,
    // declining that question leaves the button working.
    if (_enhancing || DropLockedChoices()) return;
    const auto material = EquipmentIn(MaterialSlot());
    if (!material) {
        Refuse("ITEM_ENHANCE_NEED_MATERIAL_ITEM");
    } else if (EgoPlayer::Instance().Gold() < _enhanceGold) {
        Refuse("NOT_ENOUGH_GOLD");
        Close();
    } else if (HasGems(*material)) {
        Manager()->ShowMessage(GemsAreIn(*material));
    } else if (IsPrecious(*material)) {
        AskAboutPrecious(*Manager(), engine::Bind(this, &ItemEnhancePopup::EnhanceItem));
    } else {
        EnhanceItem();
    }
}

void ItemEnhancePopup::EnhanceItem() {
    _enhancing = true;
    const auto enhanced = [this] { Run(PlayEffect(true)); };
    // This handler gets two kinds of reply. A successful one means that the attempt took place and
    // was lost, so the effect plays; any other leaves the choice as it was and frees the button.
    const auto failed = [this](const Json& reply) {
        if (JsonHelper::IsSuccess(reply))
            Run(PlayEffect(false));
        else
            _enhancing = false;  // refused: nothing has happened
    };
    EgoPlayer::Instance().Inven().SendToEnhanceItem({.targetItem = TargetItem(),
                                                     .targetProb = _materialProb,
                                                     .enhanceLevel = _enhanceLevel,
                                                     .needGold = _enhanceGold,
                                                     .mtrlItemSlotMap = _multiSelectDict,
                                                     .cashMtrlItem = _cashSlot.Item().get(),
                                                     .selectedCashMtrlCount = _cashMaterialCount,
                                                     .additionalProb = _additionalProb},
                                                    engine::Bind(this, enhanced), engine::Bind(this, failed));
}

// The screen stays as it was until the end, and so keeps the secret.
engine::Routine ItemEnhancePopup::PlayEffect(bool success) {
    // Both are spent, whatever the outcome. There is no Sync yet, because redrawing now would show
    // the new level too early.
    _multiSelectDict.clear();
    _cashMaterialCount = 0;
    const engine::Ref<ActionEffect> effect = ActionEffect::Begin(Host());
    effect->Show("ui_enhance_process", Part("Background/EnhanceItemSlot"));
    // Both outcomes take one second up to the gauge, 0 + 1 or 0.5 + 0.5, so the wait gives nothing
    // away.
    if (!success) co_await engine::Seconds(0.5f);
    effect->Play(success ? "Enhansucc" : "Enhanfail");
    co_await engine::Seconds(success ? 1 : 0.5f);

    constexpr float step = 3;
    // Steps through 3, 6 and so on to 99, one a frame, which makes 33 frames. As 100 is not a
    // multiple of 3, it is set after the loop.
    for (float percent = step; percent < 100; percent += step) {
        UpdateProgress(percent);
        co_await engine::NextFrame();
    }
    UpdateProgress(100);
    effect->Show(success ? "ui_enhance_success" : "ui_enhance_fail", Part("Background/EnhanceItemSlot"));
    co_await engine::Seconds(success ? 1 : 1.5f);

    if (success) effect->Play("itemlevelup_result");
    effect->End();
    OpenPopupWith<ItemEnhanceResultPopup>({}, "ItemEnhanceResultPopup", success, *TargetItem());
    _enhancing = false;
    Sync();
}

// ItemEnhanceResultPopup

void ItemEnhanceResultPopup::Setup(bool success, const EquippableItem& targetItem) {
    // Name and level are read from the piece as it is now, so this has to be called after the
    // reply has been dealt with.
    const ItemDescriptor& desc = *targetItem.Desc();
    Text("Background/panel/TitleLabel", Localized(success ? "ITEM_ENHANCE_SUCCESS" : "ITEM_ENHANCE_FAIL"));
    Text("Background/panel/Label", InRarityColor(desc, NameWithLevel(targetItem)));
    Part("Background/panel/FailLabel").SetActive(!success);
    ShowItemPicture(Part("Background/panel/Item"), desc);
    Part("Background/panel/Shine").SetActive(success);
}
