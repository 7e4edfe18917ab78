/*
 * Builds a hero from one login record: the record's class name picks a row of a fixed list, which
 * supplies the name, the keyword and the id of the descriptor. The descriptor is looked up here
 * once and kept, so the tables have to be filled before Setup runs.
 */
#include "account/Character.h"

#include "account/Player.h"
#include "core/JsonHelper.h"
#include "data/battle/PlayerDescriptor.h"
#include "data/store/TableManager.h"

namespace {

struct Hero {
    const char *className, *name, *keyword;
    int descId;
};
constexpr Hero HEROES[] = {{"FIGHTER", "fighter", "F", 10010}, {"ARCHER", "archer", "A", 20010}};

}  // namespace

Character::Character() {
    for (SkillSet& set : _skillEquipInfo) set.fill(-1);
}

bool Character::Setup(Player& owner, const Json& charObj) {
    _owner = &owner;
    std::string className;
    if (!JsonHelper::GetIntField(charObj, "character_id", _charId)) return false;
    if (!JsonHelper::GetStringField(charObj, "class_type", className)) return false;
    for (const Hero& hero : HEROES) {
        if (className != hero.className) continue;
        _name = hero.name;
        _keyword = hero.keyword;
        // A hero whose descriptor is null still counts as set up; ClassType then answers ALL.
        _desc = TableManager::Instance().PcData().Find(hero.descId);
        return true;
    }
    return false;
}

ActorClass Character::ClassType() const { return _desc ? _desc->_classType : ActorClass::ALL; }
