/*
 * Shows what a sale of many items brings, or asks about throwing them away, and passes the
 * player's consent on to the opener's callback, which does the rest.
 */
#include "screens/items/dialogs/ItemMultiSellPopup.h"

#include "engine/files/Localization.h"
#include "engine/ui/Label.h"
#include "screens/items/bag/BagActions.h"
#include "shell/SceneManagerBase.h"

using engine::Localized;

REGISTER_COMPONENT(ItemMultiSellPopup);

void ItemMultiSellPopup::Describe(engine::ClassInfo& as) {
    PopupBase::Describe(as);
    as.Method("OnClickConfirmButton", &ItemMultiSellPopup::OnClickConfirmButton);
}

void ItemMultiSellPopup::Setup(ItemMultiSellOptions options) {
    _options = std::move(options);
    Text("Background/TypeLabel", Localized(_options.dumpMode ? "DROP" : "SELL"));
    Text("Background/PriceInfo/PriceLabel", std::to_string(_options.gold));
    Part("Background/PriceInfo").SetActive(!_options.dumpMode);
    if (_options.dumpMode) Part<ui::Label>("Background/Label").SetKey("CLEAR_ITEMS");
}

void ItemMultiSellPopup::OnClickConfirmButton() {
    // A refusal only shows its message: the callback isn't called, and the popup stays open.
    if (!_options.refusal.empty()) return Manager()->ShowMessage(_options.refusal);
    // For precious items the callback goes to the second question, and this popup closes once that
    // call returns.
    if (_options.confirmRarity)
        AskAboutPrecious(*Manager(), _options.confirmCallback);
    else
        _options.confirmCallback();
    Close();
}
