#include "screens/items/dialogs/ItemMultiSellPopup.h"

#include "engine/files/Localization.h"
#include "engine/ui/Label.h"
#include "shell/SceneManagerBase.h"

using engine::Localized;

REGISTER_COMPONENT(ItemMultiSellPopup);

void ItemMultiSellPopup::Describe(engine::ClassInfo& as) {
    PopupBase::Describe(as);
    as.Method("OnClickConfirmButton", &ItemMultiSellPopup::OnClickConfirmButton);
}

void ItemMultiSellPopup::Setup(ItemMultiSellOptions options) {
    _options = std::move(options);
    Text("Background/TypeLabel", _options.dumpMode ? "DROP" : "SELL");
    Text("Background/PriceInfo/PriceLabel", std::to_string(_options.gold));
    Part("Background/PriceInfo").SetActive(!_options.dumpMode);
    if (_options.dumpMode) Part<ui::Label>("Background/Label").SetKey("CLEAR_ITEMS");
}

void ItemMultiSellPopup::OnClickConfirmButton() {
    if (_options.confirmSpinel) return Manager()->ShowMessage(Localized("ITEM_RARITY_SPINEL_DESC"));
    if (_options.confirmRarity) {
        // This dialog is gone by the time of the answer, so the question takes the callback along.
        Manager()->ShowAlertPopup(
            {.title = Localized("ITEM_RARITY_CONFIRM"),
             .message = Localized("ITEM_RARITY_WARNING_DESC") + "\n\n" + Localized("ITEM_RARITY_CONFIRM_DESC"),
             .confirmStr = Localized("CONFIRM"),
             .cancelStr = Localized("CANCEL"),
             .confirmCallback = [confirmed = _options.confirmCallback] { confirmed(); }});
    } else {
        _options.confirmCallback();
    }
    Close();
}
