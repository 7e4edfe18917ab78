/*
 * Lets the player step a count up or down and hands the result to its opener. Setup takes the
 * options whole, and from then on _options.count is the live value, which ShowCount stores and
 * prints together with the total price. Confirming and cancelling both end in Close, where
 * _selected tells whether the cancel callback is still due.
 */
#include "screens/items/dialogs/ItemCountPopup.h"

#include "account/items/ItemBase.h"
#include "engine/files/Localization.h"
#include "engine/ui/Label.h"
#include "engine/ui/Sprite.h"
#include "screens/items/cells/ItemLook.h"
#include "screens/items/sheet/ItemInfoBar.h"

using Purpose = ItemSlotUI::MultiSelectType;

REGISTER_COMPONENT(ItemCountPopup);

void ItemCountPopup::Describe(engine::ClassInfo& as) {
    PopupBase::Describe(as);
    as.Method("OnClickBackwardButton", &ItemCountPopup::OnClickBackwardButton);
    as.Method("OnClickForwardButton", &ItemCountPopup::OnClickForwardButton);
    as.Method("OnClickConfirmButton", &ItemCountPopup::OnClickConfirmButton);
    as.Method("OnClickCancelButton", &ItemCountPopup::Close);
}

void ItemCountPopup::Setup(ItemCountOptions options) {
    _options = std::move(options);
    // The popup is reused: a flag left over from the last opening would keep cancelCallback from
    // being called.
    _selected = false;
    const auto item = _options.slot ? _options.slot->Item() : nullptr;
    Price price{.amount = item ? item->Desc()->_sellValue : 0};
    if (item && _options.selectType == Purpose::BUY) price = Price::Of(*item->Desc());
    _unitPrice = price.amount;
    Part<ui::Sprite>("Background/PriceInfo/Icon").SetName(price.SpriteName());
    Part<ItemInfoBar>("Background/ItemInfoBar").Setup(_options.slot, nullptr);
    ShowPurpose();
    ShowCount(_options.count);
}

void ItemCountPopup::ShowPurpose() {
    const Purpose purpose = _options.selectType;
    const bool priced = purpose != Purpose::NONE && purpose != Purpose::ENHANCE;
    Part("Background/TypeLabel").SetActive(priced);
    Part("Background/PriceInfo").SetActive(priced);
    Part("Background/EnhenceItemInfo").SetActive(purpose == Purpose::ENHANCE);
    if (priced) Text("Background/TypeLabel", engine::Localized(EnumName(purpose)));
    Part<ui::Label>("Background/PriceInfo/Label")
        .SetKey(purpose == Purpose::BUY ? "BUY_PRICE_COLON" : "SELL_PRICE_COLON");
}

void ItemCountPopup::ShowCount(int count) {
    _options.count = count;
    Text("Background/CountLabel", std::to_string(count));
    // Widened before multiplying: 999 pieces at 3,000,000 make 2,997,000,000, more than a 32-bit
    // int holds.
    Text("Background/PriceInfo/PriceLabel", std::to_string(std::int64_t{count} * _unitPrice));
}

void ItemCountPopup::OnClickBackwardButton() {
    // With a maxCount of 5, a step back from 1 goes round to 5; if zero is allowed it goes to 0
    // and stays there.
    if (_options.count > (_options.canBeZero ? 0 : 1))
        ShowCount(_options.count - 1);
    else if (!_options.canBeZero)
        ShowCount(_options.maxCount);
}

void ItemCountPopup::OnClickForwardButton() {
    if (_options.count < _options.maxCount)
        ShowCount(_options.count + 1);
    else if (!_options.canBeZero)
        ShowCount(1);
}

void ItemCountPopup::OnClickConfirmButton() {
    // Set before the callback, so that neither the Close below nor one made by the callback
    // reports a cancel as well.
    _selected = true;
    _options.confirmCallback(_options.count);
    Close();
}

void ItemCountPopup::Close() {
    if (!std::exchange(_selected, true)) _options.cancelCallback();
    PopupBase::Close();
}
