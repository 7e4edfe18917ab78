#pragma once

#include <string_view>
#include <vector>

#include "engine/scene/Object.h"

// The show that a screen puts on for something that the server has confirmed. Nothing can be tapped until it ends; it
// ends with its screen at the latest, and takes its sparks along.
//
//     const engine::Ref<ActionEffect> effect = ActionEffect::Begin(Host());
//     effect->Show("ui_skillup", Part("Background/Icon"));
//     co_await engine::Seconds(1);
//     effect->End();
//
// It is only a show. The account is changed before it, by a callback that doesn't need the screen.
class ActionEffect final : public engine::Component {
public:
    static ActionEffect* Begin(engine::Object& screen) { return &screen.Add<ActionEffect>(); }

    void Show(std::string_view name, const engine::Object& over);  // a template of Prefab/Effect/Fx_Ui
    void Cover(std::string_view name);                             // one of Prefab/Spine, over the whole screen
    void Play(std::string_view sound);                             // one of Sound/UI
    void End();

    void OnEnable() override;
    void OnDisable() override { End(); }

private:
    std::vector<engine::Ref<engine::Object>> _shown;
    bool _ended = false;
};
