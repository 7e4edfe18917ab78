/*
 * Ties a floating bar to an actor and keeps one icon for each of its conditions. Setup registers
 * the bar with the unit and stores whom it is for; the deferred field then leads to Show, which
 * fills the gauge, follows the actor and activates the bar. Icons carry the condition's UId as
 * their name, and that is how a removal finds them.
 */
#include "stage/hud/ActorHpBar.h"

#include "actors/Abnormality.h"
#include "core/ResourceManager.h"
#include "engine/ui/Layout.h"
#include "engine/ui/Sprite.h"
#include "stage/StageInstance.h"
#include "stage/hud/HpBar.h"
#include "stage/hud/UIFollowTarget.h"
#include "units/Unit.h"

REGISTER_COMPONENT(ActorHpBar);

void ActorHpBar::Setup(StageInstance* stage, int targetId) {
    // The cast gives null for a missing actor and for one that isn't a Unit, and the registration
    // is then skipped.
    if (auto* unit = dynamic_cast<Unit*>(stage->FindActor(targetId))) unit->SetHpBarObj(&Host());
    _whose = Whose{stage, targetId};
}

void ActorHpBar::Show() {
    StageInstance* stage = _whose->stage;
    // Looked up again by id, because the actor may have left since Setup. The bar then isn't
    // activated here.
    Actor* actor = stage ? stage->FindActor(_whose->targetId) : nullptr;
    if (!actor) return;
    Part<HpBar>("HpBar").Setup(stage, actor->Id());
    auto* follow = Host().Get<UIFollowTarget>();
    follow->target = &actor->Host();
    follow->yOffset = actor->Desc()->_hudPositionY;

    // In a pub the frame and cover are switched off.
    const bool framed = !stage->IsPub();
    for (auto* frame : {Host().Get<ui::Sprite>(), Find<ui::Sprite>("Cover")})
        if (frame) frame->SetEnabled(framed);
    auto& icons = Part<ui::Grid>("AbnormalIcons");
    // A bar from the pool may still carry the icons of the actor it served before.
    icons.Host().DestroyChildren();
    icons.Reposition();
    Host().SetActive(true);
}

void ActorHpBar::AddAbnormality(const Abnormality& abnormality) {
    auto& icons = Part<ui::Grid>("AbnormalIcons");
    engine::Object* icon = ResourceManager::Create("Prefab/UI/AbnormalityIcon", &icons.Host());
    if (!icon) return;
    // RemoveAbnormality searches for this name, so both must build it from the UId in the same
    // way.
    icon->SetName(std::to_string(abnormality.UId()));
    icon->Get<ui::Sprite>()->SetName(abnormality.Desc()->_icon);
    icons.AddChild(*icon);
}

void ActorHpBar::RemoveAbnormality(const Abnormality& abnormality) {
    auto& icons = Part<ui::Grid>("AbnormalIcons");
    engine::Object* icon = icons.Host().Find(std::to_string(abnormality.UId()));
    if (!icon) return;
    icon->Destroy();
    icons.Reposition();
}
