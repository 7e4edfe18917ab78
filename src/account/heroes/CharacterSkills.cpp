/*
 * Manages the skill bag and the eight sets of eight slots that point into it. A slot holds a bag
 * index, not a skill, so the sets make sense only together with the order of the bag. Cell
 * resolves the slot for reading and writing, and ShowSkill hands the result to the units. The two
 * Setup methods read the server's form, and the two Make methods write it.
 */
#include <algorithm>
#include <nlohmann/json.hpp>

#include "account/heroes/Character.h"
#include "account/heroes/SkillItem.h"
#include "core/JsonHelper.h"
#include "data/battle/PcSkillLevelDescriptor.h"
#include "data/battle/SkillDescriptor.h"
#include "data/economy/InitDescriptor.h"
#include "data/store/TableManager.h"
#include "engine/base/Log.h"

namespace {

// Null for a missing slot, an empty one, and one that holds something other than a skill.
const SkillItem* SkillIn(const ItemSlot* slot) { return slot ? dynamic_cast<SkillItem*>(slot->Item().get()) : nullptr; }

}  // namespace

// Fills the skill bag in the order of the server, whose skill sets name places in it.
bool Character::SetupSkills(const Json& skills) {
    for (const Json& skillObj : skills) {
        int level, skillId, slotId;
        // One broken record ends the reading; the skills before it stay in the bag.
        if (!JsonHelper::GetIntField(skillObj, "level", level) ||
            !JsonHelper::GetIntField(skillObj, "skill_id", skillId) ||
            !JsonHelper::GetIntField(skillObj, "slot_id", slotId))
            return false;
        const auto skill = std::make_shared<SkillItem>(skillId, level);
        if (!skill->SkillDesc()) continue;
        // slot_id is a slot of the first set: a skill with slot_id 3 that lands at bag index 12
        // puts 12 into _skillEquipInfo[0][3]. With -1 it is learned but not taken along.
        const ItemSlot* slot = _skillBag.AddItem(skill, 1, true);
        if (!slot)
            engine::log::Error("no room in the skill bag for skill " + std::to_string(skillId));
        else if (slotId >= 0 && slotId < SKILL_SLOT_SIZE)
            _skillEquipInfo[0][slotId] = slot->Index();
    }
    return true;
}

bool Character::SetupSkillSets(const Json& skillSets) {
    const auto broken = [](const char* reason) {
        engine::log::Error(reason);
        return false;
    };
    for (std::size_t i = 0; i < _skillEquipInfo.size(); ++i) {
        SkillSet& set = _skillEquipInfo[i];
        // Sets that the server doesn't send are emptied: with three sent, the sets 3 to 7 become
        // -1 throughout. Sets beyond the eighth are not read.
        if (i >= skillSets.size()) {
            set.fill(-1);
            continue;
        }
        const Json& skillSetObj = skillSets[i];
        if (!skillSetObj.is_array()) return broken("skillSetObj == null || !skillSetObj.IsArray");
        // A longer set is accepted, and only its first eight entries count.
        if (skillSetObj.size() < set.size()) return broken("skillSetObj.Count < SKILL_SLOT_SIZE");
        for (std::size_t slot = 0; slot < set.size(); ++slot) {
            const Json& bagIndexObj = skillSetObj[slot];
            if (!bagIndexObj.is_number_integer()) return broken("bagIndexObj == null || !bagIndexObj.IsInt");
            set[slot] = bagIndexObj.get<int>();
        }
    }
    return true;
}

void Character::SetSkillSetIndex(int index) {
    if (index >= 0 && index < SKILL_SET_SIZE) _skillSetIndex = index;
}

// The one place that checks slot and set numbers. With set 1 current, (2, -1) leads to
// _skillEquipInfo[1][2], while slot 8 or set 8 gives null.
int* Character::Cell(int slotIndex, int setIndex) {
    if (setIndex < 0) setIndex = _skillSetIndex;
    const bool exists = slotIndex >= 0 && slotIndex < SKILL_SLOT_SIZE && setIndex < SKILL_SET_SIZE;
    return exists ? &_skillEquipInfo[setIndex][slotIndex] : nullptr;
}

int Character::GetSkillBagIndexBySlotIndex(int slotIndex, int setIndex) const {
    // Casting const away is harmless here, since the cell is only read.
    const int* cell = const_cast<Character*>(this)->Cell(slotIndex, setIndex);
    return cell ? *cell : -1;
}

int Character::GetSkillSlotIndexByBagIndex(int bagIndex, int setIndex) const {
    // Without this check a search for -1 would find the first empty slot.
    if (bagIndex < 0 || bagIndex >= SKILL_BAG_SIZE) return -1;
    for (int slot = 0; slot < SKILL_SLOT_SIZE; ++slot)
        if (GetSkillBagIndexBySlotIndex(slot, setIndex) == bagIndex) return slot;
    return -1;
}

ItemSlot* Character::GetSkillSlotBySlotIndex(int slotIndex, int setIndex) const {
    return _skillBag.GetSlot(GetSkillBagIndexBySlotIndex(slotIndex, setIndex));
}

const SkillDescriptor* Character::GetSkillDescBySlotIndex(int slotIndex, int setIndex) const {
    const SkillItem* skill = SkillIn(GetSkillSlotBySlotIndex(slotIndex, setIndex));
    return skill ? skill->SkillDesc() : nullptr;
}

void Character::EquipSkill(int slotIndex, int bagIndex, int setIndex) {
    int* cell = Cell(slotIndex, setIndex);
    if (!cell || bagIndex < 0 || bagIndex >= SKILL_BAG_SIZE) return;
    *cell = bagIndex;
    // The units get the skill of the current set, so a change to another set merely repeats what
    // they already have.
    ShowSkill(slotIndex);
}

void Character::UnequipSkill(int slotIndex, int setIndex) {
    int* cell = Cell(slotIndex, setIndex);
    if (!cell) return;
    *cell = -1;
    ShowSkill(slotIndex);
}

// To be called after SetSkillSetIndex, which changes only the number; this pushes all eight slots
// to the units.
void Character::ChangeSkillSet() {
    for (int slot = 0; slot < SKILL_SLOT_SIZE; ++slot) ShowSkill(slot);
}

void Character::ResetSkill() {
    const auto& heroes = TableManager::Instance().InitData()._heroes;
    const auto hero = std::ranges::find(heroes, ClassType(), &InitCharacterDescriptor::_class);
    // A class without an entry in the table keeps its bag as it is.
    if (hero != heroes.end()) ResetSkillWithSkillSet(hero->_skills, 1);
}

void Character::ResetSkillWithSkillSet(const std::vector<int>& skillList, int skillLevel) {
    _skillBag.ClearAllItem();
    for (const int id : skillList) {
        const auto skill = std::make_shared<SkillItem>(id, 1);
        if (!skill->SkillDesc()) continue;
        // The list may hold skills of several classes; those of another class are left out. A
        // skill without level data is kept.
        if (skill->LevelInfo() && skill->LevelInfo()->_useClass != ClassType()) continue;
        // The skill starts at level 1, so a skillLevel of 3 takes two steps.
        for (int level = 1; level < skillLevel; ++level) skill->LevelUp();
        _skillBag.AddItem(skill, 1, true);
    }
}

// The counterpart of SetupSkills: slot_id tells the slot in the first set, or -1 for a skill that
// isn't in it. The other sets travel only in MakeSkillSetsJson.
Json Character::MakeSkillsJson() const {
    Json skills = Json::array();
    for (const auto& slot : _skillBag.Slots())
        if (const SkillItem* skill = SkillIn(slot.get()))
            skills.push_back({{"level", skill->Level()},
                              {"skill_id", skill->SkillDesc()->_id},
                              {"slot_id", GetSkillSlotIndexByBagIndex(slot->Index(), 0)}});
    return skills;
}

// Becomes eight arrays of eight numbers, the form that SetupSkillSets reads.
Json Character::MakeSkillSetsJson() const { return _skillEquipInfo; }
