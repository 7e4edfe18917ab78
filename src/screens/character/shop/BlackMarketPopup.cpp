/*
 * Lists the goods of a black market and sells each row once. Setup stores the market's id, which
 * leads to Show; that makes the rows, and Sync fills them from the offer that BlackMarket holds. A
 * tap on a row opens the item sheet, whose success leads through OnClickBuy to PurchaseItem and,
 * after the reply, to OnPurchased. A row's index ties everything together: the same number picks
 * the cell, the slot of the descriptor, the entry in the offer and the entry among the purchases.
 */
#include "screens/character/shop/BlackMarketPopup.h"

#include <algorithm>
#include <random>

#include "account/BlackMarket.h"
#include "account/EgoPlayer.h"
#include "account/items/InventoryManager.h"
#include "account/items/ItemBase.h"
#include "core/ResourceManager.h"
#include "core/SoundManager.h"
#include "core/Well512.h"
#include "data/economy/BlackMarketDescriptor.h"
#include "data/economy/Prices.h"
#include "data/store/TableManager.h"
#include "engine/files/Localization.h"
#include "engine/ui/Layout.h"
#include "engine/ui/Pointer.h"
#include "screens/character/shop/BlackMarketSlot.h"
#include "screens/items/bag/InventoryPopup.h"
#include "screens/items/sheet/ItemPopup.h"
#include "shell/SceneManagerBase.h"

using engine::Localized;

namespace {

REGISTER_COMPONENT(BlackMarketPopup);

// Those that the server has named; a draw of our own where its number is of no use.
const BlackMarketItemDescriptor* GoodsOf(const BlackMarketSlotDescriptor& slot, int index) {
    if (slot._items.empty()) return nullptr;
    const std::vector<int>& offer = BlackMarket::Instance().BlackMarketItemIndices();
    // An offer that is too short gives -1, which falls through to the draw below, as does a number
    // past the end of the slot's items. With the offer {2, 0}, row 1 gets item 0, while row 2 gets
    // a draw.
    const int named = index < std::ssize(offer) ? offer[index] : -1;
    return &slot._items[named >= 0 && named < std::ssize(slot._items) ? named : slot.PickupItem()];
}

// The very piece that this row sells. All of its numbers follow from the offer that the server keeps: it is the same at
// every look, and when the game has been started anew.
std::shared_ptr<ItemBase> PieceOf(const BlackMarketSlot& row) {
    const BlackMarket& market = BlackMarket::Instance();
    // The order and number of these values matter: a change to either gives other pieces for the
    // same offer. The row's index keeps two rows with the same goods apart.
    std::vector<std::int64_t> offer{EgoPlayer::Instance().PlayerLongId(), market.BlackMarketRefresh(), row.Index()};
    offer.insert(offer.end(), market.BlackMarketItemIndices().begin(), market.BlackMarketItemIndices().end());
    std::uint32_t number;
    // The sequence mixes all the values into a single 32-bit number, and the standard fixes the
    // result, so it doesn't depend on the device.
    std::seed_seq(offer.begin(), offer.end()).generate(&number, &number + 1);
    const ItemDescriptor& desc = *row.ItemDesc();
    return Well512::Fixed(number, [&] { return InventoryManager::MakeNewItem(desc._type, desc._id); });
}

}  // namespace

void BlackMarketPopup::Describe(engine::ClassInfo& as) {
    PopupBase::Describe(as);
    as.Method("OnClickRefreshButton", &BlackMarketPopup::OnClickRefreshButton);
}

void BlackMarketPopup::Show() {
    _desc = TableManager::Instance().FindBlackMarket(*_id);
    // Only missing rows are made, so a further call keeps those that are there. If one can't be
    // created the list stays shorter, and Sync goes by the rows that exist.
    while (_desc && _slots.size() < _desc->_slots.size()) {
        engine::Object* row =
            ResourceManager::Create("Prefab/UI/Popup/BlackMarketSlot", Find("Background/ScrollView/Grid"));
        if (!row) break;
        _slots.push_back(row->Get<BlackMarketSlot>());
        _slots.back()->ClickCallback = engine::Bind(this, &BlackMarketPopup::OnClickBlackMarketSlot);
    }
    Sync();
}

void BlackMarketPopup::Sync() {
    const BlackMarket& market = BlackMarket::Instance();
    for (int i = 0; i < std::ssize(_slots); ++i) {
        _slots[i]->Setup(i, GoodsOf(_desc->_slots[i], i));
        // Setup leaves the purchased state alone, so it has to be set for each row, also to clear
        // it once the goods have changed.
        _slots[i]->SetPurchased(std::ranges::count(market.BlackMarketPurchaseIndices(), i) > 0);
    }
    Part("Background/RefreshButton").SetActive(_desc && market.BlackMarketRefresh() < economy::FREE_REFRESH_COUNT);
    // Setup may have hidden or shown rows, so the grid is laid out after the loop.
    Part<ui::Grid>("Background/ScrollView/Grid").Reposition();
    Part<ui::ScrollView>("Background/ScrollView").ResetPosition();
    ui::Pointer::Current().ForgetClick(Host());  // there are other goods now
}

void BlackMarketPopup::Close() {
    // The sheet is shared with other screens, so it must not keep a callback that belongs to this
    // one.
    if (ItemPopup* sheet = ItemPopup::Shared()) sheet->SuccessCallback = {};
    // The inventory is refreshed once here, however many rows were bought.
    if (_dirty) InventoryPopup::DispatchRefresh();
    SpinePopupBase::Close();
}

// Buying

void BlackMarketPopup::OnClickBlackMarketSlot(int index) {
    ItemPopup* sheet = ItemPopup::Open();
    if (!sheet) return;
    const BlackMarketSlot& row = *_slots[index];
    sheet->Setup(PieceOf(row), SlotManagerPopup::OpenMode::BLACKMARKET_BUY, row.MarketDesc()->_itemCount);
    sheet->SuccessCallback = engine::Bind(this, [this, index] { OnClickBuy(index); });
    sheet->SetPrice(row.Cost());
}

// Crystals are only spent after a second question.
void BlackMarketPopup::OnClickBuy(int index) {
    const BlackMarketSlot& row = *_slots[index];
    // Gold is spent without a question. A price of 50 crystals with only 30 owned also skips it,
    // because PurchaseItem then answers with the refusal.
    if (row.Cost().currency == Currency::GOLD || !row.Cost().Affordable()) return PurchaseItem(index);
    Manager()->ShowAlertPopup(
        {.title = Localized("ITEM_BUY_CONFIRM"),
         .message = Localized(row.ItemDesc()->GetLocalNameKey()) + "\n" + Localized("ITEM_BUY_CONFIRM_DESC"),
         .confirmStr = Localized("BUY"),
         .cancelStr = Localized("CANCEL"),
         .confirmCallback = engine::Bind(this, [this, index] { PurchaseItem(index); }),
         .needCrystal = row.Cost().amount});
}

void BlackMarketPopup::PurchaseItem(int index) {
    const BlackMarketItemDescriptor& goods = *_slots[index]->MarketDesc();
    const Price price = _slots[index]->Cost();
    const bool gold = price.currency == Currency::GOLD;
    // Checked here for both currencies, since this is the one way to the request, with or without
    // a question before it.
    if (!price.Affordable()) return Manager()->ShowMessage(Localized(gold ? "NOT_ENOUGH_GOLD" : "NOT_ENOUGH_CRYSTAL"));
    if (!EgoPlayer::Instance().CanAddItem(goods._itemType, goods._itemId, goods._itemCount))
        return Manager()->ShowMessage(Localized("INVENTORY_IS_FULL"));
    // Built anew from the same offer and row, so it is the piece that the sheet has shown.
    const auto item = PieceOf(*_slots[index]);
    // The price goes into one of two amounts and the other is zero: 500 gold is sent as 500 and 0,
    // 50 crystals as 0 and 50.
    BlackMarket::Instance().SendToBlackMarketPurchase(item, goods._itemCount, gold ? price.amount : 0,
                                                      gold ? 0 : price.amount, index,
                                                      engine::Bind(this, [=, this] { OnPurchased(index); }));
}

// The account has the goods by now, and has paid.
void BlackMarketPopup::OnPurchased(int index) {
    // Only this row changes. A full Sync would also reset the scroll view under the player's
    // finger.
    _slots[index]->SetPurchased(true);
    SoundManager::Instance()->PlaySound("Sound/UI/Purchase");
    _dirty = true;
}

void BlackMarketPopup::OnClickRefreshButton() {
    // A fresh draw is sent along, but the rows are filled from what BlackMarket holds when the
    // reply has come.
    BlackMarket::Instance().SendToBlackMarketOpen(_desc->PickupItems(), true,
                                                  engine::Bind(this, &BlackMarketPopup::Sync));
}
