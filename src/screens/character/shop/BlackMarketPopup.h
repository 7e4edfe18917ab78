#pragma once

#include "shell/SpinePopupBase.h"

// What the smuggler has on offer.
class BlackMarketPopup final : public SpinePopupBase {
public:
    void Setup(int blackMarketId) { _id = blackMarketId; }

private:
    int _id = 0;
};
