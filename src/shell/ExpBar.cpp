/*
 * Polls the player's experience once a frame and redraws bar and label if the numbers differ from
 * those last shown. Current picks the level or the adventure count, and Show turns it into width,
 * colour and text.
 */
#include "shell/ExpBar.h"

#include <cmath>
#include <cstdio>

#include "account/EgoPlayer.h"
#include "core/StringHelper.h"

namespace {

REGISTER_COMPONENT(ExpBar);

constexpr Color ORANGE{0.91764706f, 0.49019608f, 0.25490198f}, RED{0.5137255f, 0.02745098f, 0.02745098f};

}  // namespace

void ExpBar::Describe(engine::ClassInfo& as) {
    as.Field("BarWidth", &ExpBar::BarWidth).Field("BarOffset", &ExpBar::BarOffset);
}

void ExpBar::OnCreate() {
    _expBar = Find("ExpBar")->Get<ui::Sprite>();
    if (engine::Object* label = Find("ExpLabel")) _expLabel = label->Get<ui::Label>();
}

ExpBar::Way ExpBar::Current() {
    const EgoPlayer& player = EgoPlayer::Instance();
    if (player.CanGetExp()) return {false, player.Exp(), player.CurrentLevelExp(), player.NextLevelExp()};
    return {true, player.AdvExp(), 0, player.NextAdvExp()};
}

float ExpBar::Way::Done() const {
    // An empty span counts as done, which also avoids dividing by zero.
    if (end <= start) return 1;
    return std::min(static_cast<float>(exp - start) / static_cast<float>(end - start), 1.f);
}

void ExpBar::OnFrame() {
    const Way way = Current();
    // _shown is empty at first and so differs from any value: the first frame always draws.
    if (_shown != way) Show(way);
    _shown = way;
}

void ExpBar::Show(const Way& way) {
    const float done = way.Done();
    // From 1000 to 3000, 2500 points give 0.75, hence 534 of 712 plus the offset. Progress before
    // the start is drawn as 0.
    _expBar->SetWidth(static_cast<float>(BarOffset) + std::trunc(std::max(done, 0.f) * static_cast<float>(BarWidth)));
    // Done stops at 1, so the colour has to tell that the points exceed the goal.
    if (way.adventure) _expBar->SetColor(way.exp > way.end ? RED : ORANGE);
    if (!_expLabel) return;
    if (way.adventure) {
        _expLabel->SetText(StringHelper::GroupDigits(way.exp) + " / " + StringHelper::GroupDigits(way.end));
        return;
    }
    char percent[32];
    std::snprintf(percent, sizeof percent, "%.2f%%", static_cast<double>(done * 100));
    _expLabel->SetText(percent);
}
