#pragma once

#include <string>

#include "engine/base/Handler.h"
#include "shell/PopupBase.h"

// What SceneManagerBase::ShowItemMultiSellPopup asks.
struct ItemMultiSellOptions {
    engine::Handler<void()> confirmCallback;
    int gold = 0;
    bool dumpMode = false;       // they are thrown away, not sold
    bool confirmRarity = false;  // one of them is precious: the player is asked twice
    std::string refusal;         // one of them has to stay, as this says
};

// Asks whether all the chosen items are really to go.
class ItemMultiSellPopup final : public PopupBase {
public:
    static void Describe(engine::ClassInfo& as);

    void Setup(ItemMultiSellOptions options);

private:
    void OnClickConfirmButton();

    ItemMultiSellOptions _options;
};
