/*
 * Finds the descriptor that belongs to a skill at a given level. The constructor goes from the
 * skill id to its set, and SetLevel picks the entry for the level.
 */
#include "account/heroes/SkillItem.h"

#include "data/battle/PcSkillLevelDescriptor.h"
#include "data/battle/SkillDescriptor.h"
#include "data/store/TableManager.h"

SkillItem::SkillItem(int skillId, int level) {
    const TableManager& tables = TableManager::Instance();
    if (const SkillDescriptor* skill = tables.FindSkill(skillId)) {
        _baseSkillId = skill->_setId;
        _skillLevelInfo = tables.PcSkillLvSetDict().Find(_baseSkillId);
    }
    SetLevel(level);
}

const SkillDescriptor* SkillItem::SkillDesc() const { return dynamic_cast<const SkillDescriptor*>(_desc); }

void SkillItem::SetLevel(int level) {
    _level = level;
    const TableManager& tables = TableManager::Instance();
    const int levels = _skillLevelInfo ? static_cast<int>(_skillLevelInfo->_levels.size()) : 0;
    // Levels count from 1 and the list from 0: level 3 reads _levels[2]. A level outside the list
    // keeps the descriptor found before, though _level takes the new number.
    if (level >= 1 && level <= levels) _desc = tables.FindSkill(_skillLevelInfo->_levels[level - 1]._skillId);
    if (!_desc) _desc = tables.FindSkill(_baseSkillId);  // which is the id of its first level, too
}
