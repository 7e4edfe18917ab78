/*
 * Shows a short note, keeps it clear of whatever else is open and hides it again after a delay.
 * Setup restarts the clock and the opening animation, OnFrame moves the note and calls Close when
 * time is up, and the end of the backward animation switches the object off. The object is reused,
 * so Setup has to reset everything that an earlier showing left behind.
 */
#include "shell/MessagePopup.h"

#include <algorithm>

#include "engine/Clock.h"
#include "engine/ui/Label.h"
#include "engine/ui/Tween.h"
#include "shell/SceneManagerGame.h"
#include "shell/SideLayout.h"

namespace {

REGISTER_COMPONENT(MessagePopup);

struct Room {
    vec2 middle;
    float width;  // of the text
};

template <class Screen>
bool IsOpen(const SceneManagerGame& manager) {
    // Only direct children of the UI root that are switched on count.
    return std::ranges::any_of(manager.UIRoot()->Children(),
                               [](const auto& screen) { return screen->Active() && screen->template Get<Screen>(); });
}

// A question, or a sheet that fills its part of the screen, is what the note tells about, so the note keeps off it.
Room RoomForNote() {
    constexpr Room free{{0, 150}, 600}, belowQuestion{{0, -265}, 600};
    constexpr Room aboveSheet{{0, 440}, 600}, besideSheet{{-360, -200}, 430};
    if (!SceneManagerGame::HasInstance()) return free;
    const SceneManagerGame& manager = *SceneManagerGame::Instance();
    // The question goes first: with a sheet open as well, the note still goes below the question.
    if (IsOpen<AlertPopup>(manager)) return belowQuestion;
    if (!IsOpen<SideLayout>(manager)) return free;
    return manager.IsLandscape() ? besideSheet : aboveSheet;
}

void Place(engine::Object& note) {
    const Room room = RoomForNote();
    note.SetLocalPosition(vec3(room.middle, 0));
    note.Part<ui::Label>("Label").SetWidth(room.width);
}

}  // namespace

void MessagePopup::Setup(std::string_view message, float delay) {
    _startTime = engine::Clock::Current().RealNow();
    _delayTime = delay;
    // A note may be set up again while it is fading out. Clearing this and replacing the finished
    // handler keeps the old closing from hiding the new text.
    _closing = false;
    Text("Label", message);
    Place(Host());
    auto* tween = Host().Get<ui::Tween>();
    tween->finished.Set(engine::Bind(this, &MessagePopup::OnStartTweenFinished));
    tween->PlayForward();
    tween->ResetToBeginning();
}

void MessagePopup::OnFrame() {
    // Repeated each frame, because a question or a sheet may open or the screen may turn while the
    // note shows.
    Place(Host());
    // Real time from Setup on, opening included: with a delay of 1 and a start at 10.0, the first
    // frame at 11.0 or later closes it.
    if (engine::Clock::Current().RealNow() - _startTime >= _delayTime) Close();
}

void MessagePopup::Close() {
    // OnFrame calls this again in each frame of the closing animation, which must not start over.
    if (_closing) return;
    _closing = true;
    auto* tween = Host().Get<ui::Tween>();
    tween->finished.Set(engine::Bind(this, &MessagePopup::OnEndTweenFinished));
    tween->PlayBackward();
}

void MessagePopup::OnEndTweenFinished() {
    Host().Get<ui::Tween>()->finished.Clear();
    if (_closing) Host().SetActive(false);
}
