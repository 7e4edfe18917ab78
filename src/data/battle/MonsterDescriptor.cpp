/*
 * Reads monsters from XML or packed bytes and tells their shown name, their categories and whether
 * they count as bosses. It follows the same two paths as other actors, but the packed record
 * leaves out some members of the base class, which then keep the defaults they were constructed
 * with.
 */
#include "data/battle/MonsterDescriptor.h"

#include <algorithm>

#include "data/store/PackedTable.h"
#include "data/store/XmlTable.h"
#include "engine/files/Localization.h"

MonsterDescriptor::MonsterDescriptor() { _type = ActorType::UNIT; }

MonsterDescriptor::MonsterDescriptor(const XmlElement& element) : MonsterDescriptor() {
    // Clears the base class's defaults of 1 before the row is read, so that they don't stand in
    // for values from the table.
    _scale = 0;
    _width = _height = 0;
    // The XML table is read as giving whole speeds, so the number goes through an int before it
    // becomes the float that is packed.
    int moveSpeed = 0;
    RecordXml xml(element);
    xml("id", _id)("name", _name, Must::Stand)("prefab", _prefab, Must::Stand);
    xml("scale", _scale)("width", _width)("height", _height)("stationary", _stationary);
    if (_stationary) xml.Refuse("stationary");  // the packed record has no room for it
    xml("hudPositionY", _hudPositionY)("centerPositionY", _centerPositionY)("baseModel", _baseModels);
    xml("createSound", _createSound)("destroySound", _destroySound)("finishDialogue", _finishDialogue);
    xml("DestroyPrefab", _destroyPrefab)("levelSetId", _levelSetId)("skillList", _skillList);
    xml.ByNumber("monsterType", _monsterType)("category", _categories)("passiveSetId", _passiveSetId);
    xml("AwarenessRange", _awarenessRange)("moveSpeed", moveSpeed)("WeaponModel", _weaponModels);
    xml("ShieldModel", _shieldModels)("HelmetModel", _helmetModels)("skillSetId", _skillSetId);
    xml("maxLevel", _maxLevel)("spawnEff", _spawnEff)("score", _score);
    _moveSpeed = static_cast<float>(moveSpeed);
}

OrderedMap<int, MonsterDescriptor> MonsterDescriptor::Parse(std::string_view text) {
    return ParseRecords<MonsterDescriptor>(text);
}

OrderedMap<int, MonsterDescriptor> MonsterDescriptor::Load(std::string_view bytes) {
    return LoadRecords<MonsterDescriptor>("MonsterDescriptor", bytes);
}

void MonsterDescriptor::Fields(BinaryHelper& packed) {
    // The order is the packed layout. Unlike a gimmick's record, this one holds the actor type as
    // well, so loading overwrites what the constructor set.
    packed.Serialize(_id, _name, _type, _prefab, _scale, _width, _height, _centerPositionY, _hudPositionY, _baseModels,
                     _createSound, _destroySound, _finishDialogue, _destroyPrefab, _levelSetId, _skillList,
                     _monsterType, _categories, _passiveSetId, _awarenessRange, _moveSpeed, _weaponModels,
                     _shieldModels, _helmetModels, _skillSetId, _maxLevel, _spawnEff, _score);
}

std::string MonsterDescriptor::LocalizedName() const {
    // The key is built from the id and not from the name in the table: monster 12 is looked up as
    // "monster_name_12".
    return engine::Localized("monster_name_" + std::to_string(_id));
}

bool MonsterDescriptor::IsCategory(int category) const {
    // A monster may be in several categories, or in none, in which case the answer is false.
    return std::find(_categories.begin(), _categories.end(), category) != _categories.end();
}

bool MonsterTypeMethods::IsBoss(MonsterDescriptor::MonsterType type) {
    using enum MonsterDescriptor::MonsterType;
    // Three ranks count as bosses. A new rank is an ordinary monster until it is added here.
    return type == BOSS || type == ULTIMATE || type == LEGENDARY;
}
