// What the stage shows and spawns, the mechanisms and the touch control aren't written yet. These stand in for them, so
// that battles can be tried on a SmallFloor. The real ones take their place by themselves: functions here are weak, and
// classes vanish as soon as they have a file of their own. This file goes when all of them are there.

#include "actors/control/AIInputController.h"
#include "actors/control/GimmickInputController.h"
#include "actors/control/PlayerInputController.h"
#include "core/ResourceManager.h"
#include "data/battle/EffectDescriptor.h"
#include "data/store/TableManager.h"
#include "engine/scene/Scene.h"
#include "engine/scene/Template.h"
#include "stage/StageInstance.h"
#include "stage/hud/UIFollowTarget.h"
#include "units/Gimmick.h"
#include "units/Prop.h"
#include "units/Unit.h"

// Supplies just enough of the stage for battles to link and run. Effects and props become plain
// objects made from templates, units truly join the stage, and the HUD, the camera and spawning do
// nothing or answer with null or false. The linker prefers an ordinary definition to a weak one,
// so the functions of StageInstance can be replaced one at a time. The controller, gimmick and
// prop parts are ordinary definitions, left out at compile time once their source file is found.
#define STAND_IN __attribute__((weak))

namespace {

engine::Object* Show(const std::string& path, engine::Object* parent, vec3 place) {
    engine::Object* object =
        engine::Scene::Current().Instantiate(ResourceManager::Load<engine::Template>(path).get(), parent);
    // Adds the place to the template's own position, so an offset built into it survives: a
    // template at height 0.5 put at (3, 0, 2) ends at (3, 0.5, 2). Without an object the result is
    // null.
    if (object) object->SetPosition(object->LocalPosition() + place);
    return object;
}

}  // namespace

STAND_IN bool StageInstance::IsEventPlayMode() const { return false; }
STAND_IN bool StageInstance::SkipGetItemMode() const { return false; }

// The other two overloads end here. The adjustment raises the effect above its cell.
STAND_IN engine::Object* StageInstance::AddEffect(int x, int y, std::string_view effectName, float adjustY) {
    return Show("Prefab/Effect/" + std::string(effectName), _actorsObj, GetActorPosition(x, y) + vec3(0, adjustY, 0));
}
STAND_IN engine::Object* StageInstance::AddEffect(int x, int y, int effectId, float adjustY) {
    const EffectDescriptor* effect = TableManager::Instance().FindEffect(effectId);
    // An id that no table knows shows nothing and gives null.
    return effect ? AddEffect(x, y, effect->_name, adjustY) : nullptr;
}
STAND_IN engine::Object* StageInstance::AddEffect(int effectId, Actor& target, const Actor*) {
    // The effect is put at the cell where the target is now and isn't tied to it, so it stays
    // behind if the target moves on.
    return AddEffect(target.x(), target.y(), effectId, 0);
}
STAND_IN Unit* StageInstance::AddUnit(const UnitPlace& place) {
    // Starts at the template's own position, as SetPosition moves it to its cell below. The
    // template must carry a Unit, since the next line uses it unchecked.
    engine::Object* object = Show("Prefab/Unit", _actorsObj, vec3(0));
    Unit& unit = *object->Get<Unit>();
    // The id comes first because the dictionary below files the unit under it.
    unit.SetId(GenerateInstanceActorId());
    unit.Setup({.manager = this, .id = place.id, .dir = place.dir, .team = place.team, .level = place.level});
    unit.SetPosition(place.x, place.y, 0);
    TryAcquireGrid(unit, place.x, place.y);
    _actorDict.Add(unit.Id(), &unit);
    // The lists are what make it take part: BareStage, for example, goes through the units at the
    // end of a turn. An object that was merely shown would be scenery.
    _units.emplace_back(&unit);
    return &unit;
}
STAND_IN Prop* StageInstance::AddProp(const PropPlace& place) {
    if (const ActorDescriptor* desc = TableManager::Instance().FindProp(place.id))
        Show("Prefab/Prop/" + desc->_prefab, _actorsObj, GetActorPosition(place.x, place.y));
    // The prop is only a picture. No Prop is set up or enlisted and no cell is taken, so callers
    // get null even when something was shown.
    return nullptr;
}
STAND_IN Prop* StageInstance::AddItemProp(ItemDescriptor::ItemType, int, int, int x, int y, Direction, int) {
    // The same pouch for every item, whatever its type, id and count.
    Show("Prefab/Prop/fen/pouch", _actorsObj, GetActorPosition(x, y));
    return nullptr;
}

STAND_IN void StageInstance::AddHUDText(Actor*, const std::string&, Color) {}
STAND_IN void StageInstance::AddHUDText(Actor*, const SkillDamageInfo&) {}
STAND_IN engine::Object* StageInstance::AddHUDChat(Actor*, const std::string&, float) { return nullptr; }
STAND_IN void StageInstance::ShakeCamera(int, float, float) {}
STAND_IN void StageInstance::SetBossHpBar(Unit*) {}
STAND_IN void StageInstance::SetLastHitBoss(Actor*) {}
STAND_IN void StageInstance::UpdateVisibility() {}
STAND_IN void StageInstance::UpdateSkillButtonCoolTime() {}
STAND_IN void StageInstance::PlaySkillCoolEffect(const SkillDescriptor&, bool) {}
STAND_IN void StageInstance::PowerWordKill(Actor&, int) {}
STAND_IN void StageInstance::ShowResurrection() {}
// Null means that there is nothing to spawn, and the check below adds nobody either. Units come
// only from explicit calls.
STAND_IN const SpawnDescriptor* StageInstance::GetSpawnDesc(GridRoad&, SpawnDescriptor::Type, bool) const {
    return nullptr;
}
STAND_IN void StageInstance::CheckSpawnUnitAndTreasure(bool) {}
STAND_IN void UIFollowTarget::Destroy() {}

#if !__has_include("actors/control/PlayerInputController.cpp")
// An empty but complete type, placed ahead of the constructor and destructor because a smart
// pointer to it could not be destroyed without one.
class PlayerInputStrategy {};
PlayerInputController::PlayerInputController() = default;
PlayerInputController::~PlayerInputController() = default;
void PlayerInputController::Setup(ActorBase* actor) { ActorInputController::Setup(actor); }
void PlayerInputController::Cleanup() { ActorInputController::Cleanup(); }
// Never offers an action, so on a SmallFloor the hero does what the test passes to Turn.
std::shared_ptr<ActorActionBase> PlayerInputController::ProcessInput() { return nullptr; }
void PlayerInputController::DisableActionTiles() {}
#endif

#if !__has_include("units/Gimmick.cpp")
// No actor can use a gimmick, wherever it stands.
bool Gimmick::CanInteract(const Actor*) const { return false; }
#endif

#if !__has_include("units/Prop.cpp")
// Props likewise refuse everybody, so battles run without interactions.
bool Prop::CanInteract(const Actor*) const { return false; }
#endif
