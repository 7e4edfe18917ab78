/*
 * Turns the events of a skill's clip into blows, missiles and new units. The attack event strikes
 * the cells in _areaCells, or those of the caster's move, and then summons; the shot event sends
 * out one projectile for each entry of _hitAreaList, and a projectile that has hit may pull its
 * target. Both lists are filled when the cast starts, so the events must not come earlier.
 * Projectiles and pulled actors are kept in _projectileList and _moverList, which the action works
 * through in its fixed update and waits for before it completes.
 */
#include "actors/actions/ActorActionActiveSkill.h"
#include "actors/actions/ActorActionDamage.h"
#include "actors/actions/ActorMover.h"
#include "actors/actions/ActorProjectile.h"
#include "actors/control/AIInputController.h"
#include "core/ResourceManager.h"
#include "core/Well512.h"
#include "data/store/TableManager.h"
#include "engine/files/Localization.h"
#include "stage/StageInstance.h"
#include "units/ActiveSkill.h"
#include "units/Gimmick.h"
#include "units/Prop.h"
#include "units/Unit.h"

// What a skill does to others: blows, projectiles, pulls; and whom it summons.

namespace {

// Handed to the mover of a pulled actor as its number of steps.
constexpr int PULL_STEPS = 6;

// Compares by identity, not by id or cell: a large actor is met again on each cell that it covers.
template <class T>
bool Contains(const std::vector<T>& list, const Actor& actor) {
    return std::ranges::any_of(list, [&](const auto& known) { return known == &actor; });
}

}  // namespace

// Projectile skills do their damage through the missile, so this event does nothing for them;
// REED_ARROW is let through because it also has a strike at close range. A charging skill strikes
// nobody here, but it still summons.
void ActorActionActiveSkill::AnimationEvent_ATTACK(float adjustHeight) {
    if (Desc()._skillType == SkillDescriptor::SkillTypeEnum::PROJECTILE && Desc()._id != REED_ARROW) return;
    if (!Desc()._move)
        AttackArea(adjustHeight);
    else if (Desc()._move->_type != MoveData::MoveType::LINEAR)  // who charges strikes on the way
        MoveAttack();

    for (const TargetData& data : Desc()._targeting) {
        // Around a target the area is worked out anew from the target cell; all other summons use
        // the cells of the cast.
        const bool aroundTarget =
            data._efMonSpawnType == 1 && data._efMonSpawnArea == TargetData::SpawnAreaType::TARGET && _targetCell;
        if (aroundTarget)
            Summon(data, _thisActor->Team(), _skill->GetHitArea(_thisActor->Dir(), _targetCell, true));
        else
            Summon(data, _thisActor->Team(), _areaCells);
    }
}

// Collects first and strikes afterwards, since a blow may push or remove an actor while the cells
// are still being searched. Without _multiHit an actor that covers four cells of the area is
// struck once, with it four times, and the target effect is shown just as often.
void ActorActionActiveSkill::AttackArea(float adjustHeight) {
    StageInstance& stage = *CurrentStage();
    const int areaEffect = Desc()._area._hitAreaEffect, targetEffect = Desc()._targetEffect;
    const auto show = [&](GridCell cell, int effect, float height) {
        if (effect > 0) stage.AddEffect(cell.x, cell.y, effect, height);
    };
    // On the cell that was aimed at, or else on all.
    const bool isAimed = _targetCell && GridCell::Contains(_areaCells, *_targetCell);
    std::vector<engine::Ref<Actor>> hit;
    for (const GridCell& cell : _areaCells) {
        if (!isAimed || cell == *_targetCell) show(cell, areaEffect, 0);
        Actor* actor = stage.GetActorOnGrid(cell);
        if (!actor || (!Desc()._area._multiHit && Contains(hit, *actor))) continue;
        hit.emplace_back(actor);
        show(cell, targetEffect, adjustHeight);
    }
    // The references are checked again: an earlier blow may have removed somebody who was
    // collected.
    for (const auto& actor : hit)
        if (actor) AttackTarget(*actor);
}

// False when the damage wasn't given; then the attacker isn't told and a casting gimmick doesn't
// count it.
bool ActorActionActiveSkill::AttackTarget(Actor& target) {
    if (!ActorActionDamage::Give(target, _thisActor, _skill)) return false;
    ActorActionDamage::TellAttacker(_thisActor, target, *_skill);
    if (auto* gimmick = dynamic_cast<Gimmick*>(_thisActor.Get())) gimmick->CountReceivedSkill();
    return true;
}

// Projectiles

void ActorActionActiveSkill::AnimationEvent_PROJECTILE_SHOT() {
    // The area list is null when the table doesn't know the set id, and then nothing is shot.
    if (Desc()._skillType != SkillDescriptor::SkillTypeEnum::PROJECTILE || !Desc()._projectile || !_hitAreaList) return;
    int number = 0;
    // The projectiles of one shot are numbered from 1.
    for (const SkillAreaDescriptor& area : *_hitAreaList) Shoot(area, ++number);
}

// An area of type SELF lies around the aimed cell if there is one, any other around the caster. If
// it has no cells, no projectile is made.
void ActorActionActiveSkill::Shoot(const SkillAreaDescriptor& area, int number) {
    const bool isAimed = area._areaType == SkillAreaDescriptor::AreaType::SELF && _targetCell;
    const GridCell basis = isAimed ? *_targetCell : _thisActor->Cell();
    const auto cells = _skill->GetHitArea(area, _thisActor->Dir(), basis, false);
    if (cells.empty()) return;

    std::vector<int> targets;
    std::optional<GridCell> firstCell;
    for (const GridCell& cell : cells)
        if (const Actor* actor = CurrentStage()->GetActorOnGrid(cell))
            for (const TargetData& data : Desc()._targeting)
                if (data.IsSkillTarget(*_thisActor, *actor)) {
                    // Listed once for each matching entry: an actor that fits two of them is in
                    // the list twice.
                    targets.push_back(actor->Id());
                    if (!firstCell) firstCell = cell;
                }
    const Direction way = Actor::ConvertDirection(_thisActor->Dir(), area._dir);
    GridCell end = _thisActor->GetTargetDirectionGrid(way, area._dis);
    // With no distance given, the projectile flies to the first cell that holds a target, else to
    // the aimed cell, else to the cell found above. With _dis = 3 none of this counts, and it
    // flies three cells along its way.
    if (area._dis == 0) end = firstCell ? *firstCell : _targetCell.value_or(end);

    engine::Object* object = ResourceManager::Create("Prefab/Projectile", &_thisActor->Host());
    auto* projectile = object ? object->Get<ActorProjectile>() : nullptr;
    if (!projectile) return;
    projectile->Setup({.caster = _thisActor,
                       .skill = _skill,
                       .targetList = std::move(targets),
                       .endCell = end,
                       .finishCallback = Bind(this, &ActorActionActiveSkill::ProjectileHitCallback),
                       .instanceId = number});
    // From the list it gets its fixed updates, and through the list it is destroyed at the end and
    // keeps the cast from completing before it has arrived.
    _projectileList.emplace_back(projectile);
    projectile->Execute();
}

// Pulls

void ActorActionActiveSkill::ProjectileHitCallback() {
    // Runs when a projectile is done. It looks up whoever stands on the aimed cell at that moment,
    // which may be somebody else than at the start of the cast, or nobody.
    StageInstance& stage = *CurrentStage();
    Actor* target = _skill->IsHit() && _targetCell ? stage.GetActorOnGrid(*_targetCell) : nullptr;
    if (!target) return;
    for (const TargetData& data : Desc()._targeting) {
        // The first entry that the target can't resist ends the loop, so there is one pull at
        // most. A target that resists gets its text, and the next entry is tried.
        if (data._efPullType <= 0) continue;
        int resistLv = 0;
        if (target->Desc()->_stationary) {
            stage.AddHUDText(target, engine::Localized("MOVE_IMMUNE"), {1, 0, 0, 1});
        } else if (!target->IsMovable(resistLv, data._efMoveBalanceLv, _thisActor)) {
            target->AddResistHUDText(resistLv, "MOVE_IMMUNE", "MOVE_RESIST");
        } else {
            if (data._efPullType == 1) Pull(*target, data._hitEffect);
            return;
        }
    }
}

// The cell in front of the caster comes first, then the first free one around it. If neither can
// be taken, the target stays and no effect is shown.
void ActorActionActiveSkill::Pull(Actor& target, int hitEffect) {
    StageInstance& stage = *CurrentStage();
    if (!stage.TryAcquireGrid(target, _thisActor->GetTargetDirectionGrid(_thisActor->Dir(), 1))) {
        const auto near = stage.GetNearEmptyGrids(
            {.x = _thisActor->x(), .y = _thisActor->y(), .width = _thisActor->Width(), .height = _thisActor->Height()});
        if (near.empty() || !stage.TryAcquireGrid(target, near.front())) return;
    }
    // The grid is taken before the mover is made: the target belongs to its new cell at once, and
    // the model follows step by step.
    _moverList.push_back(std::make_unique<ActorMover>(&target, target.Cell(), PULL_STEPS));
    if (hitEffect > 0) target.AddEffect(hitEffect, _thisActor);
}

// Summons

void ActorActionActiveSkill::Summon(const TargetData& data, ActorTeam team, const std::vector<GridCell>& area) {
    // Monster and prop types are separate, so one entry can bring both. Monster type 1 uses the
    // team and area that were passed in; type 3 takes the caster's team and a random place among
    // the cells of the cast. Type 2 leaves the placing to the stage, for monsters as for props.
    StageInstance& stage = *CurrentStage();
    const int monster = data._efMonSpawnValue, prop = data._efPropSpawnValue;
    if (data._efMonSpawnType == 1) SpawnMonsterNormal(team, monster, data._efMonSpawnCount, area, false);
    if (data._efMonSpawnType == 2) stage.SpawnUnitCategory(*_thisActor, monster);
    if (data._efMonSpawnType == 3)
        SpawnMonsterNormal(_thisActor->Team(), monster, data._efMonSpawnCount, _areaCells, true);
    if (data._efPropSpawnType == 1) PropSpawnNormal(prop, data._efPropSpawnCount);
    if (data._efPropSpawnType == 2) stage.SpawnPropCategory(*_thisActor, prop);
}

// The area is passed by value because random places are struck from it. A random cell that is
// occupied still uses up one of the tries: with a count of 3 and one such cell drawn, two monsters
// come. Without random places the first free cell is searched each time, and the loop ends when
// there is none.
void ActorActionActiveSkill::SpawnMonsterNormal(ActorTeam team, int spawnId, int spawnCount, std::vector<GridCell> area,
                                                bool randomPosition) {
    const auto isFree = [this](GridCell cell) { return CurrentStage()->CanAcquireGrid(*_thisActor, cell); };
    for (; spawnCount > 0 && !area.empty(); --spawnCount) {
        const auto place =
            randomPosition ? area.begin() + Well512::Next(0, area.size()) : std::ranges::find_if(area, isFree);
        if (place == area.end()) return;
        // Copied before the erase, which makes the iterator invalid.
        const GridCell cell = *place;
        if (randomPosition) area.erase(place);
        if (isFree(cell)) SpawnMonster(spawnId, team, cell);
    }
}

// Helpers of the player's team get the level that belongs to the skill, all others the level of
// the caster.
void ActorActionActiveSkill::SpawnMonster(int spawnId, ActorTeam team, GridCell cell) {
    StageInstance& stage = *CurrentStage();
    const bool isFriend = team == ActorTeam::PLAYER;
    Unit* unit =
        stage.AddUnit({.id = spawnId,
                       .team = team,
                       .x = cell.x,
                       .y = cell.y,
                       .dir = _thisActor->Dir(),
                       .level = isFriend ? TableManager::Instance().FindPcSkillLevel(Desc()) : _thisActor->Level(),
                       .addSpawnEffect = true});
    if (!unit) return;
    unit->SetBlockId(_thisActor->BlockId());
    unit->PlaySound("Unit/summon_effect");
    // An enemy is set on the hero right away. Without a hero, or for another team, the id is 0.
    const bool fightsHero = team == ActorTeam::ENEMY && stage.Player();
    if (AIInputController* ai = unit->AI()) ai->Engage(fightsHero ? stage.Player()->Id() : 0, true);
}

void ActorActionActiveSkill::PropSpawnNormal(int spawnId, int spawnCount) {
    StageInstance& stage = *CurrentStage();
    // With fewer cells than props none is placed at all. Past this check the loop places as many
    // as find a free cell: a count of 3 with two free cells gives two.
    if (static_cast<int>(_areaCells.size()) < spawnCount) return;
    for (; spawnCount > 0; --spawnCount) {
        // Searches from the front each time and relies on the prop placed before to occupy its
        // cell.
        const auto place =
            std::ranges::find_if(_areaCells, [&](GridCell cell) { return stage.CanAcquireGrid(*_thisActor, cell); });
        if (place == _areaCells.end()) return;
        Prop* prop = stage.AddProp(
            {.id = spawnId, .x = place->x, .y = place->y, .dir = _thisActor->Dir(), .level = _thisActor->Level()});
        if (!prop) continue;
        prop->SetBlockId(_thisActor->BlockId());
        stage.AddEffect(place->x, place->y, "fx_spawn_02", 0);
        prop->PlaySound("Unit/summon_effect");
    }
}
