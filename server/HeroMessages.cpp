/*
 * Teaches, improves and arranges the skills of a hero, and raises the adventure level and
 * experience of the account. A hero's "skills" is a list of records with level, skill_id and
 * slot_id, which Learn adds to, Improve changes in place and Arrange replaces. The table at the
 * end ties each handler to the name of its message.
 */
#include <algorithm>

#include "data/battle/PcSkillLevelDescriptor.h"
#include "data/battle/SkillDescriptor.h"
#include "data/economy/Prices.h"
#include "data/store/TableManager.h"
#include "server/Account.h"
#include "server/Accounts.h"
#include "server/Messages.h"

namespace server {

namespace {

constexpr std::size_t mostSkills = 120, skillSets = 8, setSlots = 8;

// Gives the end of the list when the skill isn't there. Every record must have a skill_id, for a
// const Json can't be asked for a missing key.
auto FindSkill(Json& skills, int id) {
    return std::find_if(skills.begin(), skills.end(), [id](const Json& skill) { return skill["skill_id"] == id; });
}

// Of the skill that this is a level of; 0 when it has no levels.
int KindOf(const Call& call, int skill) {
    for (const auto& [id, info] : call.tables.PcSkillLvSetDict())
        for (const PcSkillLevelDescriptor& level : info._levels)
            if (level._skillId == skill) return info._kind;
    return 0;
}

// A hero holds one skill of each kind, and one without levels once.
bool AreAlike(const Call& call, int a, int b) {
    // Skills without levels all have kind 0, so without the test for it any two of them would
    // count as alike.
    const int kind = KindOf(call, a);
    return a == b || (kind && kind == KindOf(call, b));
}

// The journal has told before that the book was used up; or nothing, of one that was found and read at once.
void Learn(const Call& call) {
    const int skill = call.asked.Int("skill_id", 1);
    Json& skills = call.account.Hero(call.asked.Int("character_id"))["skills"];
    const SkillDescriptor* desc = call.tables.FindSkill(skill);
    // A skill can be learned only if its id is that of its set, and it starts at level 1.
    if (!desc || desc->_setId != skill || skills.size() >= mostSkills) throw Refused("this can't be learned");
    for (const Json& known : skills)
        if (AreAlike(call, known["skill_id"], skill)) throw Refused("the hero can do it already");
    skills.push_back({{"level", 1}, {"skill_id", skill}, {"slot_id", -1}});
    call.reply["skill_id"] = skill;
}

void Improve(const Call& call) {
    const int old = call.asked.Int("old_skill_id"), better = call.asked.Int("new_skill_id");
    Json& skills = call.account.Hero(call.asked.Int("character_id"))["skills"];
    const auto skill = FindSkill(skills, old);
    if (skill == skills.end()) throw Refused("no such skill");
    for (const auto& [id, info] : call.tables.PcSkillLvSetDict()) {
        const auto& levels = info._levels;
        // The better skill must be the very next level, so no step can be skipped. Levels count
        // from 1 and the index from 0: going from index 0 to 1 gives level i + 2 = 2.
        for (std::size_t i = 0; i + 1 < levels.size(); ++i) {
            if (levels[i]._skillId != old || levels[i + 1]._skillId != better) continue;
            call.Pay("need_rp", "rp", levels[i]._rp);
            call.Pay("need_gold", "gold", levels[i]._gold);
            for (const ItemSlotDescriptor& item : levels[i]._items)
                call.account.Take(item._type, item._id, item._count);
            (*skill)["skill_id"] = better;
            (*skill)["level"] = i + 2;
            return;
        }
    }
    throw Refused("there is no such level");
}

// The game may have learned a better skill in the place of another of its kind, and doesn't ask for that.
bool MayHave(const Call& call, const Json& skills, int id, int level) {
    return std::any_of(skills.begin(), skills.end(), [&](const Json& known) {
        // When the hero knows skill 5 at level 3, that skill passes with level 2 but not with 4.
        // Another id of its kind passes at level 1 only.
        if (known["skill_id"] == id) return known["level"] >= level;
        return level == 1 && AreAlike(call, id, known["skill_id"]);
    });
}

// The sets hold places in the list of skills.
void Arrange(const Call& call, const Fields& asked) {
    Json& hero = call.account.Hero(asked.Int("character_id"));
    Json skills = Json::array();
    for (const Fields& skill : asked.Objects("skills")) {
        const int id = skill.Int("skill_id", 1), level = skill.Int("level", 1);
        if (FindSkill(skills, id) != skills.end()) throw Refused("a skill twice");
        if (!call.test && !MayHave(call, hero["skills"], id, level)) throw Refused("the hero hasn't learned this");
        skills.push_back({{"level", level}, {"skill_id", id}, {"slot_id", skill.Int("slot_id", -1, setSlots - 1)}});
    }
    if (skills.size() > mostSkills) throw Refused("too many skills");
    hero["skills"] = std::move(skills);
    // Places run from -1 to 119, since the list holds 120 skills at most.
    hero["skill_sets"] = asked.Grid("skill_sets", skillSets, setSlots, mostSkills - 1);
}

void ArrangeOne(const Call& call) { Arrange(call, call.asked); }
void ArrangeAll(const Call& call) {
    for (const Fields& hero : call.asked.Objects("data")) Arrange(call, hero);
}

void RaiseAdventure(const Call& call) {
    Account& account = call.account;
    const int level = account.Amount("adv_level");
    const int* needed = call.tables.AdvExpSets().Find(level + 1);
    if (level >= economy::MAX_ADV_LEVEL || !needed) throw Refused("there is no higher level");
    // A message that comes twice is refused the second time: the first has raised level 5 to 6,
    // and the second still says 5.
    if (call.asked.Int("adv_level") != level) throw Refused("a wrong adv_level");
    call.Pay("req_exp", "adv_exp", *needed);
    account.Add("adv_level", 1);
    call.reply["adv_level"] = level + 1;
    call.reply["req_exp"] = *needed;
    // The rest is read after the payment and kept below the score of one level, so a higher level
    // beats any lower one: level 5 scores at most one less than level 6 without a rest.
    const int rest = std::min(account.Amount("adv_exp"), economy::SCORE_PER_ADV_LEVEL - 1);
    call.accounts.KeepScore(account, adventureBoard, 0, (level + 1) * economy::SCORE_PER_ADV_LEVEL + rest);
}

void BuyExperience(const Call& call) {
    const int rp = call.asked.Int("rp", 1);
    const std::int64_t exp = rp * economy::EXP_PER_RP;
    // Checked before the payment, so nothing is paid for experience that wouldn't fit.
    if (call.account.Amount("adv_exp") + exp > economy::MAX_ADV_EXP) throw Refused("too much experience");
    call.account.Pay("rp", rp);
    call.account.Add("adv_exp", exp);
    call.reply["amount"] = exp;
}

constexpr AccountMessage heroTable[] = {
    {"skill_add", Learn},
    {"skill_upgrade", Improve},
    {"skill_equipment_sync", ArrangeOne},
    {"skill_sync_all", ArrangeAll, true},
    {"adv_levelup", RaiseAdventure},
    {"adv_expup", BuyExperience},
};

}  // namespace

const std::span<const AccountMessage> heroMessages = heroTable;

}  // namespace server
