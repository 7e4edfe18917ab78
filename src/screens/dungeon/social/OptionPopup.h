#pragma once

#include "shell/PopupBase.h"

// The player's settings. Each change holds at once.
class OptionPopup final : public PopupBase {
public:
    static void Open();
};
