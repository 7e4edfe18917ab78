#pragma once

#include "engine/ui/Button.h"
#include "engine/ui/Label.h"
#include "engine/ui/Sprite.h"

// A button that stands over the world: its icon "Sprite" and its caption "Label", where it has them, take a colour of
// their own in each state.
class HudButton final : public ui::Button {
public:
    static void Describe(engine::ClassInfo& as);

    void SetState(ui::ButtonState state, bool immediate) override;
    void OnCreate() override;

private:
    engine::Ref<ui::Sprite> _icon;
    engine::Ref<ui::Label> _label;
    Color _iconNormalColor{1, 1, 1, 0.8f}, _iconPressedColor{1, 1, 1}, _iconDisabledColor{0.5f, 0.5f, 0.5f};
    Color _labelNormalColor{0.42f, 0.42f, 0.42f}, _labelPressedColor{1, 1, 1}, _labelDisabledColor{0.5f, 0.5f, 0.5f};
};
