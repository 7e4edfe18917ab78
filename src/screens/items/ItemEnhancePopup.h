#pragma once

#include "shell/PopupBase.h"

class ItemSlot;

// Raises a piece of equipment by a level, for gold and another piece.
class ItemEnhancePopup final : public PopupBase {
public:
    void Setup(ItemSlot& slot);
};
