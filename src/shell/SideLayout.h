#pragma once

#include "engine/scene/Component.h"
#include "engine/scene/Object.h"

// On a popup that is 720 wide: on a wide screen it stands to the right, with the resource bar and the figure of the
// player's hero to its left; on an upright one it stands alone in the middle. It follows the device, the hero and the
// stack of popups by itself, however the popup is opened and left:
//
//     <component type="SideLayout" figure="false"/>
//
// All such popups share one figure, which shows while the one on top wants it.
class SideLayout final : public engine::Component {
public:
    static void Describe(engine::ClassInfo& as);

    static vec3 FigurePlace();  // also for a screen that has a figure of its own

    void OnEnable() override;
    void OnFrame() override { LayOut(); }
    void OnDisable() override;

private:
    void LayOut();

    bool _figure = true;
};
