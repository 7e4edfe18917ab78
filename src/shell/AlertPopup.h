#pragma once

#include <string>

#include "engine/base/Handler.h"
#include "engine/scene/Deferred.h"
#include "engine/ui/Controls.h"
#include "engine/ui/Label.h"
#include "shell/PopupBase.h"

// The question dialog of the whole game: a message, a confirm button and perhaps a cancel button.
// Open it with SceneManagerBase::ShowAlertPopup.
class AlertPopup final : public PopupBase {
public:
    static void Describe(engine::ClassInfo& as);

    // Answers whether the dialog may close.
    using Callback = engine::Handler<bool(AlertPopup&)>;

    struct Options {
        std::string title, message, confirmStr, cancelStr;  // localized by the caller
        Callback confirmCallback, cancelCallback;
        int needGold = 0, needCrystal = 0;  // a price to show; gold wins
        bool showFree = false;              // "FREE" in place of the price
        bool useBackButton = true, useInputField = false;
        bool smartClose = false;  // a tap beside the dialog closes it, without an answer
        int categoryId = 0;
    };

    void Setup(Options options);
    std::string InputText() const;

private:
    void Show();
    void ShowPrice();
    void OnClickConfirmButton();
    void OnClickCancelButton();

    engine::Deferred<Options> _options{this, &AlertPopup::Show};
};
