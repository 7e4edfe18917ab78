#pragma once

#include "data/world/NpcDescriptor.h"
#include "shell/PopupBase.h"

class ItemBag;

// Takes items of one bag apart.
class ItemDecomposePopup final : public PopupBase {
public:
    void Setup(NpcDescriptor::NpcType npcType, ItemBag& targetBag, int maxDecomposeCount);
};
