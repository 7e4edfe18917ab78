#pragma once

#include <string>
#include <string_view>

#include "engine/base/Handler.h"
#include "engine/scene/Component.h"

class PopupBase;

// A little show after a service, a night's sleep or builders at work, for which the player must wait. It is a show and
// no more: book what was bought before it begins, for it ends with its screen.
class ShopEffect final : public engine::Component {
public:
    static void Describe(engine::ClassInfo& as);

    static void Play(std::string_view path, PopupBase& screen, engine::Handler<void()> finished = {});

    void OnDisable() override { Release(); }

private:
    engine::Routine Perform(engine::Handler<void()> finished);
    void Release();

    float _seconds = 0, _soundAt = 0;
    std::string _sound;
    bool _holdsPlayer = false;
};
