/*
 * Fills the item sheet and decides which of its buttons are offered. Each Setup overload leads to
 * Setup_Common, which stores the slot, cell, grid and mode, then draws head, price, cells and
 * buttons from them. Later clicks read the same stored state and fetch the item through the slot
 * anew, so a slot emptied meanwhile shows up as a missing item. Sync repeats the part that can
 * change while the sheet is open, and Step reaches a neighbouring item by setting the sheet up
 * again.
 */
#include "screens/items/sheet/ItemPopup.h"

#include "account/EgoPlayer.h"
#include "account/items/EquippableItem.h"
#include "account/items/InventoryManager.h"
#include "account/items/SpinelItem.h"
#include "data/economy/EquippableItemDescriptor.h"
#include "data/economy/SpinelItemDescriptor.h"
#include "engine/files/Localization.h"
#include "engine/ui/Button.h"
#include "engine/ui/Label.h"
#include "engine/ui/Layout.h"
#include "screens/items/bag/BagActions.h"
#include "screens/items/bag/InventoryPopup.h"
#include "screens/items/bag/PreviewPopup.h"
#include "screens/items/cells/EquipSlotUI.h"
#include "screens/items/cells/ItemLook.h"
#include "screens/items/sheet/ItemInfoBar.h"
#include "shell/OpenPopup.h"
#include "shell/SceneManagerGame.h"

using engine::Localized;
using ItemType = ItemDescriptor::ItemType;

namespace {

REGISTER_COMPONENT(ItemPopup);

bool IsWearable(const ItemDescriptor& desc) {
    return desc._type == ItemType::EQUIPPABLE || desc._type == ItemType::AVATAR;
}

// Something to wear above the hero's level counts: its cell will say why it can't be worn yet. Goods of the type USE
// are there to be sold, and do nothing.
bool CanUseFromBag(const ItemDescriptor& desc) {
    const EgoPlayer& player = EgoPlayer::Instance();
    if (!player.Current()) return false;
    if (desc._limitClass != ActorClass::ALL && desc._limitClass != player.CurrentClass()) return false;
    if (IsWearable(desc)) return true;
    const bool usable =
        desc._type == ItemType::SKILL || desc._type == ItemType::RECIPE || desc._type == ItemType::QUEST;
    // The level counts for these types alone, as wearables have returned above: with _limitLevel
    // 10, a recipe is refused at level 9 and allowed at 10.
    return usable && player.Level() >= desc._limitLevel;
}

}  // namespace

void ItemPopup::Describe(engine::ClassInfo& as) {
    PopupBase::Describe(as);
    as.Method("OnClickUseButton", &ItemPopup::OnClickUseButton);
    as.Method("OnClickDeleteButton", &ItemPopup::OnClickDeleteButton);
    as.Method("OnClickPreviewButton", &ItemPopup::OnClickPreviewButton);
    as.Method("OnClickForwardButton", &ItemPopup::OnClickForwardButton);
    as.Method("OnClickBackwardButton", &ItemPopup::OnClickBackwardButton);
}

ItemPopup* ItemPopup::Shared() {
    const engine::Object* sheet = SceneManagerGame::HasInstance() ? SceneManagerGame::Instance()->ItemPopup() : nullptr;
    return sheet ? sheet->Get<ItemPopup>() : nullptr;
}

ItemPopup* ItemPopup::Open() {
    ItemPopup* sheet = Shared();
    // A sheet was found, so the scene manager exists and needs no second check.
    if (sheet) SceneManagerGame::Instance()->PushModal(&sheet->Host(), {.fade = true});
    return sheet;
}

// Opening

void ItemPopup::Setup(const ItemDescriptor& desc, int count, OpenMode mode) {
    const auto item = InventoryManager::MakeNewItem(desc._type, desc._id);
    if (!item) return;
    // Has to come before Setup, which draws at once: the cells choose their title by IsTemporary.
    item->SetTemporary(true);
    Setup(item, mode, count);
}

void ItemPopup::Setup(std::shared_ptr<ItemBase> item, OpenMode mode, int count) {
    // The sheet owns this slot, which gives a loose item the same path as one in a grid. With no
    // cell and no grid, WornCell is null and Step does nothing.
    _ownSlot = std::make_unique<ItemSlot>(0);
    _ownSlot->SetItem(std::move(item), count);
    Setup_Common(_ownSlot.get(), nullptr, nullptr, mode);
}

void ItemPopup::Setup(ItemSlotUI& slotUI, SlotManagerPopup* slotManager, OpenMode mode) {
    Setup_Common(slotUI.Slot(), &slotUI, slotManager ? slotManager : slotUI.Manager(), mode);
}

void ItemPopup::Setup_Common(ItemSlot* slot, ItemSlotUI* slotUI, SlotManagerPopup* slotManager, OpenMode mode) {
    _slot = slot;
    _slotUI = slotUI;
    _slotManager = slotManager;
    // A grid may itself be in mode NONE. The sheet then stays in NONE, and ShowButtons offers no
    // action.
    _mode = mode != OpenMode::NONE ? mode : slotManager ? slotManager->Mode() : OpenMode::INFORMATION;
    // Tested after the fields are stored, since Item() reads _slot, and before anything is drawn,
    // since the price line and the cells use the item unchecked.
    if (!Item()) return Close();

    // The bar calls Sync on its owner when it has drawn a switch, so slot, grid and mode must be
    // in place by now.
    Part<ItemInfoBar>("Background/ItemInfoBar").Setup(_slot, this);
    ShowPriceLine();
    ShowCells();
    Sync();  // the grid too: what is looked at is no longer new
    Part<ui::ScrollView>("Background/ScrollView").ResetPosition();
}

// Also runs after a sale or a use, when the slot may be empty; ShowButtons can't do without an
// item. The price line is left alone, so a price given through SetPrice outlasts a Sync.
void ItemPopup::Sync() {
    if (_slotManager) _slotManager->Sync();
    if (Item()) ShowButtons();
}

void ItemPopup::ShowPriceLine() {
    // Selling is the default. The branch for attaching a gem replaces only the amount, so that
    // price stays in gold.
    const char* key = "SELL_PRICE_COLON";
    Price price{Currency::GOLD, _slot->SellGoldValue()};
    if (IsBuying()) {
        key = "BUY_PRICE_COLON";
        price = PurchasePrice(_slot->Count());
    } else if (const auto gem = std::dynamic_pointer_cast<SpinelItem>(Item());
               gem && _mode == OpenMode::SPINEL_ATTACH) {
        key = "SPINEL_ATTACH_PRICE";
        price.amount = gem->SpinelDesc()->_mountPrice;
    }
    Text("Background/PriceInfo/Label", Localized(key));
    SetPrice(price);
}

void ItemPopup::SetPrice(Price price) { ShowPrice(Part<ui::Label>("Background/PriceInfo/PriceLabel"), price); }

// Works everything out again from the mode and the item, which lets Sync call it as often as it
// likes, for instance after the lock has been switched.
void ItemPopup::ShowButtons() {
    const auto item = Item();
    const ItemDescriptor& desc = *item->Desc();
    const auto* equipment = dynamic_cast<const EquippableItemDescriptor*>(&desc);
    const bool isGem = desc._type == ItemType::SPINEL;

    // A null action hides the main button; allowed merely greys it out.
    const char* action = nullptr;
    bool allowed = true, preview = false, pages = false;
    switch (_mode) {
        case OpenMode::NONE:
            break;
        case OpenMode::INVENTORY:
            action = !IsWearable(desc) ? "USE_BUTTON" : WornCell() ? "UNEQUIP_BUTTON" : "EQUIP_BUTTON";
            allowed = CanUseFromBag(desc);
            pages = true;
            break;
        case OpenMode::INFORMATION:
            preview = desc.CanPreview() && SceneManagerGame::HasInstance();  // the tools have no place for it
            break;
        case OpenMode::TRADE_SELL:
            action = "SELL";
            allowed = !item->IsLocked();
            break;
        case OpenMode::TRADE_BUY:
        case OpenMode::BLACKMARKET_BUY:
        case OpenMode::CASHSHOP_BUY:
            action = "BUY";
            preview = IsWearable(desc);
            break;
        case OpenMode::ITEM_ENHANCE:
            action = "ENHANCE";
            allowed = equipment;
            break;
        case OpenMode::SPINEL_ENCHANT:
            action = "SPINEL";
            allowed = equipment && equipment->_optionCost > 0;
            break;
        case OpenMode::SPINEL_ATTACH:
            action = "SPINEL_ATTACH_BUTTON";
            allowed = isGem;
            pages = isGem && _slotManager;
            break;
    }

    // Both states are written on every call, shown or not, because the one sheet is reused and
    // would otherwise keep what the previous item left on its buttons.
    const auto offer = [this](const char* path, bool shown, bool enabled) {
        auto& button = Part<ui::Button>(path);
        button.Host().SetActive(shown);
        button.SetEnabled(enabled);
    };
    offer("Background/UseButton", action, allowed);
    // Throwing away is offered in the inventory alone, and enabled for an item that is not worn,
    // holds no gems and is not locked.
    offer("Background/DeleteButton", _mode == OpenMode::INVENTORY, !WornCell() && !HasGems(*item) && !item->IsLocked());
    offer("Background/PreviewButton", preview, true);
    Part("Background/PageButtons").SetActive(pages);
    if (action) Text("Background/UseButton/Label", Localized(action));
}

// To the next item of the grid. The inventory turns its page for that, and back again if there is nothing on it.
void ItemPopup::Step(bool forward) {
    SlotManagerPopup* grid = _slotManager;
    if (!grid) return;
    const auto after = [&](ItemSlotUI* cell) { return forward ? grid->GetNextSlot(cell) : grid->GetPrevSlot(cell); };
    const auto turn = [&](bool on) {
        // Comparing the index before and after tells whether the click turned a page at all; at an
        // end of the grid it may not.
        const int page = grid->PageIndex();
        on ? grid->OnClickForwardButton() : grid->OnClickBackwardButton();
        return grid->PageIndex() != page;
    };

    ItemSlotUI* next = after(_slotUI);
    if (!next && dynamic_cast<InventoryPopup*>(grid) && turn(forward)) {
        // The old cell was the place on the page just left, so the search starts from null. If the
        // cell found is empty, one more step looks for an item. Forward from the last item of page
        // 1 to an empty page 2: both searches give null, the page is turned back to 1, and the
        // sheet keeps its item.
        next = after(nullptr);
        if (next && !next->Item()) next = after(next);
        if (!next) turn(!forward);
    }
    if (!next) return;
    if (next->ForcedCallback) SuccessCallback = next->ForcedCallback;  // each cell's acts on its own item
    // Null picks the cell's own grid, while the mode is handed over so that paging does not change
    // what the sheet is for. Setup leaves SuccessCallback as it was set just above.
    Setup(*next, nullptr, _mode);
}

void ItemPopup::OnClickPreviewButton() {
    const auto worn = std::dynamic_pointer_cast<AvatarItem>(Item());
    if (worn) OpenPopupWith<PreviewPopup>(*Manager(), {}, "PreviewPopup", worn->AvatarDesc());
}

// What the item is

EquipSlotUI* ItemPopup::WornCell() const { return dynamic_cast<EquipSlotUI*>(_slotUI.Get()); }

bool ItemPopup::IsBuying() const {
    return _mode == OpenMode::TRADE_BUY || _mode == OpenMode::BLACKMARKET_BUY || _mode == OpenMode::CASHSHOP_BUY;
}

Price ItemPopup::PurchasePrice(int count) const {
    // A forced price is for the whole lot and is not multiplied: with ForcedCrystal 30, five
    // pieces cost 30 crystals. Without it, an item at 20 gold costs 100 for five.
    if (_slot->ForcedCrystal > 0) return {Currency::CRYSTAL, _slot->ForcedCrystal};
    Price price = Price::Of(*Item()->Desc());
    price.amount *= count;
    return price;
}
