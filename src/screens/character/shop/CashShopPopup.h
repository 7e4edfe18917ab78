#pragma once

#include "shell/SpinePopupBase.h"

// The catalogue of items that are sold for crystals.
class CashShopPopup final : public SpinePopupBase {
public:
    void Setup() {}
};
