#pragma once

#include <string>
#include <vector>

#include "core/OrderedMap.h"
#include "data/store/DescriptorBase.h"
#include "data/store/RecordXml.h"

// The numbers of an actor at one level. Heroes, monsters, props and gimmicks all name a set of such rows.
class LevelDescriptor final : public DescriptorBase {
public:
    using Sets = OrderedMap<int, OrderedMap<int, LevelDescriptor>>;  // by the set's id, then by level

    LevelDescriptor() = default;
    explicit LevelDescriptor(const XmlElement& element);
    static Sets Parse(std::string_view text);
    using DescriptorBase::Load;
    static Sets Load(std::string_view bytes);
    using DescriptorBase::Save;
    static std::string Save(const Sets& sets);

    int _level = 0;
    int _str = 0, _dex = 0, _int = 0, _con = 0;
    int _physicalAtk = 0, _magicalAtk = 0, _physicalDef = 0, _magicalDef = 0;
    int _hp = 0;
    int _criRate = 0, _criDamageRate = 0, _accuracy = 0, _dodge = 0;
    int _regenHp = 0;
    int _coldRes = 0, _fireRes = 0, _thunderRes = 0;
    int _move = 0, _turnCount = 0;
    int _skillSlot = 0, _secondSkillSlot = 0;  // how many of a hero's four basic and four chain slots are open
    int _aiId = 0;
    std::vector<int> _rewardId;
    std::vector<float> _rewardProb;  // of each reward
    int _rewardGoldId = 0;
    float _adjGold = 1;  // times the gold
    int _rewardExp = 0;
    int _moveResistLv = 0, _dirResistLv = 0;  // what skills must exceed to move or turn the actor
    std::vector<int> _passiveIds;
    int _skillId = 0;
    int _patternId = 0;  // of a gimmick

protected:
    void Fields(BinaryHelper& packed) override;
};
