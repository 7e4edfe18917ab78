#pragma once

#include "screens/Pages.h"
#include "shell/SpinePopupBase.h"

// The guild's book of monsters: an icon for each, which opens its page. All of them are there from the start.
class MonsterBookPopup final : public SpinePopupBase {
public:
    static constexpr int NUMBER_OF_SLOT_PER_PAGE = 20;

    static void Describe(engine::ClassInfo& as);

    void Setup();
    void Sync() override;

private:
    void OnClickBackwardButton();
    void OnClickForwardButton();

    Pages _pages{NUMBER_OF_SLOT_PER_PAGE};
};
