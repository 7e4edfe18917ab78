#pragma once

#include <array>
#include <map>
#include <utility>

#include "actors/Actor.h"
#include "units/UnitModelController.h"

class AvatarItem;
class Character;
class EquippableItem;
class AIInputController;
class MonsterDescriptor;
class PlayerDescriptor;
class PlayerInputController;
namespace engine {
class Template;
}
namespace ui {
class Grid;
}

// A hero, a monster or an ally. Unit.cpp sets it up and has its equipment and its skills, UnitTurns.cpp what a turn
// does to it, UnitLooks.cpp what is seen and heard of it, UnitModels.cpp what it wears.
class Unit final : public Actor {
public:
    MEMBER_ENUM(States, int, IDLE = 0, AWAKE, WAIT, MOVE, SKILL, DAMAGE, DIE, DEAD, INTERACT)
    MEMBER_ENUM(UnitType, int, PLAYER = 0, MONSTER)
    using EquipPart = AvatarItemDescriptor::EquipPart;
    static constexpr int SLOTS = 4;  // of skills, each with a chain skill behind it

    struct Options {
        ActorManager* manager = nullptr;  // none on a screen
        int id = 0;                       // of the record: a hero's, a monster's or a prop's
        Direction dir = Direction::BOTTOM;
        ActorTeam team = ActorTeam::NONE;
        int level = 1;
        int advLevel = 0;  // of heroes; 0: none
        bool lazyInit = false;
        bool useLocalController = false;  // the hero of this device
        int layer = 0;
    };
    bool Setup(const Options& options);  // false: no table has the id
    void LazyInit() override;

    UnitType Type() const { return _type; }
    bool IsLocalPlayer() const;
    AIInputController* AI() const;                 // none for those who are steered
    PlayerInputController* PlayerControl() const;  // of the hero of this device
    int PlayerId() const { return _playerId; }     // of another player's hero, in the pub
    void SetPlayerId(int id) { _playerId = id; }
    Character* Hero() const { return _hero; }  // of the account, when it shows one
    void SetHero(Character* hero);
    int AdvLevel() const { return _advLevel; }
    void SetLevel(int level);  // heals in full, and celebrates
    void SetAdvLevel(int level);

    // Equipment. What is worn changes its numbers, too.
    bool Equip(const std::shared_ptr<AvatarItem>& item);
    bool Unequip(const std::shared_ptr<AvatarItem>& item, bool useBaseModel);
    float GetEquipmentInfluence(ActorParameterType type) const;
    void EquipModel(const AvatarItem& item);
    void UnequipModel(const AvatarItem& item, bool useBaseModel);
    // By their records, in place of those before.
    void EquipModel(const std::vector<int>& equipments, const std::vector<int>& avatars);
    UnitModelController& ModelController() { return _modelController; }
    std::vector<UnitModelController::Look>& ReservedEquipItems() { return _reservedEquipItems; }

    // Skills. A main skill offers the chain skill of its slot for the next turn.
    void EquipSkill(int index, const SkillDescriptor* skill);  // 0 to 3 the main skills, 4 to 7 the chain skills
    void UnequipSkill(int index) { EquipSkill(index, nullptr); }
    void AddSkill(const SkillDescriptor& skill) { _skillList.push_back(&skill); }  // for its part in a scene
    int ChainSkillIndex() const { return _chainSkillIndex; }  // the slot whose chain skill is offered now; -1: none
    std::vector<int>& UsedSkillList() { return _usedSkillList; }
    void AddSkillCool(const SkillDescriptor& skill) override;
    void SkillCoolTimeDown();

    void StartTurn() override;
    void EndTurn() override;
    bool AddAbnormality(std::shared_ptr<Abnormality> abnormality) override;
    void RemoveAbnormality(std::shared_ptr<Abnormality> abnormality, bool reset) override;

    // Looks.
    void SetDir(Direction dir) override;
    bool IsShow() const override;
    void UpdateVisibility() override;
    void SetCullingType(engine::Culling culling);
    void AddEngagedEffect() override;
    engine::Object* AddEffect(int effectId, Actor* caster = nullptr, bool overwrite = true, int instanceId = 0,
                              bool previewMode = false) override;
    void SetSkipChargeEffect(bool skip) { _skipChargeEffect = skip; }  // while a skill follows another
    void StartEmitTrail();
    void StopEmitTrail();
    engine::Object* WeaponTrail() const;
    void SetHpBarObj(engine::Object* bar) { _hpBarObj = bar; }
    engine::Object* TakeHpBar() { return std::exchange(_hpBarObj, nullptr); }
    bool ShowHpBar() const { return _showHpBar; }
    void SetShowHpBar(bool show);
    void SetAbnormalIconGrid(ui::Grid* grid);
    std::string GetIdleAnimation() override;
    std::string GetWalkAnimation() override;

    void AnimationEventHandler(std::string_view text) override;
    void CustomUpdate() override;
    void CustomFixedUpdate() override;
    void OnCreate() override;
    void OnStart() override;

private:
    void TakeHeroSkills(const PlayerDescriptor& desc);
    void TakeMonsterSkills(const MonsterDescriptor& desc);
    void TakeNumbers(const PlayerDescriptor* hero);
    void CreateModel();
    void TakeEnemyTrail();
    void Carry(const EquippableItem& item);
    void PutDown(const EquippableItem& item);
    void LinkChainSkill(const SkillDescriptor& skill);
    void TickAbnormalities(bool& healingBlocked);
    void ActPeriodically(bool healingBlocked);
    void UpdateIdleState();
    void UpdateTurn();
    void UpdateTrail();
    void ShowModel();
    void UpdateRing();
    void ShowOccluded();
    bool IsFighter() const;
    bool HasTwoHandedWeapon(bool reservedToo) const;
    void AddIcon(const Abnormality& abnormality);
    void RemoveIcon(const Abnormality& abnormality);

    UnitType _type = UnitType::MONSTER;
    int _playerId = 0, _advLevel = 0;
    engine::Ref<Character> _hero;
    std::shared_ptr<engine::Template> _modelTemplate;
    UnitModelController _modelController;
    std::map<EquipPart, std::shared_ptr<EquippableItem>> _equipItems;
    std::vector<std::shared_ptr<AvatarItem>> _outfit;            // that was given as records
    std::vector<UnitModelController::Look> _reservedEquipItems;  // until there is a model, in the order of the requests
    int _reservedChainSkillIndex = -1, _chainSkillIndex = -1;
    SkillList _chainSkillList;
    std::vector<int> _usedSkillList;  // the ids of those that the player has used on this stage

    bool _occluded = false;    // behind scenery,
    bool _seeThrough = false;  // and drawn over it
    bool _skipChargeEffect = false, _showHpBar = false;
    float _startRot = 0, _endRot = 0, _rotTime = 0, _rotTimeCount = 0;  // of the turn that is under way
    int _lastDistance = -1;
    engine::Ref<engine::Object> _weaponTrail, _shadowObj, _hpBarObj;
    float _emitTrailTime = 0.3f;
    engine::Ref<ui::Grid> _abnormalIcons;
};
