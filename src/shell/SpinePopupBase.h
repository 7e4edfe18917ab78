#pragma once

#include "shell/PopupBase.h"

class CustomEvent;

// The base of the popups that stand to the right on a wide screen, with the figure of the player's hero beside them.
// The figure is passed on: a popup takes over the one that another has left.
class SpinePopupBase : public PopupBase {
public:
    void Close() override;

    void OnStart() override;
    void OnFrame() override;
    void OnDisable() override;

protected:
    virtual void OnDeviceOrientationChanged(CustomEvent& event);
    virtual void SetupPortraitLayout();
    virtual void SetupLandscapeLayout();
    virtual bool RefreshSpineObject();  // whether a figure that was there already is used

    engine::Ref<engine::Object> _spineObj;
    bool _reuseSpine = false;
};
