/*
 * Shows an actor's words in a bubble that grows with its text and closes after a time or on a tap.
 * Setup stores the words, and the deferred field leads to Show, which sizes the bubble and decides
 * how it will end. OnEnable plays the opening tween and Close plays it backward; when that has
 * finished, the object is deactivated, not destroyed, so it can be enabled again.
 */
#include "stage/hud/ActorHUDChat.h"

#include <cmath>

#include "engine/base/Log.h"
#include "engine/scene/Collider.h"
#include "engine/ui/Label.h"
#include "engine/ui/Sprite.h"
#include "engine/ui/Tween.h"

namespace {

REGISTER_COMPONENT(ActorHUDChat);

constexpr float SHORTEST = 0.1f;         // a bubble for less time stays until it is tapped,
constexpr vec3 ANYWHERE{1920, 1920, 0};  // which may happen nearly anywhere
constexpr vec2 MARGIN{36, 22}, SMALLEST{52, 52};
constexpr int MOST_LINES = 8;  // so many have room above a hero, and below
constexpr float WIDER = 50, WIDEST = 600;

}  // namespace

void ActorHUDChat::OnEnable() {
    auto* tween = Host().Get<ui::Tween>();
    if (!tween) return;
    // The handler is in place before the tween starts, so its end can't be missed.
    tween->finished.Set(engine::Bind(this, &ActorHUDChat::OnStartTweenFinished));
    tween->PlayForward();
    tween->ResetToBeginning();
}

void ActorHUDChat::Setup(std::string text, float duration) { _words = Words{std::move(text), duration}; }

const std::string& ActorHUDChat::Text() const {
    static const std::string none;
    // Before Setup there are no words, and the shared empty string keeps the returned reference
    // valid.
    return _words ? _words->text : none;
}

void ActorHUDChat::Show() {
    auto& label = Part<ui::Label>("Label");
    // While the text has more than eight lines the label widens in steps of 50. The width is
    // tested before each step, so it can pass the limit once: 580 becomes 630 and stops there.
    label.SetText(_words->text);
    while (label.LineCount() > MOST_LINES && label.Width() < WIDEST) label.SetWidth(label.Width() + WIDER);
    // A text of 10 by 20 comes to 46 by 42 with its margin and is raised to 52 by 52.
    const vec2 size = glm::max(label.TextSize() + MARGIN, SMALLEST);
    Host().Get<ui::Sprite>()->SetSize(size);
    // Rounding down keeps the label at a whole coordinate: a height of 67 gives 33.
    label.Host().SetLocalPosition({0, std::floor(size.y / 2), 0});

    if (_words->duration >= SHORTEST)
        Run(CloseAfter(_words->duration));
    else
        Host().Add<engine::BoxCollider>().size = ANYWHERE;
}

engine::Routine ActorHUDChat::CloseAfter(float seconds) {
    co_await engine::Seconds(seconds);
    Close();
}

void ActorHUDChat::OnClick() {
    // The collider covers far more than the bubble, so it goes at once and doesn't catch further
    // taps during the closing tween.
    if (auto* collider = Host().Get<engine::BoxCollider>()) collider->Destroy();
    engine::log::Info("ActorHUDChat.OnClick() called.");
    Close();
}

void ActorHUDChat::Close() {
    auto* tween = Host().Get<ui::Tween>();
    if (!tween) return;
    tween->finished.Set(engine::Bind(this, &ActorHUDChat::OnEndTweenFinished));
    tween->PlayBackward();
    tween->ResetToBeginning();
}

void ActorHUDChat::OnStartTweenFinished() {
    Host().Get<ui::Tween>()->finished.Remove(engine::Bind(this, &ActorHUDChat::OnStartTweenFinished));
}

void ActorHUDChat::OnEndTweenFinished() {
    Host().Get<ui::Tween>()->finished.Remove(engine::Bind(this, &ActorHUDChat::OnEndTweenFinished));
    Host().SetActive(false);
}
