#pragma once

#include <vector>

#include "data/store/DescriptorBase.h"
#include "data/store/RecordXml.h"

class Actor;

// What a skill does to one kind of actor that it hits. A skill has several; each acts on the actors that it fits.
class TargetData final : public DescriptorBase {
public:
    MEMBER_ENUM(TargetType, int, NONE = 0, PLAYER, NEUTRAL, ENEMY, PROP, TILE, LOCAL_PLAYER)
    MEMBER_ENUM(SpawnAreaType, int, PLAYER = 0, TARGET)

    TargetData() = default;
    explicit TargetData(const XmlElement& element);
    static std::vector<TargetData> Parse(const XmlElement& element);

    bool IsSkillTarget(const Actor& caster, const Actor& target) const;  // whether it acts on that one

    int _id = 0;
    TargetType _type = TargetType::NONE;
    int _typeMethod = 0;  // a second test: 1 the monster type, 2 a monster category, 3 an abnormality's kind
    float _typeValue = 0;
    float _condition = 0, _conditionValue = 0;
    bool _perfectHit = false;
    float _atk = 0;  // times the caster's attack
    float _efAbnormalProb = 0;
    int _efAbnormalId = 0;
    int _efHpDiffMethod = 0;  // 1 sets the hit points, 2 adds to them, 3 adds (value - 1) times their maximum
    float _efHpDiffValue = 0;
    float _efMinAdjAtk = 1, _efMaxAdjAtk = 1;  // a factor between them is drawn for each hit
    int _efDir = 0;                            // not 0: turns the target's back on the caster
    int _efPos = 0;
    int _efMoveBalanceLv = 0, _efDirBalanceLv = 0;  // against the target's resist levels
    bool _efKnockBack = false;
    int _efKnockBackValue = 0;  // in cells
    int _efMonSpawnType = 0;    // 1 monsters of an id, 2 of a category, 3 of an id without regard to the area
    int _efMonSpawnValue = 0, _efMonSpawnCount = 0;
    SpawnAreaType _efMonSpawnArea = SpawnAreaType::PLAYER;
    int _efPropSpawnType = 0;  // 1 props of an id, 2 of a category
    int _efPropSpawnValue = 0, _efPropSpawnCount = 0;
    bool _efMoveBackPos = false;  // the caster steps behind the target
    bool _efChangePos = false;    // they swap places
    int _efPullCount = 0;
    int _efPullType = 0;  // above 0 the target is pulled; 1: right in front of the caster
    int _efPullRange = 0;
    int _hitEffect = 0;

protected:
    void Fields(BinaryHelper& packed) override;
};
