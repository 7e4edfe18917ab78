#pragma once

#include <memory>
#include <string>
#include <vector>

#include "core/OrderedMap.h"
#include "data/battle/TargetData.h"
#include "data/economy/ItemDescriptor.h"

class AbnormalityDescriptor;

// Where a skill may be aimed at, and what it hits around the cell that was chosen. The sets are skill areas.
class SkillAreaData final : public DescriptorBase {
public:
    MEMBER_ENUM(AreaConditionType, int, ALL = 0, END, EXCEPT_BEGIN)   // which distances of the target area count
    MEMBER_ENUM(TargetConditionType, int, ALL = 0, EMPTY, NOT_EMPTY)  // which of its cells may be chosen
    MEMBER_ENUM(HitConditionType, int, HIT_ALL = 0, HIT_AND_STOP, HIT_TARGET)  // all, the first, the chosen one

    SkillAreaData() = default;
    explicit SkillAreaData(const XmlElement& element);

    int _targetAreaSetId = 0;
    AreaConditionType _targetAreaCondition = AreaConditionType::ALL;
    TargetConditionType _targetCondition = TargetConditionType::ALL;
    int _hitAreaSetId = 0;
    int _hitAreaEffect = 0;
    HitConditionType _hitCondition = HitConditionType::HIT_ALL;
    bool _multiHit = false;  // whoever was hit may be hit again by the same use

protected:
    void Fields(BinaryHelper& packed) override;
};

class ProjectileData final : public DescriptorBase {
public:
    MEMBER_ENUM(MoveType, int, LINEAR = 1, PARABOLA, SKY, LIGHTNING)

    ProjectileData() = default;
    explicit ProjectileData(const XmlElement& element);

    std::string _prefab;
    int _effect = 0, _finishEffect = 0;  // on its way, and where it lands
    float _interval = 0;                 // the seconds that one from the SKY waits above its target
    int _speed = 10;
    MoveType _moveType{};
    int _nextSkill = 0;  // cast where it lands

protected:
    void Fields(BinaryHelper& packed) override;
};

// A move of the caster that is part of the skill.
class MoveData final : public DescriptorBase {
public:
    MEMBER_ENUM(MoveType, int, LINEAR = 0, FREE, PARABOLA, FLASH)

    MoveData() = default;
    explicit MoveData(const XmlElement& element);

    int _setId = 0;  // the area of its path
    MoveType _type = MoveType::LINEAR;
    bool _stopTargetCell = false;  // it ends on the cell that was chosen
    int _speed = 10;

protected:
    void Fields(BinaryHelper& packed) override;
};

// Everything that an actor can cast: a hero's attacks, a monster's bite, the strike of a trap.
class SkillDescriptor final : public ItemDescriptor {
public:
    MEMBER_ENUM(SkillTypeEnum, int, NORMAL = 0, PROJECTILE, MOVE)
    MEMBER_ENUM(TargetingType, int, NONE = 0, AUTO, SEMI, MANUAL)
    MEMBER_ENUM(SkillIconType, int, ATTACK = 0, UTILITY)

    SkillDescriptor() = default;
    explicit SkillDescriptor(const XmlElement& element);
    static OrderedMap<int, SkillDescriptor> Parse(std::string_view text);
    using DescriptorBase::Load;
    static OrderedMap<int, SkillDescriptor> Load(std::string_view bytes);
    // The skills of monsters, in sets.
    using Sets = OrderedMap<int, std::vector<SkillDescriptor>>;
    static Sets ParseSet(std::string_view text);
    static Sets LoadSet(std::string_view bytes);

    std::string GetLocalNameKey() const override;
    // The description with its numbers, in colours. Its text names what to show: "@target;2_atk" is the attack of the
    // second targeting entry, "@target;1_abnormal_turn" how long the abnormality of the first one lasts.
    std::string GetSkillDesc() const;
    static std::string GetAbnormalityColor(const AbnormalityDescriptor& abnormality);
    // How far the skill reaches, in cells.
    int GetTargetAreaDistance() const;

    int _setId = 0;  // the ability of a hero that this is a level of
    int _desNo = 0;  // of its name and description
    SkillTypeEnum _skillType = SkillTypeEnum::NORMAL;
    bool _basicSkill = false;
    bool _exclusiveSkill = false;  // cast alone, once everybody is idle
    int _coolTime = 0;             // in turns
    std::string _animation;
    float _animationSpeed = 0;
    std::string _loopAni;  // while the skill runs
    int _loopEffectId = 0, _finishEffectId = 0;
    std::string _finishAni;  // how the caster idles afterwards
    TargetingType _targetingType = TargetingType::NONE;
    bool _dirChange = false;
    std::vector<int> _category;  // what passives, abnormalities and AIs refer to
    SkillIconType _iconType = SkillIconType::ATTACK;
    int _nextSkill = 0;                        // follows at the same cell
    OrderedMap<std::string, int> _effectDict;  // what the clip's events play by name
    OrderedMap<std::string, int> _soundDict;
    int _targetEffect = 0;  // on every target cell
    SkillAreaData _area;
    std::unique_ptr<ProjectileData> _projectile;  // only for skills that fire one
    std::unique_ptr<MoveData> _move;              // only for skills that move their caster
    std::vector<TargetData> _targeting;

protected:
    void Fields(BinaryHelper& packed) override;
};
