/*
 * Finds a unit's record by its id, fills in its skills and numbers, and then keeps those numbers
 * in step with its level and equipment. Setup has to come before the changes of level and
 * equipment, since it finds the record and makes the parameters that they work on. The model is
 * made there or at the first LazyInit; looks that are asked for before there is one wait in a
 * reserved list, which LazyInit empties. An equippable item works twice: on the look through the
 * model controller, and on the numbers through the parameters and passive skills.
 */
#include "units/Unit.h"

#include <algorithm>

#include "account/EgoPlayer.h"
#include "account/heroes/Character.h"
#include "account/items/EquippableItem.h"
#include "actors/ActorController.h"
#include "actors/control/AIInputController.h"
#include "actors/control/PlayerInputController.h"
#include "core/EngineHelper.h"
#include "core/ResourceManager.h"
#include "data/battle/LevelDescriptor.h"
#include "data/battle/MonsterDescriptor.h"
#include "data/battle/PassiveSkill.h"
#include "data/battle/PlayerDescriptor.h"
#include "data/battle/SkillDescriptor.h"
#include "data/economy/EquippableItemDescriptor.h"
#include "data/store/TableManager.h"
#include "engine/draw/Lines.h"
#include "engine/scene/Scene.h"
#include "engine/scene/Template.h"
#include "stage/StageInstance.h"

namespace {

REGISTER_COMPONENT(Unit);

// Ids without a record are left out, so a skill's place in the list need not match that of its id.
void AddKnownSkills(const std::vector<int>& ids, Actor::SkillList& skills) {
    for (const int id : ids)
        if (const SkillDescriptor* skill = TableManager::Instance().FindSkill(id)) skills.push_back(skill);
}

}  // namespace

// MOVE, SKILL, INTERACT, WAIT and AWAKE know only FINISH here, which leads back to IDLE, and DEAD
// is left only by RESURRECT. DAMAGE also leads to itself, so that a further blow has a transition
// of its own.
void Unit::OnCreate() {
    static constexpr struct {
        States from;
        const char* event;
        States to;
    } transitions[] = {
        {States::IDLE, "MOVE", States::MOVE},       {States::IDLE, "SKILL", States::SKILL},
        {States::IDLE, "DAMAGE", States::DAMAGE},   {States::IDLE, "INTERACT", States::INTERACT},
        {States::IDLE, "DEAD", States::DIE},        {States::IDLE, "WAIT", States::WAIT},
        {States::MOVE, "FINISH", States::IDLE},     {States::SKILL, "FINISH", States::IDLE},
        {States::DAMAGE, "FINISH", States::IDLE},   {States::DAMAGE, "DEAD", States::DIE},
        {States::DAMAGE, "DAMAGE", States::DAMAGE}, {States::INTERACT, "FINISH", States::IDLE},
        {States::AWAKE, "FINISH", States::IDLE},    {States::DIE, "FINISH", States::DEAD},
        {States::WAIT, "FINISH", States::IDLE},     {States::DEAD, "RESURRECT", States::IDLE},
    };
    _state.Setup<States>();
    _state.SetState(States::IDLE, {}, engine::Bind(this, &Unit::UpdateIdleState));
    for (const auto& [from, event, to] : transitions) _state.AddTransition(from, to, event);
    _state.Init(States::IDLE);
    _modelController.Setup(this);
    _shadowObj = Find("Shadow");
}

void Unit::OnStart() {
    _ringObj = Find("Ring");
    if (!_ringObj) return;
    _ringObj->SetLocalScale(static_cast<float>(Width()));  // rings are made for one cell
    if (CurrentStage() && IsShow()) UpdateRing();          // it may have come to fight
}

bool Unit::Setup(const Options& options) {
    const TableManager& tables = TableManager::Instance();
    // The first table that has the id wins: heroes, then monsters, then props. The hero's record
    // is kept apart because it also decides the type and the skills.
    const PlayerDescriptor* hero = tables.PcData().Find(options.id);
    _desc = hero;
    if (!_desc) _desc = tables.MonsterData().Find(options.id);
    if (!_desc) _desc = tables.FindProp(options.id);
    if (!_desc) return false;

    _manager = options.manager;
    _team = options.team;
    _level = options.level;
    _advLevel = options.advLevel;
    _layer = options.layer;
    // A prop counts as a monster here, so it gets the passive skills of its level row, too.
    _type = hero ? UnitType::PLAYER : UnitType::MONSTER;
    if (hero && options.useLocalController) TakeHeroSkills(*hero);
    if (const auto* monster = dynamic_cast<const MonsterDescriptor*>(_desc)) TakeMonsterSkills(*monster);
    // The base version is called by name, since the one of this class starts a turn that takes
    // time.
    Actor::SetDir(options.dir);
    TakeNumbers(hero);

    _modelTemplate = ResourceManager::Load<engine::Template>("Prefab/Unit/" + _desc->_prefab);
    if (!options.lazyInit) {
        CreateModel();
        if (_layer != 0) EngineHelper::ChangeLayerRecursive(Host(), _layer);
    } else if (_shadowObj) {
        _shadowObj->SetActive(false);  // comes with the model
    }
    SetController(std::make_unique<ActorController>(), options.useLocalController);
    return true;
}

// Places stand for slots, so null is stored where there is no hero to ask: the account's index 5
// lands at place 1 of the chain list, behind main skill 1. The skills of the record follow after
// the four slots.
void Unit::TakeHeroSkills(const PlayerDescriptor& desc) {
    const Character* hero = EgoPlayer::Instance().Current();
    for (int slot = 0; slot < SLOTS; ++slot) {
        _skillList.push_back(hero ? hero->GetSkillDescBySlotIndex(slot) : nullptr);
        _chainSkillList.push_back(hero ? hero->GetSkillDescBySlotIndex(slot + SLOTS) : nullptr);
    }
    AddKnownSkills(desc._skillList, _skillList);
}

// A skill set replaces the record's own list. If its id is unknown, no skills are added.
void Unit::TakeMonsterSkills(const MonsterDescriptor& desc) {
    if (desc._skillSetId <= 0) {
        AddKnownSkills(desc._skillList, _skillList);
    } else if (const auto* set = TableManager::Instance().FindSkillSet(desc._skillSetId)) {
        // Points into the table, whose rows have to outlive the unit and stay where they are.
        for (const SkillDescriptor& skill : *set) _skillList.push_back(&skill);
    }
    constexpr EquipPart parts[] = {EquipPart::HEAD, EquipPart::CHEST, EquipPart::THIGH,
                                   EquipPart::CUFF, EquipPart::FOOT,  EquipPart::CAPE};
    // Setup calls this before there is a model, so the looks are only reserved. They go by
    // position: the third base model is for THIGH. The shorter of the two lists sets the end.
    for (std::size_t i = 0; i < std::min(std::size(parts), desc._baseModels.size()); ++i)
        _modelController.EquipModel({desc._baseModels[i], parts[i]});
}

void Unit::TakeNumbers(const PlayerDescriptor* hero) {
    const TableManager& tables = TableManager::Instance();
    const LevelDescriptor* row = tables.FindLevel(_desc->_levelSetId, _level);
    const LevelDescriptor* advRow = hero && _advLevel > 0 ? tables.FindLevel(hero->_advLevelSetId, _advLevel) : nullptr;
    // Made even without a row, as other methods use it unchecked.
    _parameter = std::make_unique<ActorParameter>(row, advRow);
    _hp = MaxHp();
    if (!row) return;

    TakeRewards(*row);
    _turnCount = row->_turnCount;
    _level = row->_level;
    if (_type != UnitType::MONSTER) return;
    for (const int id : row->_passiveIds)
        if (const PassiveDescriptor* passive = tables.FindPassiveData(id))
            AddPassiveSkill(std::make_shared<PassiveSkill>(*passive));
}

void Unit::CreateModel() {
    _modelObj = engine::Scene::Current().Instantiate(_modelTemplate.get(), &Host());
    if (!_modelObj) return;
    if (const float scale = _desc->_scale; scale != 1) {
        _modelObj->SetLocalScale(scale);
        if (_shadowObj) _shadowObj->SetLocalScale(scale * 2);
    }
    _animator = _modelObj->GetInChildren<engine::Animation>();
    TakeEnemyTrail();
}

// Can be called at each update: the model is made once, and each reserved look is handed over
// once. If no model comes about, the looks stay reserved for the next try.
void Unit::LazyInit() {
    if (!_modelObj) CreateModel();
    if (!_modelObj || _reservedEquipItems.empty()) return;
    for (const UnitModelController::Look& look : std::exchange(_reservedEquipItems, {}))
        _modelController.EquipModel(look);
    // Looked for again, since a weapon just put on may bring the trail.
    TakeEnemyTrail();
}

// The weapons of those who are no friends leave a red trace.
void Unit::TakeEnemyTrail() {
    // For the player's side _weaponTrail stays empty, and WeaponTrail looks at the weapon instead.
    if (_team == ActorTeam::PLAYER) return;
    _weaponTrail = _modelObj->FindBelow("Trail");
    if (auto* trail = _weaponTrail ? _weaponTrail->Get<engine::TrailRenderer>() : nullptr)
        trail->colors = {{0, {1, 0, 0, 1}}, {1, {1, 0, 0, 0}}};
}

bool Unit::IsLocalPlayer() const { return _controller && _controller->IsPlayer(); }

AIInputController* Unit::AI() const {
    return _controller && !IsLocalPlayer() ? static_cast<AIInputController*>(_controller->InputController()) : nullptr;
}

PlayerInputController* Unit::PlayerControl() const {
    return IsLocalPlayer() ? static_cast<PlayerInputController*>(_controller->InputController()) : nullptr;
}

void Unit::SetHero(Character* hero) { _hero = hero; }

void Unit::SetLevel(int level) {
    _level = level;
    // The parameters have to change first, so that the health is filled to the new maximum. The
    // dead are not healed.
    _parameter->ChangeLevel(TableManager::Instance().FindLevel(_desc->_levelSetId, level));
    if (IsAlive()) _hp = MaxHp();
    if (!Host().ActiveInScene()) return;

    PlaySound("UI/levelup");
    StageInstance* stage = CurrentStage();
    if (!stage || !stage->Player()) return;
    stage->PlayerLevelUp();
    stage->AddEffect(_x, _y, "Fx_Character/level_up", 0.1f);
}

void Unit::SetAdvLevel(int level) {
    const auto* hero = dynamic_cast<const PlayerDescriptor*>(_desc);
    if (!hero) return;
    _advLevel = level;
    _parameter->ChangeAdvLevel(TableManager::Instance().FindLevel(hero->_advLevelSetId, level));
}

// Other items than equippable ones change only the look. What the part held before isn't put down
// here, so Unequip has to come first, or its influences stay.
bool Unit::Equip(const std::shared_ptr<AvatarItem>& item) {
    if (!item) return false;
    EquipModel(*item);
    if (const auto equipment = std::dynamic_pointer_cast<EquippableItem>(item)) {
        EquipPart part = equipment->EquipDesc()->_part;
        if (part == EquipPart::L_FINGER && _equipItems.contains(part)) part = EquipPart::R_FINGER;  // a second ring
        _equipItems[part] = equipment;
        Carry(*equipment);
    }
    // Only ever lowers the health: 80 stays 80 when the maximum grows to 120, and becomes 70 when
    // it shrinks to 70.
    _hp = std::min(_hp, MaxHp());
    return true;
}

bool Unit::Unequip(const std::shared_ptr<AvatarItem>& item, bool useBaseModel) {
    if (!item) return false;
    UnequipModel(*item, useBaseModel);
    if (const auto equipment = std::dynamic_pointer_cast<EquippableItem>(item)) {
        PutDown(*equipment);
        // Goes by the item and not by its part, as a second ring is kept under R_FINGER though its
        // record says L_FINGER.
        std::erase_if(_equipItems, [&](const auto& worn) { return worn.second == equipment; });
    }
    _hp = std::min(_hp, MaxHp());
    return true;
}

void Unit::Carry(const EquippableItem& item) {
    for (const auto& influence : item.Influences()) _parameter->AddInfluence(influence);
    for (const auto& passive : item.GetPassives()) AddPassiveSkill(passive);
    for (const auto& influence : item.EnhanceInfluences()) _parameter->AddInfluence(influence);
}

// Takes back what Carry adds, so a change to one needs the same change in the other.
void Unit::PutDown(const EquippableItem& item) {
    for (const auto& influence : item.Influences()) _parameter->RemoveInfluence(influence);
    for (const auto& passive : item.GetPassives()) RemovePassiveSkill(*passive);
    for (const auto& influence : item.EnhanceInfluences()) _parameter->RemoveInfluence(influence);
}

// Counts the plain influences only; those from EnhanceInfluences are left out.
float Unit::GetEquipmentInfluence(ActorParameterType type) const {
    float sum = 0;
    for (const auto& [part, item] : _equipItems)
        for (const auto& influence : item->Influences())
            if (influence->_parameterType == type) sum += influence->_bendingValue;
    return sum;
}

// Index 6 means place 2 of the chain list. An index beyond the list is ignored, as the list
// doesn't grow here, and null empties a slot without moving the others.
void Unit::EquipSkill(int index, const SkillDescriptor* skill) {
    SkillList& list = index < SLOTS ? _skillList : _chainSkillList;
    const int place = index < SLOTS ? index : index - SLOTS;
    if (0 <= place && place < static_cast<int>(list.size())) list[static_cast<std::size_t>(place)] = skill;
}
