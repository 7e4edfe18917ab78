#pragma once

#include <string>

#include "engine/scene/Deferred.h"
#include "engine/scene/Object.h"

// What an actor says, in a bubble above it.
class ActorHUDChat final : public engine::Component {
public:
    static void Describe(engine::ClassInfo& as);

    struct Words {
        std::string text;
        float duration = 3;
    };
    void Setup(std::string text, float duration);
    void Close();
    const std::string& Text() const;

    void OnEnable() override;

private:
    void Show();
    void OnStartTweenFinished();
    void OnEndTweenFinished();

    engine::Deferred<Words> _words{this, &ActorHUDChat::Show};
};
