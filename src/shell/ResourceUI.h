#pragma once

#include <optional>

#include "engine/scene/Component.h"
#include "engine/scene/Object.h"
#include "engine/ui/Label.h"

// The bar with the player's gold, crystals and research points. It stands under the UI root for the whole run and
// follows every change by itself; screens only move it out of their way (SceneManagerGame::ResourceOverlay).
class ResourceUI final : public engine::Component {
public:
    static void Describe(engine::ClassInfo& as);

    void MoveLeft() { MoveTo(-360); }  // beside a popup that stands on the right
    void MoveCenter() { MoveTo(0); }
    void Show() { _background->SetActive(true); }
    void Hide() { _background->SetActive(false); }

    void OnCreate() override;
    void OnEnable() override;
    void OnFrame() override;

private:
    struct Amount {
        engine::Ref<ui::Label> label;
        std::optional<int> shown;
        void Follow(int amount);
    };

    void MoveTo(float x);
    void OnClickGetButton();
    void OnClickGetGoldButton();

    engine::Ref<engine::Object> _background;
    Amount _gold, _crystal, _rp;
};
