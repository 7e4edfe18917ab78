#pragma once

#include <string>

#include "engine/base/Handler.h"
#include "engine/scene/Deferred.h"
#include "shell/PopupBase.h"

// A longer text that must be answered: rules, licences. Either answer closes it.
class RulePopup final : public PopupBase {
public:
    static void Describe(engine::ClassInfo& as);

    struct Options {
        std::string title, message, confirmStr, cancelStr;  // localized by the caller
        engine::Handler<void()> confirmCallback, cancelCallback;
    };
    void Setup(Options options) { _options = std::move(options); }
    void Close() override;

    void OnCreate() override { _useBackButton = false; }

private:
    void Show();
    void Answer(const engine::Handler<void()>& callback);
    void OnClickConfirmButton() { Answer(_options->confirmCallback); }
    void OnClickCancelButton() { Answer(_options->cancelCallback); }

    engine::Deferred<Options> _options{this, &RulePopup::Show};
};
