#pragma once

#include "account/items/ItemBase.h"

class PcSkillLevelInfo;
class SkillDescriptor;

// A skill that a hero has learned, at its level. Its place in the hero's skill bag names it; it has no id.
class SkillItem final : public ItemBase {
public:
    SkillItem(int skillId, int level);  // the skill of any level will do. Without a SkillDesc, there is no such skill

    int BaseSkillId() const { return _baseSkillId; }  // the same at all levels
    const SkillDescriptor* SkillDesc() const;         // at its present level
    const PcSkillLevelInfo* LevelInfo() const { return _skillLevelInfo; }

    int Level() const { return _level; }
    void SetLevel(int level);
    void LevelUp() { SetLevel(_level + 1); }

private:
    int _baseSkillId = 0, _level = 0;
    const PcSkillLevelInfo* _skillLevelInfo = nullptr;
};
