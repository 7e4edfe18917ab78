#pragma once

#include <memory>
#include <vector>

#include "account/MessageAgentBase.h"

class ItemBase;
class SkillItem;

// The skills of the account's heroes: how they are learned from books, and what the server must know of them.
class SkillManager final : public MessageAgentBase {
public:
    static constexpr const char* SKILL_LEARNED = "SKILL_LEARNED";  // "skill", a shared_ptr<SkillItem>

    // The player reads a skill book. A skill of its kind that the hero has already gives way to a rarer one, and the
    // book stays; a new one uses the book up and is learned once the server has confirmed it. Then comes the callback.
    void AddSkill(const ItemBase& usableItem, int skillId, ResultDelegate successFunc = {});
    bool Knows(int skillId) const;  // the present hero: then there is nothing to learn from its book

    // All of these speak of the present hero, and call back when the server has agreed.
    void SendToAddSkill(const SkillItem* skillItem, ResultDelegate successFunc = {});
    // The next level is paid for, and the skill raised, before the callback.
    void SendToUpgradeSkill(const std::shared_ptr<SkillItem>& skill, ResultDelegate successFunc = {});
    void SendToSyncSkillEquipment();

    // For the developer console: all heroes at once.
    void SendToSyncSkillAll(ResultDelegate successFunc = {});
    void ResetWithSkillSet(const std::vector<int>& skillList, int skillLevel);  // on this device alone
};
