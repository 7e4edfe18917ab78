/*
 * Creates the widgets that follow actors, finds them again by names made from the actors' ids, and
 * keeps them from covering each other. Attach must come first, as it finds the panels that become
 * their parents; without a panel, the requests end without a widget. FollowWidget makes or finds a
 * widget and ties it to its actor, and the AddHUD methods then fill it in. Arrange works on the
 * children of both panels afterwards, through the offset and the roof of their UIFollowTarget. HP
 * bars go another way: they are taken from a pool and handed back to it.
 */
#include "stage/hud/OverheadWidgets.h"

#include <algorithm>

#include "core/ResourceManager.h"
#include "engine/base/Utf.h"
#include "engine/draw/Camera.h"
#include "engine/files/Localization.h"
#include "engine/scene/Scene.h"
#include "engine/ui/Label.h"
#include "engine/ui/Panel.h"
#include "stage/StageInstance.h"
#include "stage/hud/ActorHUDChat.h"
#include "stage/hud/ActorHpBar.h"
#include "stage/hud/BubblePlace.h"
#include "stage/hud/UIFollowTarget.h"
#include "stage/view/StageCamera.h"
#include "units/SkillDamageInfo.h"
#include "units/Unit.h"

namespace {

constexpr Color WHITE{1, 1, 1, 1}, RED{1, 0, 0, 1}, YELLOW{1, 0.92156863f, 0.015686275f, 1};
constexpr float TEXT_STAYS = 0.5f, CRITICAL_SIZE = 1.5f;
constexpr float ABOVE_HEAD = 0.5f;  // names and numbers, over the place of the HP bar
constexpr float TEXTS_RISE = 100;   // with the height of their letters
constexpr float BESIDE_BAR = 80;    // the skull, and half of a number
constexpr vec3 OUT_OF_SIGHT{0, 10000, 0};

}  // namespace

void OverheadWidgets::Attach(engine::Object& stageUI) {
    _hudPanelLower = stageUI.Find("HUDPanel-Lower");
    _hudPanelUpper = stageUI.Find("HUDPanel-Upper");
    _bossBar = stageUI.Find("BossHp");
    _uiCamera = engine::Scene::Current().FindAnywhere("UI Root/Camera");
}

void OverheadWidgets::ShowBarsAndNames(bool show) { Show(_hudPanelLower, show); }

// Stored bars are children of the lower panel and go with it, so the pool is emptied as well.
void OverheadWidgets::Cleanup() {
    for (engine::Object* panel : {_hudPanelLower.Get(), _hudPanelUpper.Get()})
        if (panel) panel->DestroyChildren();
    _hpBarObjPool.clear();
}

// Numbers, names and bubbles

// The one widget of its kind that the actor has, by its name.
template <class T>
T* OverheadWidgets::FollowWidget(Actor& target, std::string_view prefab, engine::Object* panel, const std::string& name,
                                 float height) {
    if (!panel) return nullptr;
    // The name is the key, so it must differ between the kinds on one panel. For actor 7 the
    // numbers are "7" and the bubble is "c7" on the upper panel, and the name is "n7" on the lower
    // one.
    engine::Object* widget = panel->Find(name);
    if (!widget) {
        widget = ResourceManager::Create("Prefab/UI/" + std::string(prefab), panel);
        if (!widget) return nullptr;
        widget->SetName(name);
        widget->SetLocalScale(1);
        widget->SetLocalPosition(OUT_OF_SIGHT);  // it may be drawn once before it has begun to follow
    }
    auto* follow = widget->Get<UIFollowTarget>();
    // While the widget still follows this actor nothing is set again, so another height in a later
    // call has no effect.
    if (follow && follow->target != &target.Host()) {  // a new one, or one that its actor has let go
        follow->target = &target.Host();
        follow->uiCamera = _uiCamera ? _uiCamera->Get<engine::Camera>() : nullptr;
        follow->gameCamera = Floor().Camera().Lens();
        follow->yOffset = height;
        target.FollowedBy(follow);
    }
    return widget->Get<T>();
}

void OverheadWidgets::AddHUDText(Actor* target, const std::string& text, Color color) {
    ShowText(target, text, color, 1);
}

// With a _hudPositionY of 3, the text starts at 1.5 for a boss and at 3.5 for the others. In event
// mode no text is shown.
void OverheadWidgets::ShowText(Actor* target, const std::string& text, Color color, float size) {
    if (!target || !target->Desc() || Floor().IsEventMode()) return;
    // A boss is tall: above his head, they would soon be out of the picture.
    const float head = target->Desc()->_hudPositionY, height = target->IsBoss() ? head / 2 : head + ABOVE_HEAD;
    if (auto* texts = FollowWidget<ui::FloatingText>(*target, "ActorHUDText", _hudPanelUpper,
                                                     std::to_string(target->Id()), height))
        texts->Add(text, color, TEXT_STAYS, size);
}

// Props that can't be destroyed get no number. The player's side sees its damage in red, even a 0;
// for the others a 0 becomes the word for ABSORB, and a critical hit is yellow and half as large
// again.
void OverheadWidgets::AddHUDText(Actor* target, const SkillDamageInfo& info) {
    if (!target || !target->Desc()) return;
    const ActorDescriptor& desc = *target->Desc();
    if (desc._type != ActorDescriptor::ActorType::UNIT && !desc._destroyable) return;
    if (target->Team() == ActorTeam::PLAYER) return AddHUDText(target, std::to_string(info.Damage), RED);
    if (info.Damage == 0) return AddHUDText(target, engine::Localized("ABSORB"), RED);
    ShowText(target, std::to_string(info.Damage), info.IsCritical ? YELLOW : WHITE,
             info.IsCritical ? CRITICAL_SIZE : 1);
}

void OverheadWidgets::AddHUDName(Actor* target, ItemDescriptor::ItemRarity rarity) {
    if (!target || !target->Desc()) return;
    auto* label = FollowWidget<ui::Label>(*target, "ActorHUDName", _hudPanelLower, "n" + std::to_string(target->Id()),
                                          target->Desc()->_hudPositionY + ABOVE_HEAD);
    if (!label) return;
    label->SetColor(ItemDescriptor::GetRarityColor(rarity));
    label->SetKey(target->Desc()->_name);
    target->SetNameObj(&label->Host());
}

// All items share a few props, whose names tell nothing.
void OverheadWidgets::AddHUDName(Actor& target, const ItemDescriptor& item) {
    // This call makes the label, gives it the prop's own name and stores it as the actor's name
    // object, which is how the next line reaches it to put the item's name there.
    AddHUDName(&target, item._rarity);
    engine::Object* name = target.NameObj();
    if (name) name->Get<ui::Label>()->SetKey(item.GetLocalNameKey());
}

// What lies on one cell, or beside it, is named line by line. So is who stands there in the pub, where bars are names.
void OverheadWidgets::StackNames() {
    if (!_hudPanelLower) return;
    std::vector<Rect> taken;
    for (const auto& name : _hudPanelLower->Children()) {
        const auto* label = name->Get<ui::Label>();
        // In the pub a child without a label of its own is an HP bar, whose inner label is the
        // name to be placed.
        if (!label && Floor().IsPub()) label = name->Find<ui::Label>("HpBar/Label");
        if (!label || !label->IsVisible()) continue;
        UIFollowTarget& follow = *name->Get<UIFollowTarget>();
        Rect place = ui::Placed(label->TextRect(), label->Host(), *_hudPanelLower);
        // The lift of the last frame is taken out before measuring. Otherwise it would count as
        // part of the place, and the names would move a little with every frame.
        place.y -= follow.offset.y;
        follow.offset.y = 0;
        const auto covers = [&](const Rect& other) { return ui::Overlap(place, other) > 0; };
        // After each lift the search begins again from the first place, since the name may now
        // cover one that it was clear of before. A name at 10 over one from 0 to 20 is lifted by 0
        // + 20 + 1 - 10 = 11, to 21. Each lift goes upwards and past the place that it met, so the
        // loop ends.
        for (auto other = taken.begin(); (other = std::ranges::find_if(taken, covers)) != taken.end();) {
            const float lift = other->y + other->height + 1 - place.y;
            place.y += lift;
            follow.offset.y += lift;
        }
        taken.push_back(place);
    }
}

// The numbers of whoever stands far up the screen would begin behind the boss's bar. They rise up to it instead.
void OverheadWidgets::LowerTexts() {
    if (!_hudPanelUpper || !_bossBar) return;
    // While the bar isn't running, the roof stays as it is made here and is handed out all the
    // same, so that the texts don't keep the one from before.
    Rect roof;
    if (const auto* ground = _bossBar->Find<ui::Widget>("Ground"); ground && ground->Running()) {
        roof = ui::Placed(ground->LocalRect(), ground->Host(), *_hudPanelUpper);
        // A bar at x 100 and y 280, 400 wide, gives a roof at x 20 and y 180, 560 wide: broader by
        // BESIDE_BAR on both sides, and lower by what the texts still rise.
        roof = {roof.x - BESIDE_BAR, roof.y - TEXTS_RISE, roof.width + 2 * BESIDE_BAR, roof.height};
    }
    for (const auto& texts : _hudPanelUpper->Children())
        if (texts->Get<ui::FloatingText>()) texts->Get<UIFollowTarget>()->roof = roof;
}

void OverheadWidgets::Arrange() {
    StackNames();
    LowerTexts();
}

engine::Object* OverheadWidgets::AddHUDChat(Actor* target, const std::string& text, float duration) {
    if (!target || !target->Desc() || !target->IsAlive() || !_hudPanelUpper) return nullptr;
    const std::string name = "c" + std::to_string(target->Id());
    if (engine::Object* known = _hudPanelUpper->Find(name)) {
        const auto* words = known->Get<ActorHUDChat>();
        // The same words again leave the bubble as it is, and its duration doesn't start anew.
        // Other words take a new bubble, because the prefab depends on the length of the text.
        if (known->Active() && words && words->Text() == text) return known;
        target->Unfollow(known->Get<UIFollowTarget>());
        known->Destroy();
    }
    // A text of length 1, such as "3", gets the small box; "12" already gets the chat bubble.
    const char* prefab = engine::Length16(text) == 1 ? "ActorCountBox" : "ActorHUDChat";
    auto* bubble = FollowWidget<ActorHUDChat>(*target, prefab, _hudPanelUpper, name, target->Desc()->_hudPositionY);
    if (!bubble) return nullptr;
    bubble->Setup(text, duration);
    if (auto* place = bubble->Host().Get<BubblePlace>()) place->Setup(*target);
    return &bubble->Host();
}

// HP bars

engine::Object* OverheadWidgets::RequestHpBar(Unit* target) {
    if (!target || !_hudPanelLower || (target == Hero() && !Floor().IsPub())) return nullptr;
    // Bars that were destroyed while they lay in the pool leave empty references. These are
    // dropped first, so that front() gives a bar that still exists.
    std::erase_if(_hpBarObjPool, [](const auto& bar) { return !bar; });
    engine::Object* bar = nullptr;
    if (!_hpBarObjPool.empty()) {
        bar = _hpBarObjPool.front();
        _hpBarObjPool.erase(_hpBarObjPool.begin());
    } else {
        bar = ResourceManager::Create("Prefab/UI/ActorHpBar", _hudPanelLower);
        if (!bar) return nullptr;
        bar->SetLocalPosition(vec3(0));
        bar->SetLocalScale(1);
    }
    bar->Get<ActorHpBar>()->Setup(&Floor(), target->Id());
    return bar;
}

void OverheadWidgets::StoreHpBar(engine::Object* hpBarObj) {
    if (!hpBarObj || !hpBarObj->Get<ActorHpBar>()) return;
    hpBarObj->SetActive(false);
    // A bar that is handed back twice is stored once; otherwise two units could be given the same
    // one.
    if (std::find(_hpBarObjPool.begin(), _hpBarObjPool.end(), hpBarObj) == _hpBarObjPool.end())
        _hpBarObjPool.emplace_back(hpBarObj);
}
