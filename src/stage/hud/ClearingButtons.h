#pragma once

#include <vector>

#include "engine/scene/Object.h"
#include "stage/StagePart.h"

namespace ui {
class Widget;
}

// The buttons that lie over the floor: the pad, the one that strikes, the skills. One clears up while an enemy, or a
// cell that is lit, is beneath it.
class ClearingButtons final : public StagePart {
public:
    void Attach(engine::Object& stageUI);
    void Update();

private:
    std::vector<vec2> WhatMustBeSeen() const;  // in the world of the UI camera

    std::vector<engine::Ref<ui::Widget>> _buttons;
};
