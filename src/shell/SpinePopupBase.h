#pragma once

#include "shell/PopupBase.h"
#include "shell/SideLayout.h"

// The base of the popups that stand to the right on a wide screen, with the figure of the player's hero beside them.
// A popup with another base gets the same from a SideLayout in its template.
class SpinePopupBase : public PopupBase {
public:
    void OnStart() override { Host().Add<SideLayout>(); }
};
