/*
 * Answers what the rest of the stage asks to have shown or handed out: numbers, names and bubbles
 * over actors, HP bars, items on the floor or in the bag, effects, a shaken camera and the
 * level-up banner. What hangs over an actor goes through FollowWidget, which finds a widget again
 * by a name built from the actor's id, so the actor needs its id and descriptor first. HP bars
 * instead travel between RequestHpBar and a pool that StoreHpBar fills. A missing panel, prefab or
 * table row usually ends a request early, with null where something is returned.
 */
#include <algorithm>

#include "account/EgoPlayer.h"
#include "account/InventoryManager.h"
#include "account/ItemBase.h"
#include "core/ResourceManager.h"
#include "core/SoundManager.h"
#include "data/battle/EffectDescriptor.h"
#include "data/battle/SoundDescriptor.h"
#include "data/store/TableManager.h"
#include "engine/base/Log.h"
#include "engine/base/Utf.h"
#include "engine/draw/Camera.h"
#include "engine/draw/Effects.h"
#include "engine/files/Localization.h"
#include "engine/ui/Label.h"
#include "engine/ui/Tween.h"
#include "screens/character/hud/UnitHpBar.h"
#include "screens/character/skills/SkillSlotUI.h"
#include "screens/items/GetItemOverlay.h"
#include "screens/items/ItemLook.h"
#include "shell/SceneManagerGame.h"
#include "stage/Map.h"
#include "stage/StageInstance.h"
#include "stage/hud/ActorHUDChat.h"
#include "stage/hud/ActorHpBar.h"
#include "stage/hud/BubblePlace.h"
#include "stage/hud/UIFollowTarget.h"
#include "units/Prop.h"
#include "units/SkillDamageInfo.h"
#include "units/Unit.h"

namespace {

constexpr Color WHITE{1, 1, 1, 1}, RED{1, 0, 0, 1}, YELLOW{1, 0.92156863f, 0.015686275f, 1};
constexpr float TEXT_STAYS = 0.5f, CRITICAL_SIZE = 1.5f;
constexpr float ABOVE_HEAD = 0.5f;  // names and numbers, over the place of the HP bar
constexpr vec3 OUT_OF_SIGHT{0, 10000, 0};

}  // namespace

// Above the heads of actors

// The one widget of its kind that the actor has, by its name.
template <class T>
T* StageInstance::FollowWidget(Actor& target, std::string_view prefab, engine::Object* panel, const std::string& name,
                               float height) {
    if (!panel) return nullptr;
    // The name is the key: a second call with the same name in the same panel gets the widget
    // back. Another kind of widget in that panel therefore needs a name of its own.
    engine::Object* widget = panel->Find(name);
    if (!widget) {
        widget = ResourceManager::Create("Prefab/UI/" + std::string(prefab), panel);
        if (!widget) return nullptr;
        widget->SetName(name);
        widget->SetLocalScale(1);
        widget->SetLocalPosition(OUT_OF_SIGHT);  // it may be drawn once before it has begun to follow
    }
    // Cameras and offset are set only when the target changes. A widget that already follows this
    // actor keeps its old height, whatever is passed in.
    auto* follow = widget->Get<UIFollowTarget>();
    if (follow && follow->target != &target.Host()) {  // a new one, or one that its actor has let go
        follow->target = &target.Host();
        follow->uiCamera = _uiCamera ? _uiCamera->Get<engine::Camera>() : nullptr;
        follow->gameCamera = _mainCamera ? _mainCamera->Get<engine::Camera>() : nullptr;
        follow->yOffset = height;
        target.FollowedBy(follow);
    }
    return widget->Get<T>();
}

void StageInstance::AddHUDText(Actor* target, const std::string& text, Color color) {
    ShowText(target, text, color, 1);
}

void StageInstance::ShowText(Actor* target, const std::string& text, Color color, float size) {
    // Nothing is shown during a scene. The widget is named by the bare id, while bubbles in the
    // same panel carry a "c" before it, so actor 7 can have both "7" and "c7".
    if (!target || !target->Desc() || IsEventMode()) return;
    const float height = target->Desc()->_hudPositionY + ABOVE_HEAD;
    if (auto* texts = FollowWidget<ui::FloatingText>(*target, "ActorHUDText", _hudPanelUpper,
                                                     std::to_string(target->Id()), height))
        texts->Add(text, color, TEXT_STAYS, size);
}

void StageInstance::AddHUDText(Actor* target, const SkillDamageInfo& info) {
    if (!target || !target->Desc()) return;
    const ActorDescriptor& desc = *target->Desc();
    // Things that can't be destroyed show no number.
    if (desc._type != ActorDescriptor::ActorType::UNIT && !desc._destroyable) return;
    // The team is tested before the amount, so a hit of 0 on the player's side shows a red "0",
    // while on others it shows the ABSORB text. A critical hit of 120 on an enemy comes out
    // yellow, at 1.5 times the size.
    if (target->Team() == ActorTeam::PLAYER) return AddHUDText(target, std::to_string(info.Damage), RED);
    if (info.Damage == 0) return AddHUDText(target, engine::Localized("ABSORB"), RED);
    ShowText(target, std::to_string(info.Damage), info.IsCritical ? YELLOW : WHITE,
             info.IsCritical ? CRITICAL_SIZE : 1);
}

void StageInstance::AddHUDName(Actor* target, ItemDescriptor::ItemRarity rarity) {
    if (!target || !target->Desc()) return;
    auto* label = FollowWidget<ui::Label>(*target, "ActorHUDName", _hudPanelLower, "n" + std::to_string(target->Id()),
                                          target->Desc()->_hudPositionY + ABOVE_HEAD);
    if (!label) return;
    label->SetColor(ItemDescriptor::GetRarityColor(rarity));
    label->SetText(engine::Localized(target->Desc()->_name));
    // The actor holds on to its label, so that AddItemProp can fetch it and write the item's name
    // over the descriptor's.
    target->SetNameObj(&label->Host());
}

engine::Object* StageInstance::AddHUDChat(Actor* target, const std::string& text, float duration) {
    if (!target || !target->Desc() || !target->IsAlive() || !_hudPanelUpper) return nullptr;
    const std::string name = "c" + std::to_string(target->Id());
    // The same words in a bubble that is still active leave it as it is, without starting its time
    // again. Otherwise the old bubble goes, since the new text may need the other prefab, and the
    // actor lets go of it before it is destroyed.
    if (engine::Object* known = _hudPanelUpper->Find(name)) {
        const auto* words = known->Get<ActorHUDChat>();
        if (known->Active() && words && words->Text() == text) return known;
        target->Unfollow(known->Get<UIFollowTarget>());
        known->Destroy();
    }
    // A text of one character, such as "3", gets the count box; "10" already counts as 2 and gets
    // the ordinary bubble.
    const char* prefab = engine::Length16(text) == 1 ? "ActorCountBox" : "ActorHUDChat";
    auto* bubble = FollowWidget<ActorHUDChat>(*target, prefab, _hudPanelUpper, name, target->Desc()->_hudPositionY);
    if (!bubble) return nullptr;
    bubble->Setup(text, duration);
    if (auto* place = bubble->Host().Get<BubblePlace>()) place->Setup(*target);
    return &bubble->Host();
}

engine::Object* StageInstance::RequestHpBar(Unit* target) {
    // The hero gets a bar of this kind only in the pub.
    if (!target || !_hudPanelLower || (target == Player() && !IsPub())) return nullptr;
    // A bar may be destroyed while it waits in the pool. Its entry is then null and has to go
    // before the front one is taken.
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
    // New and used bars both pass here, so Setup has to replace what the last owner left. A used
    // one was switched off by StoreHpBar, and this method itself doesn't switch it on.
    bar->Get<ActorHpBar>()->Setup(this, target->Id());
    return bar;
}

void StageInstance::StoreHpBar(engine::Object* hpBarObj) {
    if (!hpBarObj || !hpBarObj->Get<ActorHpBar>()) return;
    hpBarObj->SetActive(false);
    // A bar stored twice would later be handed to two units at once.
    if (std::find(_hpBarObjPool.begin(), _hpBarObjPool.end(), hpBarObj) == _hpBarObjPool.end())
        _hpBarObjPool.emplace_back(hpBarObj);
}

// The boss bar, and the heroes of a ranking

void StageInstance::SetBossHpBar(Unit* bossUnit) {
    auto* bar = _stageUI ? _stageUI->Find<UnitHpBar>("BossHp") : nullptr;
    if (!bar) return;
    if (bossUnit) {
        // The unit shown until now must let go of the icon grid, or it would share it with the new
        // boss.
        if (Unit* last = bar->TargetUnit()) last->SetAbnormalIconGrid(nullptr);
        // An unranked boss passes an empty nickname here, not its level.
        bar->Setup(bossUnit, GetUnitNickName(*bossUnit, false));
    }
    // Without a boss the bar is only hidden; it keeps its last target until the next Setup.
    bar->Host().SetActive(bossUnit != nullptr);
}

void StageInstance::SetLastHitBoss(Actor* bossActor) {
    auto* boss = dynamic_cast<Unit*>(bossActor);
    // Further hits on the same boss, and hits on anything that is no unit, leave the bar alone.
    if (!boss || boss == _lastHitBoss) return;
    _lastHitBoss = boss;
    SetBossHpBar(boss);
}

std::string StageInstance::GetUnitNickName(const Unit& unit, bool useDefault) const {
    if (const PlayerRankingInfo* player = RankedPlayer(unit)) return player->Name;
    return useDefault ? "Lv." + std::to_string(unit.Level()) : "";
}

const StageInstance::PlayerRankingInfo* StageInstance::RankedPlayer(const Unit& unit, int* hero) const {
    // The first three of the ranking, each with two heroes.
    static constexpr int FIRST_HEROES = 11102051, SECOND_HEROES = 11102056, PLAYERS = 3;
    // The id encodes both the place and the hero. 11102057 lies 6 past the first range, which is
    // too far, but 1 past the second, so it is hero 1 of the player at index 1. A unit without a
    // descriptor counts as id 0 and matches neither.
    const int id = unit.Desc() ? unit.Desc()->_id : 0;
    for (const int first : {FIRST_HEROES, SECOND_HEROES}) {
        const int place = id - first;
        if (place < 0 || place >= PLAYERS) continue;
        if (hero) *hero = first == FIRST_HEROES ? 0 : 1;
        const auto index = static_cast<std::size_t>(place);
        // The ranking may hold fewer players than there are places. Then the result is null,
        // though the hero's number has been written.
        return index < _playerRankingList.size() ? &_playerRankingList[index] : nullptr;
    }
    return nullptr;
}

void StageInstance::EquipModel_RULER_OF_MINE(Unit& unit) {
    int hero = 0;
    const PlayerRankingInfo* player = RankedPlayer(unit, &hero);
    // A player with a single hero leaves the second unit with the model it has.
    if (!player || static_cast<std::size_t>(hero) >= player->Heroes.size()) return;
    const PlayerCharacterInfo& worn = player->Heroes[static_cast<std::size_t>(hero)];
    unit.EquipModel(worn.Equipments, worn.Avatars);
}

// Items

Prop* StageInstance::AddItemProp(ItemDescriptor::ItemType itemType, int itemId, int cap, int x, int y, Direction dir,
                                 int level) {
    // The item's row names the prop's row. Both are looked up before anything is created, so a gap
    // in the tables leaves nothing behind on the stage.
    const ItemDescriptor* item = TableManager::Instance().FindItem(itemType, itemId);
    if (!item) {
        engine::log::Warning("ItemId is NULL!! ID :" + std::to_string(itemId) + " type : " + EnumName(itemType));
        return nullptr;
    }
    const ActorDescriptor* desc = TableManager::Instance().FindProp(item->_propId);
    if (!desc) {
        engine::log::Warning("PropId is NULL!! ID :" + std::to_string(item->_propId));
        return nullptr;
    }
    engine::Object* object = ResourceManager::Create("Prefab/Prop", _actorsObj);
    Prop* prop = object ? object->Get<Prop>() : nullptr;
    if (!prop) return nullptr;
    // Id and descriptor come before the rest: the id is the key in the actor dictionary and part
    // of the name label's name, and AddHUDName gives up without a descriptor.
    prop->SetId(GenerateInstanceActorId());
    prop->Setup(this, desc->_id, dir, ActorTeam::NEUTRAL, level, false);
    prop->SetCell(x, y);
    prop->SetCapacity(cap);
    prop->SetItem(itemType, itemId);
    const vec3 place = GetActorPosition(x, y, desc->_width, desc->_height);
    // Only x and z come from the cell; the height stays as the prefab has it.
    object->SetLocalPosition({place.x, object->LocalPosition().y, place.z});
    _actorDict.Add(prop->Id(), prop);
    // Being in this list is what lets InteractProp and PickAllNearbyItems find the item.
    _props.emplace_back(prop);

    const bool precious = item->_rarity >= ItemDescriptor::ItemRarity::UNIQUE;
    ResourceManager::Create(precious ? "Prefab/Effect/Fx_Field/item_epic" : "Prefab/Effect/Fx_Field/item", object);
    if (desc->_hudPositionY > 0) AddHUDName(prop, item->_rarity);
    // All items share a few props, whose names tell nothing.
    if (engine::Object* name = prop->NameObj()) ShowItemName(*name->Get<ui::Label>(), *item);
    if (SoundManager* sounds = SoundManager::Instance(); sounds && !desc->_createSound.empty())
        sounds->PlaySound("Sound/" + desc->_createSound, object->Position());
    return prop;
}

std::optional<std::vector<std::pair<engine::Ref<ItemSlot>, int>>> StageInstance::AddItemOverlay(
    ItemDescriptor::ItemType type, int id, int count) {
    const auto item = InventoryManager::MakeNewItem(type, id);
    if (!item) return std::nullopt;
    // From here on the items belong to the account. A missing icon or overlay changes nothing
    // about that, nor about the result.
    const auto added = EgoPlayer::Instance().AddItemLikeServer(item, count);
    if (added.empty()) {
        engine::log::Error("failed to add items into inven");
        return std::nullopt;
    }
    if (_newItemIcon) _newItemIcon->SetActive(true);
    if (auto* overlay = _itemOverlay ? _itemOverlay->Get<GetItemOverlay>() : nullptr) {
        // An equippable is shown from the first slot that was filled, anything else by its
        // descriptor and the count.
        if (type == ItemDescriptor::ItemType::EQUIPPABLE)
            overlay->Setup(*added.begin()->first);
        else
            overlay->Setup(*item->Desc(), count);
    }
    return std::vector<std::pair<engine::Ref<ItemSlot>, int>>(added.begin(), added.end());
}

// Effects

engine::Object* StageInstance::AddEffect(int x, int y, std::string_view effectName, float adjustY) {
    engine::Object* effect = ResourceManager::Create("Prefab/Effect/" + std::string(effectName), _actorsObj);
    if (!effect) return nullptr;
    const vec3 place = GetActorPosition(x, y);
    const float floor = _map ? _map->GetHeight(x, y) : 0;
    // Three heights add up: a prefab at 1 on a floor of 2 with an adjustment of 0.5 ends at 3.5.
    effect->SetLocalPosition({place.x, effect->LocalPosition().y + floor + adjustY, place.z});
    effect->SetLocalScale(1);
    return effect;
}

engine::Object* StageInstance::AddEffect(int effectId, Actor& target, const Actor* caster) {
    using enum EffectDescriptor::EffectChildType;
    const EffectDescriptor* desc = TableManager::Instance().FindEffect(effectId);
    if (!desc) return nullptr;
    const vec3 place = target.Host().Position();
    const SoundDescriptor* sound = desc->_soundId > 0 ? TableManager::Instance().FindSound(desc->_soundId) : nullptr;
    // The sound comes before the prefab is created, so it is heard even if there is no effect to
    // show.
    if (SoundManager* sounds = SoundManager::Instance(); sounds && sound)
        sounds->PlaySound("Sound/" + sound->_name, place, sound->_volume);

    engine::Object* effect = ResourceManager::Create("Prefab/Effect/" + desc->_name, _actorsObj);
    if (!effect) return nullptr;
    effect->SetPosition(place);
    // The world position is set first, then the height is added in the parent's space, so this
    // order has to stay.
    effect->SetLocalPosition(effect->LocalPosition() + vec3(0, target.GetEffectHeight(*desc), 0));
    effect->SetLocalScale(1);
    // With a caster the effect points from the caster to the target. Without one it falls through
    // to the next case and turns as the target does; other child types keep the prefab's rotation.
    if (desc->_childType == GLOBAL_CASTER && caster)
        effect->SetRotation(effect->Rotation() *
                            engine::LookRotation(engine::Normalized(place - caster->Host().Position())));
    else if (desc->_childType == GLOBAL_CASTER || desc->_childType == GLOBAL_TARGET)
        effect->SetRotation(effect->Rotation() * target.Host().Rotation());
    return effect;
}

void StageInstance::ShakeCamera(int numberOfShake, float shakeMultiplier, float speedMultiplier) {
    // The multipliers scale a fixed shake. Collapse, dropping three stones, passes 0.9 and 1.2,
    // which gives a rotation of 0.45 by 0.1125 and a speed of 60.
    if (auto* shake = _mainCamera ? _mainCamera->Get<engine::CameraShake>() : nullptr)
        shake->Play({.count = numberOfShake,
                     .rotation = vec3(0.5f, 0.125f, 0) * shakeMultiplier,
                     .distance = 0,
                     .speed = 50 * speedMultiplier,
                     .decay = 1});
}

void StageInstance::PlaySkillCoolEffect(const SkillDescriptor& skillDesc, bool isPositive) {
    // A skill without a button gives null, which the other overload ignores.
    PlaySkillCoolEffect(FindSkillButton(skillDesc), isPositive);
}

void StageInstance::PlaySkillCoolEffect(const SkillSlotUI* button, bool isPositive) {
    SceneManagerGame* manager = SceneManagerGame::Instance();
    if (!button || !manager) return;
    const engine::Camera* camera = manager->UX3DCamera();
    engine::Object* effect = ResourceManager::Create(
        isPositive ? "Prefab/Effect/Fx_Ui/ui_cooltime_buff" : "Prefab/Effect/Fx_Ui/ui_cooltime_debuff",
        manager->UI3DRoot());
    if (!effect || !camera) return;
    // The button lives in the flat UI and the effect in the 3D one, so the place is translated;
    // the prefab's own position is added as an offset.
    effect->SetPosition(effect->LocalPosition() + manager->TransformUIToUI3D(button->Host().Position()));
    effect->SetRotation(camera->Host().Rotation());
}

// The banner runs as a routine, so the caller doesn't wait for it.
void StageInstance::PlayerLevelUp() { Run(ShowLevelUp()); }

engine::Routine StageInstance::ShowLevelUp() {
    constexpr float SHOWN = 2, LEAVING = 0.4f;
    // Held as references because the stage may lose the banner or its tween during the waits; both
    // are tested again afterwards.
    const engine::Ref<engine::Object> banner = _stageUI ? _stageUI->Find("LevelUp") : nullptr;
    if (!banner) co_return;
    const engine::Ref<ui::Tween> tween = banner->Get<ui::Tween>();
    banner->SetActive(true);
    if (tween) {
        // The banner is reused, and its last showing left the tween running backward. It is turned
        // forward and rewound so that the movement plays in full again.
        tween->PlayForward();
        tween->ResetToBeginning();
    }
    co_await engine::Seconds(SHOWN);
    if (tween) tween->PlayBackward();
    // Time for the way out: the banner is switched off 2.4 seconds after it appeared.
    co_await engine::Seconds(LEAVING);
    if (banner) banner->SetActive(false);
}
