/*
 * Shows an actor's hit points as the width of a sprite and redraws only when they differ from the
 * values last drawn. Setup stores whom the bar belongs to, and Show is the callback that sets up
 * picture, colour and text for that actor. Fill does the measuring for both Show and OnFrame and
 * records what it drew.
 */
#include "stage/hud/HpBar.h"

#include <algorithm>
#include <cmath>

#include "data/battle/MonsterDescriptor.h"
#include "data/economy/ItemDescriptor.h"
#include "engine/ui/Label.h"
#include "engine/ui/Sprite.h"
#include "stage/StageInstance.h"
#include "units/Unit.h"

namespace {

REGISTER_COMPONENT(HpBar);

using Rarity = ItemDescriptor::ItemRarity;

// Monsters are named in the colours of items: the worse the fight, the rarer.
Rarity RankOf(const Actor& actor) {
    using enum MonsterDescriptor::MonsterType;
    const auto* monster = dynamic_cast<const MonsterDescriptor*>(actor.Desc());
    // Actors that aren't described as monsters get the colour of a NAMED one.
    if (!monster) return Rarity::RARE;
    switch (monster->_monsterType) {
        case ZACO:
            return Rarity::POOR;
        case NAMED:
            return Rarity::RARE;
        case BOSS:
            return Rarity::UNIQUE;
        case ULTIMATE:
            return Rarity::EPIC;
        case LEGENDARY:
            return Rarity::LEGENDARY;
        default:
            return Rarity::COMMON;
    }
}

}  // namespace

void HpBar::Describe(engine::ClassInfo& as) {
    as.Field("Width", &HpBar::Width).Field("PlayerSpriteName", &HpBar::PlayerSpriteName);
    as.Field("EnemySpriteName", &HpBar::EnemySpriteName);
}

void HpBar::Setup(StageInstance* stage, int targetId) { _whose = Whose{stage, targetId}; }

// The actor is looked up by its id each time, so the bar keeps no pointer to one that has left the
// stage. An id of 0 stands for nobody.
const Actor* HpBar::Target() const {
    return _whose && _whose->stage && _whose->targetId ? _whose->stage->FindActor(_whose->targetId) : nullptr;
}

void HpBar::Show() {
    const Actor* actor = Target();
    if (!actor) return;
    const bool isPlayer = actor->Team() == ActorTeam::PLAYER, inPub = _whose->stage->IsPub();
    auto* gauge = Host().Get<ui::Sprite>();
    gauge->SetName(isPlayer ? PlayerSpriteName : EnemySpriteName);
    // In a pub a player has only a name, without a gauge.
    gauge->SetEnabled(!isPlayer || !inPub);

    auto& label = Part<ui::Label>("Label");
    label.SetColor(ItemDescriptor::GetRarityColor(isPlayer ? Rarity::COMMON : RankOf(*actor)));
    label.SetText(isPlayer && !inPub ? std::to_string(std::max(actor->Hp(), 0)) : actor->NickName());
    Fill(*actor);
    // This comes after Fill, which may have switched the edge on. It first appears when OnFrame
    // sees a change.
    Part("Edge").SetActive(false);
}

void HpBar::Fill(const Actor& actor) {
    _hp = actor.Hp();
    _maxHp = actor.MaxHp();
    // A maximum of 0 gives an empty bar instead of a division by zero.
    const float part = _maxHp > 0 ? static_cast<float>(_hp) / static_cast<float>(_maxHp) : 0;
    // Whole units only: 33 of 100 points at a width of 50 make 16.5, drawn as 16. Negative hit
    // points count as none.
    const float width = std::trunc(std::max(part, 0.f) * static_cast<float>(Width));
    Host().Get<ui::Sprite>()->SetWidth(width);
    engine::Object& edge = Part("Edge");
    edge.SetLocalPosition({width, 0, 0});
    edge.SetActive(_hp != _maxHp);
}

void HpBar::OnFrame() {
    const Actor* actor = Target();
    // In a pub the bar stays as Show left it.
    if (!actor || _whose->stage->IsPub() || (actor->Hp() == _hp && actor->MaxHp() == _maxHp)) return;
    Fill(*actor);
    // Only a player's label holds a number; the others keep the name that Show wrote.
    if (actor->Team() == ActorTeam::PLAYER) Part<ui::Label>("Label").SetText(std::to_string(std::max(_hp, 0)));
}
