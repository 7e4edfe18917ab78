/*
 * Draws the life bar of a unit, with its level and name and, for one that isn't a player, a gauge
 * for its phase. Show writes the texts and calls Fill; OnFrame then refreshes the hero's level or
 * the phase, and calls Fill again only when the life or its maximum has changed. Fill keeps both
 * numbers in _hp and _maxHp for that comparison, so nothing else should write them.
 */
#include "screens/character/hud/UnitHpBar.h"

#include <algorithm>
#include <cmath>

#include "account/EgoPlayer.h"
#include "actors/control/AIInputController.h"
#include "data/battle/PlayerDescriptor.h"
#include "data/economy/ItemDescriptor.h"
#include "engine/base/Parse.h"
#include "engine/ui/Label.h"
#include "engine/ui/Layout.h"
#include "engine/ui/Sprite.h"
#include "stage/StageInstance.h"
#include "units/Unit.h"

namespace {

REGISTER_COMPONENT(UnitHpBar);

constexpr float FULL_GAUGE = 260;

// How much of the way to that transfer is behind it: 0 to 1. What can't be counted is near at any time.
float ProgressTo(const AITransferDescriptor& transfer, const AIPhaseState& phase) {
    const auto part = [](int count, std::string_view needed) {
        float number = 0;
        // Text that is no number, or a number that isn't above 0, counts as reached. Otherwise 3
        // of 4 gives 0.75, and 6 of 4 stays at 1.
        if (!engine::ReadNumber(needed, number) || number <= 0) return 1.f;
        return std::clamp(static_cast<float>(count) / number, 0.f, 1.f);
    };
    const std::string_view value = transfer._value;
    switch (transfer._type) {
        case AITransferType::TURN:
            return part(phase.TurnCount, value);
        case AITransferType::ACCUMULATE_DAMAGE:
            return part(phase.DamageCount, value);
        case AITransferType::SKILL_DAMAGE: {  // "skill;hits"
            // With "12;5" and two hits counted for skill 12 the result is 2 / 5 = 0.4. Without the
            // semicolon or a readable skill it is 1.
            const auto mark = value.find(';');
            int skill = 0;
            if (mark == value.npos || !engine::ReadNumber(value.substr(0, mark), skill)) return 1;
            const int* hits = phase.ReceiveSkillDict.Find(skill);
            return hits ? part(*hits, value.substr(mark + 1)) : 1;
        }
        default:
            return 1;
    }
}

}  // namespace

void UnitHpBar::Describe(engine::ClassInfo& as) {
    as.Field("BarWidth", &UnitHpBar::BarWidth).Field("BarOffset", &UnitHpBar::BarOffset);
}

void UnitHpBar::Setup(Unit* unit, std::string name) { _whose = Whose{unit, std::move(name)}; }

void UnitHpBar::Show() {
    Unit* unit = TargetUnit();
    if (!unit) return;
    auto& label = Part<ui::Label>("Label");
    if (unit->Type() == Unit::UnitType::MONSTER) {
        const std::string& name = _whose->name;
        label.SetText("Lv." + std::to_string(unit->Level()) + " " +
                      (name.empty() ? unit->Desc()->LocalizedName() : name));
        label.SetColor(ItemDescriptor::GetRarityColor(ItemDescriptor::ItemRarity::UNIQUE));
    } else {
        ShowHeroLevel(*unit);
    }
    unit->SetAbnormalIconGrid(Find<ui::Grid>("AbnormalIcons"));
    Fill();
}

void UnitHpBar::OnFrame() {
    Unit* unit = TargetUnit();
    if (!unit) return;
    if (unit->Type() == Unit::UnitType::PLAYER) {
        ShowHeroLevel(*unit);
    } else {
        // A fallen unit hides its bar before its phase is looked at. The hero's bar stays, and
        // Fill brings it down to 0.
        if (unit->IsFallen()) return Host().SetActive(false);
        ShowPhase(*unit);
    }
    if (unit->Hp() != _hp || unit->MaxHp() != _maxHp) Fill();
}

void UnitHpBar::Fill() {
    const Unit& unit = *TargetUnit();
    _hp = unit.Hp();
    _maxHp = unit.MaxHp();
    // Life beyond the maximum or below zero stays within the bar, and a maximum of 0 gives an
    // empty one instead of a division by zero.
    const float part = _maxHp > 0 ? std::clamp(static_cast<float>(_hp) / static_cast<float>(_maxHp), 0.f, 1.f) : 0;
    // The offset is there even at no life: with an offset of 10 and a width of 200, half the life
    // gives 10 + 100 = 110.
    const int width = BarOffset + static_cast<int>(part * static_cast<float>(BarWidth));
    Part<ui::Sprite>("HpBar").SetWidth(static_cast<float>(width));
    if (engine::Object* edge = Find("HpBar/Edge")) {
        edge->SetActive(width != BarWidth);
        edge->SetLocalPosition({width, 0, 0});
    }
    // For a player "Label" holds the life as a number, never below 0; for a monster Show has put
    // level and name there.
    if (unit.Type() == Unit::UnitType::PLAYER) Part<ui::Label>("Label").SetText(std::to_string(std::max(_hp, 0)));
}

void UnitHpBar::ShowHeroLevel(const Unit& hero) {
    auto* label = Find<ui::Label>("LevelLabel");
    if (!label) return;
    const StageInstance* stage = hero.CurrentStage();
    // The unit passed in only tells the stage, and the label is hidden in event mode. Level and
    // name come from the account's player.
    label->Host().SetActive(!stage || !stage->IsEventMode());
    const EgoPlayer& player = EgoPlayer::Instance();
    const Character* current = player.Current();
    label->SetText("LV " + std::to_string(player.Level()) + " " +
                   (current && current->Desc() ? current->Desc()->LocalizedName() : ""));
}

void UnitHpBar::ShowPhase(const Unit& boss) {
    engine::Object* state = Find("State");
    const AIInputController* ai = boss.AI();
    if (!state || !ai) return;
    const AIPhaseState* phase = ai->CurrentPhase();
    state->SetActive(phase && phase->Desc._gaugeConditionId > 0);
    // Also covers a missing phase, for which the state has just been switched off, so the phase
    // can be read below.
    if (!state->Active()) return;
    state->Part<ui::Label>("Label").SetText(phase->Desc.GaugeDesc());
    // Only the transfer that the phase names for its gauge counts: halfway there, the width is 0.5
    // × 260 = 130. If none matches, the gauge keeps its width.
    for (const auto& [transfer, left] : phase->TransCount)
        if (transfer->_id == phase->Desc._gaugeConditionId)
            return state->Part<ui::Sprite>("Gauge").SetWidth(std::trunc(ProgressTo(*transfer, *phase) * FULL_GAUGE));
}
