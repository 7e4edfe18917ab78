#pragma once

#include "shell/PopupBase.h"

class ShopDescriptor;

// The inside of a town's shop. The town opens it with the dim layer and without smart close.
class ShopPopup final : public PopupBase {
public:
    // Events on the bus.
    static constexpr const char* SHOP_LEVEL_UP = "SHOP_LEVEL_UP";
    static constexpr const char* EXIT_SHOP = "EXIT_SHOP";

    void Setup(const ShopDescriptor& shopDesc) { _shopDesc = &shopDesc; }

private:
    const ShopDescriptor* _shopDesc = nullptr;
};
