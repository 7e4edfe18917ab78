/*
 * Builds a hero from its login record: class, descriptor, skills, skill sets, and last the set
 * that was chosen on this device. HEROES links the server's class name to the local name, keyword
 * and descriptor id.
 */
#include "account/heroes/Character.h"

#include <algorithm>

#include "account/EgoPlayer.h"
#include "core/JsonHelper.h"
#include "data/battle/PlayerDescriptor.h"
#include "data/store/TableManager.h"
#include "engine/files/Preferences.h"

namespace {

struct Hero {
    const char *className, *name, *keyword;
    int descId;
};
constexpr Hero HEROES[] = {{"FIGHTER", "fighter", "F", 10010}, {"ARCHER", "archer", "A", 20010}};

}  // namespace

Character::Character() {
    // -1 marks an empty slot; 0 would name the first place in the bag.
    for (SkillSet& set : _skillEquipInfo) set.fill(-1);
}

bool Character::Setup(Player& owner, const Json& charObj) {
    _owner = &owner;
    std::string className;
    if (!JsonHelper::GetIntField(charObj, "character_id", _charId)) return false;
    if (!JsonHelper::GetStringField(charObj, "class_type", className)) return false;
    const auto hero = std::ranges::find(HEROES, className, &Hero::className);
    if (hero == std::end(HEROES)) return false;
    _name = hero->name;
    _keyword = hero->keyword;
    _desc = TableManager::Instance().PcData().Find(hero->descId);

    const Json *skills, *skillSets;
    // Skills come before the sets: SetupSkills writes the first set from the slot ids, and
    // "skill_sets", when present, then overwrites it.
    if (!JsonHelper::GetArrayField(charObj, "skills", skills) || !SetupSkills(*skills)) return false;
    if (JsonHelper::GetArrayField(charObj, "skill_sets", skillSets) && !SetupSkillSets(*skillSets)) return false;
    // The stored choice goes through the setter, which ignores anything outside 0 to 7.
    SetSkillSetIndex(engine::Preferences::Current().GetInt(EgoPlayer::Instance().OwnKey(_name), _skillSetIndex));
    return true;
}

ActorClass Character::ClassType() const { return _desc ? _desc->_classType : ActorClass::ALL; }
