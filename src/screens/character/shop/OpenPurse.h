#pragma once

#include "engine/scene/Component.h"

// On a shop that can open in a dungeon, where the resource bar is put away: shows the bar as long as the shop is open.
class OpenPurse final : public engine::Component {
public:
    void OnFrame() override;
    void OnDisable() override;

private:
    bool _opened = false;  // by this shop
};
