#pragma once

#include "shell/PopupBase.h"

class ItemSlot;

// Sets gems into the sockets of a piece of equipment, and takes them out.
class SpinelPopup final : public PopupBase {
public:
    void Setup(ItemSlot& slot);
};
