#pragma once

#include <string>
#include <vector>

#include "engine/base/Handler.h"
#include "engine/scene/Deferred.h"
#include "shell/PopupBase.h"

struct Language;

// A choice of one: the server's region, the language.
class MenuSelectPopup final : public PopupBase {
public:
    static void Describe(engine::ClassInfo& as);

    using ConfirmCallback = engine::Handler<void(int selected)>;
    struct Options {
        std::string title;  // all texts are localization keys
        std::vector<std::string> entities;
        int selected = 0;
        ConfirmCallback confirmCallback;
        bool useBackButton = true;
        std::string confirmText;  // asks once more, with these words, before the choice of a region holds
    };
    void Setup(Options options);
    static void AskForLanguage(engine::Handler<void(const Language& chosen)> callback);
    void Sync() override;  // marks the entry that is chosen

private:
    void Show();
    void LayOut();
    void OnClickEntity(engine::Object& button);
    void OnClickConfirmButton();
    void AskOnceMore();

    engine::Deferred<Options> _options{this, &MenuSelectPopup::Show};
    int _selected = 0;
};
