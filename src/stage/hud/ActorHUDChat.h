#pragma once

#include <string>

#include "engine/scene/Deferred.h"
#include "engine/scene/Object.h"
#include "engine/ui/Pointer.h"

// What an actor says, in a bubble above it.
class ActorHUDChat final : public engine::Component, public ui::Touchable {
public:
    struct Words {
        std::string text;
        float duration = 3;  // seconds; 0: until it is tapped
    };
    void Setup(std::string text, float duration);
    void Close();
    const std::string& Text() const;

    void OnEnable() override;
    void OnClick() override;

private:
    void Show();
    engine::Routine CloseAfter(float seconds);
    void OnStartTweenFinished();
    void OnEndTweenFinished();

    engine::Deferred<Words> _words{this, &ActorHUDChat::Show};
};
