#pragma once

#include "shell/PopupBase.h"

// The currency shop: packs of crystals for money, or packs of gold for crystals.
// Open it with SceneManagerBase::ShowInAppPopup(InAppPopup::GOLD).
class InAppPopup final : public PopupBase {
public:
    enum ProductType : int { UNKNOWN = 0, CRYSTAL, GOLD };

    void Setup(ProductType type) { _type = type; }

private:
    ProductType _type = UNKNOWN;
};
