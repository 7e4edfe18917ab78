/*
 * Fills a panel about one item: its picture, name, kind and limits, and the switches for lock and
 * visibility. Both Setups lead to Show; one keeps a slot, the other has a bare record, and
 * whatever needs a real item asks Item() and falls back when there is none. A click changes the
 * slot first, then tells EgoPlayer, and then draws the switch and the owner again from the new
 * state.
 */
#include "screens/items/sheet/ItemInfoBar.h"

#include "account/EgoPlayer.h"
#include "account/items/EquippableItem.h"
#include "account/items/SpinelItem.h"
#include "account/items/StorageManager.h"
#include "data/economy/SpinelItemDescriptor.h"
#include "engine/files/Localization.h"
#include "engine/ui/Button.h"
#include "engine/ui/Label.h"
#include "screens/items/cells/ItemLook.h"
#include "shell/PopupBase.h"

using engine::Localized;
using ItemKind = ItemDescriptor::ItemKind;
using ItemType = ItemDescriptor::ItemType;

namespace {

REGISTER_COMPONENT(ItemInfoBar);

constexpr Color32 GEM_COST_COLOR{0xF0, 0xEC, 0xB1, 0xFF};
// The class label moves to the lower value to make room for the visibility switch.
constexpr float CLASS_X = 202, CLASS_X_BESIDE_SWITCH = 142;

Color LimitColor(bool met) { return met ? Color{} : Color(ItemDescriptor::NEGATIVE_COLOR); }

// "4", or "3~6" before the gem is made.
std::string LoadOf(const SpinelItem& gem) {
    const int min = gem.SpinelDesc()->_minOptionCost, max = gem.SpinelDesc()->_maxOptionCost;
    // Only a temporary gem whose bounds differ gets a range; with bounds of 4 and 4 its own cost
    // is printed.
    if (!gem.IsTemporary() || min >= max) return std::to_string(gem.OptionCost());
    return std::to_string(min) + "~" + std::to_string(max);
}

}  // namespace

void ItemInfoBar::Describe(engine::ClassInfo& as) {
    as.Method("OnClickLockButton", &ItemInfoBar::OnClickLockButton);
    as.Method("OnClickVisibleButton", &ItemInfoBar::OnClickVisibleButton);
}

void ItemInfoBar::Setup(ItemSlot* slot, PopupBase* owner) {
    _slot = slot;
    _owner = owner;
    // An empty slot draws nothing, so the bar keeps showing what it had before.
    if (Item()) Show(*Item()->Desc(), slot->Count());
}

void ItemInfoBar::Setup(const ItemDescriptor& desc, int itemCount) {
    // The old slot must go before Show, or the name, the gem's cost and the switches would still
    // come from the last item.
    _slot = nullptr;
    _owner = nullptr;
    Show(desc, itemCount);
}

void ItemInfoBar::Show(const ItemDescriptor& desc, int itemCount) {
    ShowItemPicture(Part("Item"), desc);
    ShowStackCount(Find<ui::Label>("Item/CountLabel"), itemCount);

    ShowLine("TitleLabel", InRarityColor(desc, Item() ? NameWithLevel(*Item()) : Localized(desc.GetLocalNameKey())));

    std::string kind = KindOfRarity(EnumName(desc._kind), desc._rarity);
    if (desc._type == ItemType::AVATAR) kind += " " + Localized("COSTUME");
    ShowLine("SubTypeLabel", InRarityColor(desc, kind));

    ShowLimits(desc);
    InvalidateLock();
    InvalidateVisible();
}

void ItemInfoBar::ShowLimits(const ItemDescriptor& desc) {
    // Equipment and costumes use the two labels for level and class; for the rest the first holds
    // a gem's cost, and the second is blank.
    if (desc._type == ItemType::EQUIPPABLE || desc._type == ItemType::AVATAR) {
        const EgoPlayer& player = EgoPlayer::Instance();
        ShowLine("LimitLevelLabel", Localized("EQUIPPABLE_LEVEL") + " " + std::to_string(desc._limitLevel),
                 LimitColor(player.Level() >= desc._limitLevel));
        // Without a current character there is no class to compare, so the limit counts as met.
        const ActorClass limit = desc._limitClass;
        ShowLine("ClassTypeLabel", Localized(EnumName(limit)),
                 LimitColor(limit == ActorClass::ALL || !player.Current() || limit == player.CurrentClass()));
        return;
    }
    // The cast gives none for a mere record or for an item that isn't a gem. The line is then
    // written empty, so that no text of an earlier item stays in it.
    const auto gem = std::dynamic_pointer_cast<SpinelItem>(Item());
    ShowLine("LimitLevelLabel", gem ? Localized("CAPTION_COST") + " " + LoadOf(*gem) : "", GEM_COST_COLOR);
    ShowLine("ClassTypeLabel", "");
}

void ItemInfoBar::ShowLine(std::string_view label, std::string_view text, Color color) {
    auto& line = Part<ui::Label>(label);
    line.SetText(text);
    line.SetColor(color);
}

// The switches

// What lies in a shop, or is a mere picture, isn't the player's to mark.
bool ItemInfoBar::IsOwnEquipment() const {
    if (!Item() || Item()->Desc()->_type != ItemType::EQUIPPABLE) return false;
    const EgoPlayer& player = EgoPlayer::Instance();
    // Looked up by id, so it doesn't matter which slot the bar was given.
    return player.FindSlot(Item()->Id()) || player.Storage().Default().FindSlot(Item()->Id());
}

void ItemInfoBar::InvalidateLock() {
    ShowSwitch("BtnLock", IsOwnEquipment(), Item() && Item()->IsLocked() ? "btn_lock_item_on" : "btn_lock_item_off");
}

void ItemInfoBar::InvalidateVisible() {
    // A template without this switch leaves the class label where it is.
    if (!Find("BtnVisible")) return;
    // UNKNOWN stands for whatever isn't the player's own equipment, so a cape in a shop gets no
    // switch.
    const ItemKind kind = IsOwnEquipment() ? Item()->Desc()->_kind : ItemKind::UNKNOWN;
    const bool canHide = kind == ItemKind::CAPE || kind == ItemKind::UTILITY;
    engine::Object& classLabel = Part("ClassTypeLabel");
    classLabel.SetLocalPosition({canHide ? CLASS_X_BESIDE_SWITCH : CLASS_X, classLabel.LocalPosition().y, 0});
    ShowSwitch("BtnVisible", canHide, canHide && Item()->IsVisible() ? "btn_lock_visible_on" : "btn_lock_visible_off");
}

void ItemInfoBar::ShowSwitch(std::string_view button, bool offered, const char* sprite) {
    auto* found = Find<ui::Button>(button);
    if (!found) return;
    found->Host().SetActive(offered);
    found->SetNormalSprite(sprite);
}

void ItemInfoBar::OnClickLockButton() {
    if (!Item()) return;
    _slot->Lock(!Item()->IsLocked());
    EgoPlayer::Instance().UpdateLockState();
    // Reads the lock back from the item, and so has to follow the change.
    InvalidateLock();
    if (_owner) _owner->Sync();
}

void ItemInfoBar::OnClickVisibleButton() {
    const auto piece = std::dynamic_pointer_cast<EquippableItem>(Item());
    if (!piece) return;
    // The change is made inside ReworkEquipment, which must run it before returning, since it
    // holds the local piece by reference.
    EgoPlayer::Instance().ReworkEquipment(piece, [&] { _slot->SetVisible(!piece->IsVisible()); });
    EgoPlayer::Instance().UpdateVisibleState();
    InvalidateVisible();
    if (_owner) _owner->Sync();
}
