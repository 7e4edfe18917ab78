/*
 * Draws one cell of an item grid and turns touches on it into a selection or a sheet. The Setup
 * overloads all end in Show, which stores the content and then calls the virtual Setup_Common, so
 * derived cells can add to the drawing or replace it. A cell may stand for a real slot, for a bare
 * descriptor or for money; just the first of these has an item that can be locked or selected.
 * Choosing goes through the manager, which may refuse, and which SelectSlot tells about the
 * outcome. The mode of the manager and the use of the storage change what a tap does and how it
 * looks.
 */
#include "screens/items/cells/ItemSlotUI.h"

#include <algorithm>

#include "account/EgoPlayer.h"
#include "account/items/EquippableItem.h"
#include "account/items/StorageManager.h"
#include "core/EngineHelper.h"
#include "core/ResourceManager.h"
#include "data/economy/EquippableItemDescriptor.h"
#include "data/economy/UsableItemDescriptor.h"
#include "engine/files/Localization.h"
#include "engine/ui/Label.h"
#include "engine/ui/Layout.h"
#include "engine/ui/Sprite.h"
#include "screens/items/cells/ItemLook.h"
#include "screens/items/sheet/ItemPopup.h"

namespace {

REGISTER_COMPONENT(ItemSlotUI);
REGISTER_COMPONENT(ShopItemSlotUI);

constexpr std::string_view NOT_USABLE = "slot_item_stat_notuse";

bool InStorage() { return EgoPlayer::Instance().Storage().Using; }

bool IsKnownRecipe(const ItemDescriptor& item) {
    const auto* recipe = dynamic_cast<const UsableItemDescriptor*>(&item);
    // A crafting id of 0 is no recipe to look for, so such an item is not taken as known.
    return recipe && recipe->_type == ItemDescriptor::ItemType::RECIPE && recipe->_craftingId != 0 &&
           std::ranges::count(EgoPlayer::Instance().Recipes(), recipe->_craftingId) > 0;
}

}  // namespace

ItemSlotUI* ItemSlotUI::Create(engine::Object& parent, std::string_view slotRes) {
    engine::Object* cell = ResourceManager::Create(slotRes, &parent);
    if (!cell) return nullptr;
    // Lays the grid out again, so that the new cell gets its place at once.
    if (auto* grid = parent.Get<ui::Grid>()) grid->Reposition();
    return cell->Get<ItemSlotUI>();
}

// What it shows

void ItemSlotUI::Setup(ItemSlot* target, bool useCustomOverlay) {
    const auto item = target ? target->Item() : nullptr;
    // An empty slot is still remembered, so the cell can be drawn again once something lies in it.
    Show(Type::ITEM, target, item ? item->Desc() : nullptr, item ? target->Count() : 0, useCustomOverlay);
}

void ItemSlotUI::Setup(const ItemDescriptor& desc, int stackCount, bool useCustomOverlay) {
    Show(Type::ITEM, nullptr, &desc, stackCount, useCustomOverlay);
}

void ItemSlotUI::Setup(Type type, int stackCount) { Show(type, nullptr, nullptr, stackCount, false); }

void ItemSlotUI::Show(Type type, ItemSlot* slot, const ItemDescriptor* desc, int stackCount, bool useCustomOverlay) {
    _type = type;
    _slot = slot;
    _desc = desc;
    _stackCount = stackCount;
    _useCustomOverlay = useCustomOverlay;
    // Must come after the fields above, as the overrides read them.
    Setup_Common();
}

void ItemSlotUI::Setup_Common() {
    auto* icon = Find<ui::Sprite>("Icon");
    if (!icon) return;  // a row around another cell
    // Money has no descriptor but does have an icon, so only an empty ITEM cell hides it.
    icon->Host().SetActive(_desc || _type != Type::ITEM);
    if (_desc) {
        ShowItemPicture(Host(), *_desc);
    } else {
        if (auto* frame = Host().Get<ui::Sprite>()) frame->SetName("borderempty_01");
        if (auto* cover = Find<ui::Sprite>("Cover")) cover->SetName("coverempty_01");
        if (_type != Type::ITEM) icon->SetName(_type == Type::GOLD ? "icon_money_gold_64" : "icon_money_crystal_64");
        engine::Show(Find("IconType"), false);
    }
    // With a custom overlay the caller's own picture is left alone, but only while there is an
    // item; an emptied cell is reset here.
    if (auto* overlay = Find<ui::Sprite>("Icon/Overlay"); overlay && !(_desc && _useCustomOverlay)) {
        const std::string_view restriction = Restriction();
        overlay->Host().SetActive(!restriction.empty());
        overlay->SetName(std::string(restriction.empty() ? NOT_USABLE : restriction));
    }
    if (auto* name = Find<ui::Label>("NameLabel"))
        name->SetText(_desc ? engine::Localized(_desc->GetLocalNameKey()) : "");
    SetItemCount(_stackCount);
    ShowLock();
    // "Icon/UnderCover" is not in this list, since ShowLock has just set it for a locked item.
    for (const char* layer : {"Icon/Check", "Icon/Block", "StorageSelect"}) engine::Show(Find(layer), false);
}

std::string_view ItemSlotUI::Restriction() const {
    const EgoPlayer& player = EgoPlayer::Instance();
    // Without a current hero there is no class or level to compare, so nothing is marked.
    if (!_desc || !player.Current()) return {};
    // The reasons are tried in order, and the first one found gives the picture: missing sockets,
    // wrong class, then a level too low or a recipe already known.
    if (LacksSockets()) return NOT_USABLE;
    const ActorClass limit = _desc->_limitClass;
    if (limit != ActorClass::ALL && limit != player.CurrentClass()) {
        if (limit == ActorClass::FIGHTER) return "slot_item_stat_knight";
        return limit == ActorClass::ARCHER ? "slot_item_stat_archer" : NOT_USABLE;
    }
    // The limit itself is enough: for an item of level 20, a hero of 19 sees the mark and one of
    // 20 doesn't.
    return player.Level() < _desc->_limitLevel || IsKnownRecipe(*_desc) ? NOT_USABLE : std::string_view();
}

bool ItemSlotUI::LacksSockets() const {
    // Matters in one mode only, and for a cell with a real item; elsewhere the same piece is shown
    // as usual.
    if (!Item() || !_manager || _manager->Mode() != OpenMode::SPINEL_ENCHANT) return false;
    const auto* equipment = dynamic_cast<const EquippableItemDescriptor*>(Item()->Desc());
    return !equipment || equipment->_optionCost <= 0;
}

void ItemSlotUI::ShowLock() {
    for (const char* layer : {"Icon/Lock", "Icon/UnderCover"}) engine::Show(Find(layer), Item() && Item()->IsLocked());
}

void ItemSlotUI::Lock(bool isLocked) {
    if (!_slot) return;
    _slot->Lock(isLocked);
    ShowLock();
}

// What can be enhanced lies alone, so its level has the place of the count.
void ItemSlotUI::SetItemCount(int count) {
    auto* label = Find<ui::Label>("Icon/CountLabel");
    ShowStackCount(label, count);
    // Without a label the level counts as 0, so the return below also protects the two lines that
    // use the label.
    const int level = label && Item() ? EnhanceLevelOf(*Item()) : 0;
    if (level == 0) return;
    label->Host().SetActive(true);
    label->SetText("+" + std::to_string(level));
}

void ItemSlotUI::SetNewIcon(bool isNew) { engine::Show(Find("Icon/NewIcon"), isNew); }

void ItemSlotUI::AdjustDepth(int depth) { EngineHelper::AdjustDepth(Host(), depth); }

// Choosing

void ItemSlotUI::SetMultiSelectMode(bool enable, MultiSelectType selectType) {
    _multiSelectMode = enable;
    _multiSelectType = selectType;
    // Entering or leaving the mode forgets the choice, but the marks on the cell stay until Select
    // or Setup_Common redraws them.
    _isSelected = false;
}

void ItemSlotUI::Select(bool isSelected, int) {
    _isSelected = isSelected;
    if (InStorage()) return engine::Show(Find("StorageSelect"), isSelected);
    // Lock and selection share this shade, so a locked item keeps it when the selection is taken
    // back.
    engine::Show(Find("Icon/UnderCover"), isSelected || (Item() && Item()->IsLocked()));
    engine::Show(Find("Icon/Check"), isSelected);
}

void ItemSlotUI::SelectSlot(int count) {
    // A count of 0 means taking the selection back. The cell changes first, so the manager already
    // finds it in its new state.
    Select(count > 0, count);
    if (_manager) _manager->SelectSlot(*this, count);
}

void ItemSlotUI::CheckAndSelectSlot(int count) {
    if (_manager && _manager->CanSelectSlot(*this, count)) SelectSlot(count);
}

// What was locked after it was chosen can still be taken back.
void ItemSlotUI::ToggleSelection() {
    // Taking back is tried before the lock is looked at, and needs no consent from the manager.
    // The caller must have made sure of a manager and an item, as OnClick does.
    if (_isSelected) return SelectSlot(0);
    if (Item()->IsLocked() && !InStorage()) return;
    // The manager is asked about one piece, yet the whole stack is then chosen: a slot with 12
    // potions is selected with 12.
    if (_manager->CanSelectSlot(*this, 1)) SelectSlot(_slot->Count());
}

// Touches

void ItemSlotUI::OnClick() {
    if (!_manager || !Item()) {
        // A cell without a manager, or with a bare descriptor, has nothing to act on, so a tap
        // merely informs.
        OnLongPress();
        return;
    }
    if (LacksSockets()) return;
    // A forced callback goes before multiple selection, except when enchanting with spinels, where
    // the tap takes the usual ways.
    if (ForcedCallback && _manager->Mode() != OpenMode::SPINEL_ENCHANT) {
        ShowForcedSheet();
    } else if (_multiSelectMode) {
        ToggleSelection();
    } else {
        _manager->ShowSlotPopup(this, false);
    }
}

bool ItemSlotUI::OnLongPress() {
    ItemPopup* sheet = IsAssigned() ? ItemPopup::Open() : nullptr;
    if (sheet && Item())
        sheet->Setup(*this, nullptr, OpenMode::INFORMATION);
    else if (sheet)
        sheet->Setup(*_desc, 1, OpenMode::NONE);
    return true;
}

void ItemSlotUI::ShowForcedSheet() {
    // The manager is asked before the sheet is opened, so a refused item opens none.
    ItemPopup* sheet = _manager->CanSelectSlot(*this, 1) ? ItemPopup::Open() : nullptr;
    if (!sheet) return;
    sheet->Setup(*this, _manager, ForcedOpenMode);
    sheet->SuccessCallback = ForcedCallback;
}

// ShopItemSlotUI

void ShopItemSlotUI::Setup_Common() {
    ItemSlotUI::Setup_Common();
    auto* label = Find<ui::Label>("PriceLabel");
    if (!label) return;
    // An emptied cell hides its price, which would otherwise remain from the goods shown before.
    label->Host().SetActive(_desc);
    if (_desc) ShowPrice(*label, Price::Of(*_desc));
}
