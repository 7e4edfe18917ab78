#pragma once

#include "shell/PopupBase.h"

class Character;

// The sheet of the hero: the level, the numbers that count in a fight, and what the hero wears. There is one for the
// whole run.
class CharacterPopup final : public PopupBase {
public:
    static CharacterPopup* Shared();  // the game's; none if it has no such sheet
    // Sets that one up for the current hero, and pushes it.
    static CharacterPopup* Open(bool stageMode = false, bool skipTweening = false);

    void Setup(Character* hero, bool stageMode);

    bool Reusable() const override { return true; }
};
