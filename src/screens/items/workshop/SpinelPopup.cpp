/*
 * Shows the gems set in one piece of equipment beside those in the normal bag, and moves them
 * between the two. A click on a bag cell leads to OnClickSpinelAttach, where CanAttach applies the
 * rules; the button of a socket row leads to OnClickSpinelDetach, which asks first and then calls
 * Detach. Both send a request and pass Sync as the callback, so the page is redrawn from the
 * account and not changed by hand. Sync does nothing until there is both a bag and a piece.
 */
#include "screens/items/workshop/SpinelPopup.h"

#include <algorithm>

#include "account/EgoPlayer.h"
#include "account/items/EquippableItem.h"
#include "account/items/InventoryManager.h"
#include "account/items/SpinelItem.h"
#include "core/ResourceManager.h"
#include "data/battle/PassiveSkill.h"
#include "data/economy/SpinelItemDescriptor.h"
#include "engine/files/Localization.h"
#include "engine/ui/Label.h"
#include "engine/ui/Layout.h"
#include "engine/ui/Sprite.h"
#include "screens/items/cells/ItemLook.h"
#include "screens/items/cells/ItemSlotUI.h"
#include "shell/SceneManagerBase.h"

using engine::Localized;

namespace {

REGISTER_COMPONENT(SpinelPopup);
REGISTER_COMPONENT(SpinelSlot);

std::shared_ptr<SpinelItem> GemIn(const ItemSlot* slot) {
    return slot ? std::dynamic_pointer_cast<SpinelItem>(slot->Item()) : nullptr;
}

}  // namespace

// SpinelSlot

void SpinelSlot::Describe(engine::ClassInfo& as) { as.Method("OnClickDetachButton", &SpinelSlot::OnClickDetachButton); }

// Null stands for an empty socket: the parts of a gem are hidden and the empty label shown. The
// parts are switched before the return, so a row that held a gem is cleared too.
void SpinelSlot::Setup(std::shared_ptr<SpinelItem> spinelItem) {
    _item = std::move(spinelItem);
    for (const char* part : {"SpriteSpinel", "CostSprite", "CostLabel", "DescLabel", "RemoveButton"})
        Part(part).SetActive(_item != nullptr);
    Part("EmptyLabel").SetActive(!_item);
    if (!_item) return;
    Part<ui::Sprite>("SpriteSpinel").SetName(_item->SpinelDesc()->_slotIconName);
    Part<ui::Label>("CostLabel").SetText(std::to_string(_item->OptionCost()));
    std::string text;
    for (const auto& passive : _item->Passives()) text += (text.empty() ? "" : "\n") + passive->GetLocalizedStr();
    Part<ui::Label>("DescLabel").SetText(text);
}

// What the screen shows

void SpinelPopup::OnCreate() {
    WorkbenchPopup::OnCreate();
    Part<ItemSlotUI>("Background/EquipItemSlot").SetManager(this);
    // Makes rows for the largest number of sockets once; ShowSockets then hides those that the
    // piece lacks.
    for (int i = 0; i < EquippableItem::MAX_EQUIPED_SPINEL; ++i) {
        engine::Object* row =
            ResourceManager::Create("Prefab/UI/Popup/SpinelSlot", &Part("Background/ScrollView/Grid"));
        _equipedSpinelSlots.emplace_back(row->Get<SpinelSlot>())->DetachCallback =
            engine::Bind(this, &SpinelPopup::OnClickSpinelDetach);
    }
    for (const auto& cell : _slots) {
        cell->ForcedOpenMode = OpenMode::SPINEL_ATTACH;
        // The gem is looked up at the click, not here, because ShowGems gives the cells other
        // slots as pages and gems change.
        cell->ForcedCallback =
            engine::Bind(this, [this, cell = cell.Get()] { OnClickSpinelAttach(GemIn(cell->Slot())); });
    }
}

void SpinelPopup::Show() {
    // Must come before Sync, which returns at once while _itemBag is unset.
    _itemBag = &EgoPlayer::Instance().NormalBag();
    Sync();
}

std::shared_ptr<EquippableItem> SpinelPopup::EquipItem() const {
    const ItemSlot* slot = _equipItemSlot ? _equipItemSlot->Get() : nullptr;
    return slot ? std::dynamic_pointer_cast<EquippableItem>(slot->Item()) : nullptr;
}

// A gem fits when its description lists the kind of the piece. Sockets, cost and gold are left to
// CanAttach.
bool SpinelPopup::IsSuitable(const ItemSlot& slot) const {
    const auto equipment = EquipItem();
    const auto gem = GemIn(&slot);
    return equipment && gem && gem->SpinelDesc()->HasMountKind(equipment->Desc()->_kind);
}

void SpinelPopup::Sync() {
    const auto equipment = EquipItem();
    if (!_itemBag || !equipment) return;
    Part<ItemSlotUI>("Background/EquipItemSlot").Setup(*_equipItemSlot);
    ShowItemName(Part<ui::Label>("Background/NameLabel"), *equipment->Desc());
    Text("Background/CostValue",
         std::to_string(equipment->UsedOptionCost()) + "/" + std::to_string(equipment->MaxOptionCost()));
    ShowSockets(*equipment);
    ShowGems();
}

void SpinelPopup::ShowSockets(const EquippableItem& equipment) {
    const auto gems = equipment.Spinels();
    for (int i = 0; i < std::ssize(_equipedSpinelSlots); ++i) {
        // With 3 sockets and 2 gems, rows 0 to 2 show, the last of them empty, and the others are
        // hidden.
        _equipedSpinelSlots[i]->Host().SetActive(i < equipment.SocketCount());
        _equipedSpinelSlots[i]->Setup(i < std::ssize(gems) ? gems[i] : nullptr);
    }
    // Laid out after the rows are switched on or off, since their number decides the layout.
    Part<ui::Grid>("Background/ScrollView/Grid").Reposition();
    Part<ui::ScrollView>("Background/ScrollView").ResetPosition();
}

void SpinelPopup::ShowGems() {
    std::vector<ItemSlot*> gems;
    for (const auto& slot : _itemBag->Slots())
        if (GemIn(slot.get())) gems.push_back(slot.get());
    // Keeps the highest count seen, so that the pages do not shrink under the player when gems are
    // mounted. If a page had 8 cells, 9 gems would make 2 pages, and still 2 after one of them is
    // gone.
    _mostGems = std::max(_mostGems, gems.size());
    _pages.SetEntries(_mostGems);

    int entry = _pages.First();
    // Cells beyond the last gem get null, which clears what they showed before.
    for (const auto& cell : _slots) cell->Setup(entry < std::ssize(gems) ? gems[entry++] : nullptr, true);
    MarkUnsuitable();
    Text("Background/Inventory/PageLabel", _pages.Label());
}

// Choosing

bool SpinelPopup::CanSelectSlot(ItemSlotUI& target, int) { return target.Slot() && IsSuitable(*target.Slot()); }

ItemSlotUI* SpinelPopup::GetNextSlot(ItemSlotUI* current) {
    ItemSlotUI* next = current ? WorkbenchPopup::GetNextSlot(current) : nullptr;
    return next && CanSelectSlot(*next, 1) ? next : current;
}

ItemSlotUI* SpinelPopup::GetPrevSlot(ItemSlotUI* current) {
    // Goes back past cells that cannot be chosen. When none is left, or there was no current cell,
    // the caller gets back what it passed in.
    for (ItemSlotUI* cell = current; cell && (cell = WorkbenchPopup::GetPrevSlot(cell));)
        if (CanSelectSlot(*cell, 1)) return cell;
    return current;
}

// The work. The inventory's manager enters it into the account.

bool SpinelPopup::CanAttach(const EquippableItem& equipment, const SpinelItem& gem) const {
    const SpinelItemDescriptor& desc = *gem.SpinelDesc();
    const auto isAlike = [&](const auto& set) { return set->SpinelDesc()->_category == desc._category; };
    // The first rule that is broken gives the message, and gold comes last.
    if (std::ssize(equipment.SpinelItemIds()) >= equipment.SocketCount())
        return Refuse("SPINEL_ATTACH_NOT_ENOUGH_SLOT");
    // Two gems of one category cannot share a piece, but category 0 is exempt and may repeat.
    if (desc._category != 0 && std::ranges::any_of(equipment.Spinels(), isAlike))
        return Refuse("SPINEL_ATTACH_CATEGORY_DUPLICATED");
    // Reaching the limit is allowed: with 7 of 10 used, a gem of 3 fits and one of 4 does not.
    if (equipment.UsedOptionCost() + gem.OptionCost() > equipment.MaxOptionCost())
        return Refuse("SPINEL_ATTACH_NOT_ENOUGH_COST");
    if (EgoPlayer::Instance().Gold() < desc._mountPrice) return Refuse("NOT_ENOUGH_GOLD");
    return true;
}

void SpinelPopup::OnClickSpinelAttach(std::shared_ptr<SpinelItem> spinelItem) {
    const auto equipment = EquipItem();
    // Clicks on empty cells arrive here with a null gem and end quietly.
    if (!equipment || !spinelItem || !CanAttach(*equipment, *spinelItem)) return;
    EgoPlayer::Instance().Inven().SendToPushSpinel(equipment->Id(), spinelItem->Id(),
                                                   engine::Bind(this, &SpinelPopup::Sync), {});
}

void SpinelPopup::OnClickSpinelDetach(std::shared_ptr<SpinelItem> spinelItem) {
    if (!EquipItem() || !spinelItem) return;
    // Gold and room are checked in Detach, after the confirmation, as both may change while the
    // question is open. The callback holds a shared pointer, so the gem outlives a redraw of its
    // row.
    Manager()->ShowAlertPopup({.title = Localized("SPINEL_DETACH_POPUP_TITLE"),
                               .message = Localized("SPINEL_DETACH_POPUP_DESC"),
                               .confirmStr = Localized("CONFIRM"),
                               .cancelStr = Localized("CANCEL"),
                               .confirmCallback = engine::Bind(this, [this, spinelItem] { return Detach(spinelItem); }),
                               .needGold = spinelItem->SpinelDesc()->_removePrice,
                               .smartClose = true});
}

bool SpinelPopup::Detach(const std::shared_ptr<SpinelItem>& gem) {
    if (EgoPlayer::Instance().Gold() < gem->SpinelDesc()->_removePrice) return Refuse("NOT_ENOUGH_GOLD");
    // A gem that is taken out needs a free slot in the bag, so a full one stops it before anything
    // is sent.
    if (_itemBag->GetUsedSlotCount() >= _itemBag->MaxSlotNumber()) return Refuse("INVENTORY_IS_FULL");
    EgoPlayer::Instance().Inven().SendToPopSpinel(EquipItem()->Id(), gem->Id(), engine::Bind(this, &SpinelPopup::Sync),
                                                  {});
    return true;
}
