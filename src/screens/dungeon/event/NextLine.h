#pragma once

#include "engine/ui/Label.h"
#include "engine/ui/Tween.h"

// What a label says fades out by its tween; then `write` gives it other words, and those fade in. An empty label gets
// them at once. A line that comes meanwhile takes the place of the one that waits.
inline void FadeIntoNextLine(ui::Label& label, engine::Handler<void()> write) {
    ui::Tween& tween = *label.Host().Get<ui::Tween>();
    const auto fadeIn = [&tween, write] {
        write();
        tween.PlayForward();
        tween.ResetToBeginning();
        tween.finished.Clear();
    };
    if (label.Text().empty()) return fadeIn();
    tween.finished.Set(fadeIn);
    tween.PlayBackward();
    tween.ResetToBeginning();
}
