/*
 * Shows short texts that rise from their host, stack without covering each other and fade out. Add
 * makes a child label for each one, and OnFrame ages, removes, lifts and fades them. Entries stand
 * in order of age, the newest last, which the stacking relies on.
 */
#include <algorithm>

#include "engine/Clock.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Label.h"

namespace ui {

REGISTER_COMPONENT(FloatingText);

namespace {
constexpr float fade = 0.5f;  // seconds at the end
constexpr float jump = 0.12f, jumpSize = 1.6f;
}  // namespace

void FloatingText::Describe(engine::ClassInfo& as) {
    as.Field("rise", &FloatingText::_rise).Field("fontSize", &FloatingText::_fontSize);
    as.Field("bold", &FloatingText::_bold);
    as.Element("floating");
}

void FloatingText::Add(std::string_view text, Color color, float staySeconds, float size) {
    Label& label = Host().AddChild("Text").Add<Label>();
    label.SetFontSize(_fontSize * size);
    label.SetBold(_bold);
    // Enlarged texts lie above the ordinary ones.
    label.SetDepth(size > 1 ? 2 : 1);
    label.SetOverflow(Overflow::Grow);
    label.SetOutline({0, 0, 0, 0.8f});
    label.SetColor(color);
    label.SetText(text);
    // A negative stay would shorten the fade, and could make the total time that OnFrame divides
    // by zero.
    _entries.push_back({&label, std::max(staySeconds, 0.f)});
}

void FloatingText::OnDisable() {
    for (const Entry& entry : _entries)
        if (entry.label) entry.label->Host().Destroy();
    _entries.clear();
}

void FloatingText::OnFrame() {
    const float seconds = engine::Clock::Current().Delta();
    for (Entry& entry : _entries) entry.age += seconds;
    // Also drops entries whose label is gone, so the loop below can use each label unchecked.
    std::erase_if(_entries, [](const Entry& entry) {
        if (entry.label && entry.age < entry.stay + fade) return false;
        if (entry.label) entry.label->Host().Destroy();
        return true;
    });

    // The newest begins at the bottom and pushes the older ones up.
    float lowest = 0;
    for (auto entry = _entries.rbegin(); entry != _entries.rend(); ++entry) {
        const float target = std::max(lowest, _rise * entry->age / (entry->stay + fade));
        // Closes a fifth of the gap in a frame of 1/60 second; the limit of 1 keeps a slow frame
        // from overshooting.
        entry->height += (target - entry->height) * std::min(1.f, seconds * 12);
        lowest = entry->height + entry->label->Height();
        entry->label->Host().SetLocalPosition({0, entry->height, 0});
        entry->label->SetAlpha(std::min(1.f, (entry->stay + fade - entry->age) / fade));
    }
}

}  // namespace ui
