/*
 * Decides when new monsters and treasures come into the block where the hero is.
 * CheckSpawnUnitAndTreasure handles units first, then treasures: a rule is picked from the block's
 * challenge, IsSpawnable tells whether it has come true, the road counts it, and the stage's
 * spawner brings in the category drawn. Waves called by kills go through CountDeath instead, as
 * IsSpawnable refuses them. Progress is kept in the road's counters and in _spawnTurnCount.
 */
#include "stage/play/SpawnRules.h"

#include <algorithm>

#include "core/Well512.h"
#include "data/battle/GimmickDescriptor.h"
#include "data/battle/PassiveSkill.h"
#include "data/store/TableManager.h"
#include "data/world/DungeonFloorBlockDescriptor.h"
#include "engine/base/Parse.h"
#include "stage/StageInstance.h"
#include "stage/map/GridRoad.h"
#include "stage/play/BlockClearState.h"
#include "stage/play/StageSpawner.h"
#include "units/Gimmick.h"
#include "units/Unit.h"

namespace {

int ValueOf(const SpawnDescriptor& rule) {
    int value = 0;
    engine::ReadNumber(rule._spawnValue, value);
    return value;
}

}  // namespace

const SpawnDescriptor* SpawnRules::GetSpawnDesc(GridRoad& road, SpawnDescriptor::Type type, bool random) {
    const PlatformingDescriptor* challenge = TableManager::Instance().FindPlatformingData(road.PlatformingSetId());
    const std::vector<SpawnDescriptor>* rules = challenge ? challenge->GetSpawnList(type) : nullptr;
    if (!rules || rules->empty()) return nullptr;
    if (random) return &Well512::Pick(*rules);

    // One rule after another, each until it is used up. The last one of a chain stays.
    const auto isLeft = [&](const SpawnDescriptor& rule) { return road.GetSpawnCount(type, rule._id) < rule._repeat; };
    // A front rule with no next is returned even when it is used up, so callers compare its count
    // with _repeat themselves.
    if (rules->front()._nextId <= 0) return &rules->front();
    int wanted = rules->front()._id;
    // One pass suffices only if a rule's successor stands later in the list. Say rule 1 repeats
    // twice and leads to rule 2: at counts 0 and 1 the answer is rule 1, at 2 the search moves on
    // to rule 2. A chain used up to its end gives null.
    for (const SpawnDescriptor& rule : *rules) {
        if (rule._id != wanted) continue;
        if (isLeft(rule)) return &rule;
        if (rule._nextId > 0) wanted = rule._nextId;
    }
    return nullptr;
}

void SpawnRules::CheckSpawnUnitAndTreasure(bool forceSpawnTreasure) {
    if (!Hero() || !Hero()->InCurrentRoomBlock(true)) return;
    GridRoad* road = Hero()->GetCurrentRoad();
    if (!road) return;
    SpawnUnitsOf(*road);
    SpawnTreasuresOf(*road, forceSpawnTreasure);
}

void SpawnRules::Restart(GridRoad& road) {
    road.ResetSpawnCount();
    _spawnTurnCount = 0;
}

bool SpawnRules::IsSpawnable(GridRoad& road, const SpawnDescriptor& desc) {
    using Condition = SpawnDescriptor::Condition;
    const int value = ValueOf(desc);
    switch (desc._spawnCondition) {
        case Condition::ELIMINATE_MONSTER:
            // No test of life is made: a fallen enemy still listed in this block holds the wave
            // back.
            return std::ranges::none_of(Floor().Units(), [this](const auto& unit) {
                return unit && unit != Hero() && unit->Team() != ActorTeam::PLAYER &&
                       unit->BlockId() == Hero()->CurrentBlockId();
            });
        case Condition::TURN:
            // With a value of 3, two calls answer false and the third true, starting again from 0.
            // Asking therefore changes the count, and units and treasures share it.
            if (++_spawnTurnCount < value) return false;
            _spawnTurnCount = 0;
            return true;
        case Condition::ACTIVE_ALL_GIMMICK: {
            // The value is a gimmick category here. One gimmick of it that isn't active is enough
            // for a no, and so is having none in the block.
            bool found = false;
            for (const auto& gimmick : Floor().Gimmicks()) {
                if (!gimmick || gimmick->BlockId() != road.BlockInstanceId) continue;
                if (gimmick->GimmickDesc()->_category_id != value) continue;
                if (!gimmick->IsIn(Gimmick::States::ACTIVE)) return false;
                found = true;
            }
            return found;
        }
        case Condition::CLEAR:
            return road.ClearState() && road.ClearState()->CurrentBlockCondition() == BlockConditionState::CLEAR;
        case Condition::NONE:
        case Condition::KILL_MONSTER:  // see CountDeath
            break;
    }
    return false;
}

void SpawnRules::SpawnUnitsOf(GridRoad& road) {
    constexpr auto type = SpawnDescriptor::Type::UNIT;
    const SpawnDescriptor* rule = GetSpawnDesc(road, type, false);
    const auto& state = road.ClearState();
    // Must come before IsSpawnable, or turns would go on being counted after the challenge is
    // decided.
    if (state && state->CurrentBlockCondition() != BlockConditionState::PLAYING) return;
    if (road.Desc() && road.Desc()->_isBoss && Floor().ClearState() != StageClearState::NOT_CLEAR) return;
    if (!rule || !IsSpawnable(road, *rule) || road.GetSpawnCount(type, rule->_id) >= rule->_repeat) return;

    road.AddSpawnCount(type, rule->_id);
    SpawnWave(road, *rule);
}

bool SpawnRules::CountDeath(GridRoad& road) {
    constexpr auto type = SpawnDescriptor::Type::UNIT;
    ++road.KillMonsterCount;
    const SpawnDescriptor* rule = GetSpawnDesc(road, type, false);
    // False means that no more waves are due; a wave that waits for something other than kills
    // still gives true.
    if (!rule || road.GetSpawnCount(type, rule->_id) >= rule->_repeat) return false;
    if (rule->_spawnCondition != SpawnDescriptor::Condition::KILL_MONSTER) return true;
    if (road.KillMonsterCount < ValueOf(*rule)) return true;
    // With a value of 5, the fifth death sets the kills back to 0 and uses up one repeat, even if
    // the floor is already cleared and no wave follows.
    road.KillMonsterCount = 0;
    road.AddSpawnCount(type, rule->_id);
    if (Floor().ClearState() == StageClearState::NOT_CLEAR) SpawnWave(road, *rule);
    return true;
}

void SpawnRules::SpawnWave(GridRoad& road, const SpawnDescriptor& rule) {
    const auto* drawn = rule.PickRandomSpawn(1);
    const BlockTemplateDescriptor* things = Floor().Spawner().TemplateOf(road);
    if (!drawn || !things) return;
    const int firstId = road.Platforming() ? road.Platforming()->_unitInitId : 0;
    Floor().Spawner().SpawnUnits(*things, road.x, road.y, drawn->_categoryId + firstId, true, true, rule._limit);
}

void SpawnRules::SpawnTreasuresOf(GridRoad& road, bool force) {
    constexpr auto type = SpawnDescriptor::Type::TREASURE;
    const SpawnDescriptor* rule = GetSpawnDesc(road, type, true);
    if (!rule || !IsSpawnable(road, *rule)) return;
    // Force lifts the limit of repeats but not the rule's condition, which has been asked already.
    if (!force && road.GetSpawnCount(type, rule->_id) >= rule->_repeat) return;

    road.AddSpawnCount(type, rule->_id);
    float adjProb = 1;
    // Bonuses add up rather than multiply: passives of 1.2 and 1.5 give 1.7.
    for (const auto& passive : Hero()->Passives())
        if (passive->Desc()._type == PassiveType::CRYSTAL_BOX_CHANCE) adjProb += passive->Value() - 1;
    const auto* drawn = rule->PickRandomSpawn(adjProb);
    const BlockTemplateDescriptor* things = Floor().Spawner().TemplateOf(road);
    if (!drawn || !things) return;
    const int firstId = road.Platforming() ? road.Platforming()->_treasureInitId : 0;
    Floor().Spawner().SpawnTreasures(*things, road.x, road.y, drawn->_categoryId + firstId, true);
}
