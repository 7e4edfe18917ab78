/*
 * Carries out what the sheet's buttons offer: selling, throwing away, buying, workshops, wearing
 * and using. OnClickUseButton picks the path by the mode that ShowButtons used for the label.
 * Where the player or the inventory has to answer first, the path hands on a callback bound to the
 * sheet and returns. The slot may have been emptied by the time it runs, so the selling, deleting
 * and buying steps look the item up again. Finish ends a completed sale, purchase or deletion by
 * refreshing the grid and closing the sheet.
 */
#include "account/EgoPlayer.h"
#include "account/items/EquippableItem.h"
#include "account/items/InventoryManager.h"
#include "core/SoundManager.h"
#include "engine/files/Localization.h"
#include "screens/items/bag/BagActions.h"
#include "screens/items/bag/EquipmentPopup.h"
#include "screens/items/bag/InventoryPopup.h"
#include "screens/items/cells/EquipSlotUI.h"
#include "screens/items/cells/ItemLook.h"
#include "screens/items/dialogs/ItemCountPopup.h"
#include "screens/items/sheet/ItemPopup.h"
#include "screens/items/workshop/ItemEnhancePopup.h"
#include "screens/items/workshop/SpinelPopup.h"
#include "shell/OpenPopup.h"

using engine::Bind;
using engine::Localized;
using ItemType = ItemDescriptor::ItemType;

void ItemPopup::OnClickUseButton() {
    if (!Item()) return;
    switch (_mode) {
        case OpenMode::TRADE_SELL:
            return AskToSell();
        case OpenMode::TRADE_BUY:
            return AskToBuy();
        case OpenMode::CASHSHOP_BUY:
            // Takes the slot's whole count without asking for a number, which is also the count
            // that the price line was worked out for.
            return BuyItemCallback(_slot->Count());
        case OpenMode::ITEM_ENHANCE:
        case OpenMode::SPINEL_ENCHANT:
            // The workshop is given the slot while the sheet is still set up. Finish follows even
            // if OpenWorkshop has refused, so the sheet closes either way.
            OpenWorkshop();
            return Finish();
        case OpenMode::BLACKMARKET_BUY:
            if (!SuccessCallback) return;
            // The callback is taken out before it runs. A second click finds it empty and returns
            // above, and whatever the callback may store there is not wiped afterwards.
            std::exchange(SuccessCallback, {})();
            return Close();
        case OpenMode::SPINEL_ATTACH:
            std::exchange(SuccessCallback, {})();
            return Finish();
        // ShowButtons hides the button in NONE and INFORMATION, so a click that gets here comes
        // from the inventory.
        case OpenMode::NONE:
        case OpenMode::INVENTORY:
        case OpenMode::INFORMATION:
            return UseFromBag();
    }
}

void ItemPopup::Refuse(const char* key) { Manager()->ShowMessage(Localized(key)); }

void ItemPopup::Finish() {
    // Worth doing although the sheet is about to close: Sync also refreshes the grid behind it,
    // whose slot may just have changed.
    Sync();
    Close();
}

// Selling, and throwing away

void ItemPopup::AskToSell() {
    const int count = _slot->Count();
    // A stack goes through the count dialog, which passes the chosen number to SellItemCallback. A
    // single item goes on to the gem check and a plain confirmation, with the count fixed at 1.
    if (count > 1)
        return Manager()->ShowItemCountPopup({.slot = _slot,
                                              .count = count,
                                              .maxCount = count,
                                              .confirmCallback = Bind(this, &ItemPopup::SellItemCallback),
                                              .selectType = ItemSlotUI::MultiSelectType::SELL});
    if (HasGems(*Item())) return Manager()->ShowMessage(GemsAreIn(*Item()));
    AskToPartWith("ITEM_SELL_CONFIRM", "ITEM_SELL_CONFIRM_DESC", Bind(this, [this] { SellItemCallback(1); }));
}

void ItemPopup::OnClickDeleteButton() {
    if (Item()) AskToPartWith("ITEM_DELETE_CONFIRM", "ITEM_DELETE_CONFIRM_DESC", Bind(this, &ItemPopup::DeleteItem));
}

void ItemPopup::AskToPartWith(const char* title, const char* question, engine::Handler<void()> agreed) {
    // A precious item gets its own question in place of the ordinary one. The return matters, as
    // agreed has been moved from here.
    if (IsPrecious(*Item())) return AskAboutPrecious(*Manager(), std::move(agreed));
    Manager()->ShowAlertPopup({.title = Localized(title),
                               .message = Localized(question),
                               .confirmStr = Localized("CONFIRM"),
                               .cancelStr = Localized("CANCEL"),
                               .confirmCallback = agreed});
}

void ItemPopup::SellItemCallback(int count) {
    // Finish is handed over, not called, so the sheet stays open until SellItems reports back.
    if (Item()) SellItems({{_slot, count}}, Bind(this, &ItemPopup::Finish));
}

void ItemPopup::DeleteItem() {
    // The whole stack goes, with no choice of a number.
    if (Item()) EgoPlayer::Instance().Inven().DropItems({{_slot, _slot->Count()}});
    Finish();
}

// Buying

void ItemPopup::AskToBuy() {
    // The limit is the stack size of the kind, not what the slot holds: with _stackCount 20 the
    // player may choose up to 20, with 1 a single piece is bought straight away.
    const int stack = Item()->Desc()->_stackCount;
    if (stack < 2) return BuyItemCallback(1);
    Manager()->ShowItemCountPopup({.slot = _slot,
                                   .maxCount = stack,
                                   .confirmCallback = Bind(this, &ItemPopup::BuyItemCallback),
                                   .selectType = ItemSlotUI::MultiSelectType::BUY});
}

// Checks in turn a required item, the money and the room in the bag, and refuses at the first that
// fails. Gold is then spent at once, while crystals need a confirmation.
void ItemPopup::BuyItemCallback(int itemCount) {
    if (!Item()) return;
    const EgoPlayer& player = EgoPlayer::Instance();
    const ItemDescriptor& desc = *Item()->Desc();
    if (_mode == OpenMode::CASHSHOP_BUY && desc._type == ItemType::AVATAR) {
        // The type test above is what permits this cast. An id of 0 means that nothing is
        // required.
        const int required = static_cast<const AvatarItemDescriptor&>(desc)._requiredItemId;
        if (required != 0 && !player.HasEquipItem(required)) return Refuse("NOT_ENOUGH_REQUIRED_ITEM");
    }
    const Price price = PurchasePrice(itemCount);
    const bool inGold = price.currency == Currency::GOLD;
    if (!price.Affordable()) return Refuse(inGold ? "NOT_ENOUGH_GOLD" : "NOT_ENOUGH_CRYSTAL");
    if (!player.CanAddItem(desc._type, desc._id, itemCount)) return Refuse("INVENTORY_IS_FULL");
    if (inGold) return BuyItemCallback_Post(itemCount);
    Manager()->ShowAlertPopup({.title = Localized("ITEM_BUY_CONFIRM"),
                               .message = Localized(desc.GetLocalNameKey()) + "\n" + Localized("ITEM_BUY_CONFIRM_DESC"),
                               .confirmStr = Localized("BUY"),
                               .cancelStr = Localized("CANCEL"),
                               .confirmCallback = Bind(this, [=, this] { BuyItemCallback_Post(itemCount); }),
                               .needCrystal = price.amount});
}

void ItemPopup::BuyItemCallback_Post(int itemCount) {
    if (!Item()) return;
    // Worked out again, since a confirmation may have been open between the check and this call.
    const Price price = PurchasePrice(itemCount);
    // One of the two is zero: 300 gold gives 300 and 0, 40 crystals give 0 and 40.
    const int gold = price.currency == Currency::GOLD ? price.amount : 0, crystal = price.amount - gold;
    const auto bought = Bind(this, [this] {
        SoundManager::Instance()->PlaySound("Sound/UI/Purchase");
        // Finish refreshes the grid that the sheet came from, which for a purchase need not be the
        // inventory.
        InventoryPopup::DispatchRefresh();
        Finish();
    });
    EgoPlayer::Instance().Inven().SendToBuyItem(*Item(), itemCount, gold, crystal, bought);
}

// Working on it, wearing and using it

void ItemPopup::OpenWorkshop() {
    const auto equipment = std::dynamic_pointer_cast<EquippableItem>(Item());
    if (!equipment)
        Refuse("CAN_ENHANCE_EQUIPITEM");
    else if (_mode == OpenMode::SPINEL_ENCHANT)
        OpenPopupWith<SpinelPopup>({}, "SpinelPopup", *_slot);
    else if (equipment->CanItemEnhance())
        OpenPopupWith<ItemEnhancePopup>({}, "ItemEnhancePopup", *_slot);
    else
        Refuse("NO_MORE_ENHANCE");
}

void ItemPopup::UseFromBag() {
    EgoPlayer& player = EgoPlayer::Instance();
    const auto item = Item();
    // Asked first, because a worn piece would also pass the wearable test below and be put on
    // again. If Unequip fails, the sheet stays open.
    if (EquipSlotUI* cell = WornCell()) {
        if (!static_cast<EquipmentPopup*>(cell->Manager())->Unequip(*cell)) return;
        Finish();
        InventoryPopup::DispatchRefresh();
    } else if (const auto wearable = std::dynamic_pointer_cast<AvatarItem>(item)) {
        const ItemType type = item->Desc()->_type;
        const bool needsBothHands = wearable->AvatarDesc()->_part == AvatarItemDescriptor::EquipPart::B_HAND;
        // Stands ahead of Equip, so a refusal leaves the hero's equipment as it was.
        if (needsBothHands && !player.CanAddItem(type, 0, 1)) return Refuse("INVENTORY_IS_FULL");  // for the shield
        const char* path = type == ItemType::AVATAR ? "Background/AvatarPanel" : "Background/EquipmentPanel";
        // The panels are looked up beneath the grid; without a grid nothing is put on, and the
        // sheet just closes.
        if (auto* panel = _slotManager ? _slotManager->Find<EquipmentPopup>(path) : nullptr) panel->Equip(*_slot);
        Finish();
    } else if (std::dynamic_pointer_cast<UsableItem>(item) && player.Current()) {
        // Sync, not Finish, is the callback: the sheet closes right away below, and the grid is
        // refreshed once more when the use has been dealt with.
        player.Current()->UseItem(item, Bind(this, &ItemPopup::Sync));
        Finish();
    }
}
