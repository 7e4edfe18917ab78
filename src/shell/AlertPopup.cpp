/*
 * Shows a question with its answers and an optional price, and hands the player's choice to the
 * caller. Setup stores the options, and Show draws from them once they are there. A button closes
 * the dialog if its callback returns true, so a callback can keep it open for another try.
 */
#include "shell/AlertPopup.h"

#include "engine/files/Localization.h"
#include "engine/ui/Sprite.h"

REGISTER_COMPONENT(AlertPopup);

void AlertPopup::Describe(engine::ClassInfo& as) {
    PopupBase::Describe(as);
    as.Method("OnClickConfirmButton", &AlertPopup::OnClickConfirmButton);
    as.Method("OnClickCancelButton", &AlertPopup::OnClickCancelButton);
}

void AlertPopup::Setup(Options options) {
    // Has to be read before the move on the next line, which leaves the passed options
    // unspecified.
    _useBackButton = options.useBackButton;
    _options = std::move(options);
}

void AlertPopup::Show() {
    Text("Background/TitleLabel", _options->title);
    Text("Background/Label", _options->message);
    ShowAnswers(_options->confirmStr, _options->cancelStr);
    ShowPrice();
    if (_options->useInputField) {
        auto& message = Part<ui::Label>("Background/Label");
        message.SetPivot(ui::Pivot::Top);  // its upper edge stays: the text grows down towards the field
        // Moving the pivot to the top would drop the text by half its height, so the label goes up
        // by as much: 30 for a height of 60.
        message.Host().SetLocalPosition(message.Host().LocalPosition() + vec3(0, message.Height() / 2, 0));
        Find("Background/InputField")->SetActive(true);
    }
}

void AlertPopup::ShowPrice() {
    // With needGold 0 and needCrystal 50 this shows 50 beside the crystal icon. With both at 0 the
    // label is hidden, even if showFree is set.
    const int price = _options->needGold > 0 ? _options->needGold : _options->needCrystal;
    engine::Object* label = Find("Background/PriceLabel");
    label->SetActive(price > 0);
    if (price <= 0) return;
    label->Get<ui::Label>()->SetText(_options->showFree ? engine::Localized("FREE") : std::to_string(price));
    label->Find("Icon")->Get<ui::Sprite>()->SetName(_options->needGold > 0 ? "money_gold" : "money_crystal");
}

std::string AlertPopup::InputText() const {
    const engine::Object* field = Find("Background/InputField");
    return field ? field->Get<ui::InputField>()->Text() : "";
}

void AlertPopup::OnClickConfirmButton() {
    if (_options->confirmCallback(*this)) Close();
}

void AlertPopup::OnClickCancelButton() {
    if (_options->cancelCallback(*this)) Close();
}
