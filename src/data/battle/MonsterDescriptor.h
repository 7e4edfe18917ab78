#pragma once

#include "data/battle/ActorDescriptor.h"

class MonsterDescriptor final : public ActorDescriptor {
public:
    MEMBER_ENUM(MonsterType, int, NONE = -1, ZACO, NORMAL, NAMED, BOSS, ULTIMATE, LEGENDARY)

    MonsterDescriptor();
    explicit MonsterDescriptor(const XmlElement& element);
    static OrderedMap<int, MonsterDescriptor> Parse(std::string_view text);
    using DescriptorBase::Load;
    static OrderedMap<int, MonsterDescriptor> Load(std::string_view bytes);

    std::string LocalizedName() const override;
    bool IsCategory(int category) const;
    // Without a target in sight it goes for the player instead of idling.
    bool NoIdle() const { return _id == 10000; }

    MonsterType _monsterType = MonsterType::ZACO;
    std::vector<int> _categories;  // what passives and skills may be limited to
    std::vector<int> _passiveSetId;
    int _maxLevel = 0;            // a higher one is lowered to this when it appears
    int _skillSetId = 0;          // 0: the skill list holds
    int _spawnEff = 0;            // below 1: the ordinary one
    std::string _finishDialogue;  // the key of what it says over a hero that it has struck down

protected:
    void Fields(BinaryHelper& packed) override;
};

struct MonsterTypeMethods {
    static bool IsBoss(MonsterDescriptor::MonsterType type);
};
