#pragma once

#include "shell/PopupBase.h"

// The skills that the hero has learned, and the sets in which they are taken along. There is one for the whole run
// (SceneManagerGame::SkillPopup); it needs no set-up before it is pushed.
class SkillPopup final : public PopupBase {
public:
    static constexpr const char* SKILL_POPUP_CLOSED = "SKILL_POPUP_CLOSED";  // on the bus, whenever it is hidden

    bool Reusable() const override { return true; }
};
