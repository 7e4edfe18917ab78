#pragma once

#include "shell/PopupBase.h"

class DungeonDescriptor;
class DungeonLevelDescriptor;

// The sheet through which the player enters a level of a dungeon.
class EnterLevelPopup final : public PopupBase {
public:
    struct Target {
        const DungeonDescriptor* desc = nullptr;
        const DungeonLevelDescriptor* levelDesc = nullptr;
    };
    void Setup(Target target) { _target = target; }

private:
    Target _target;
};
