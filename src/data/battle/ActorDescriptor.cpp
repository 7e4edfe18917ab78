/*
 * Reads actors from an XML table or from packed bytes into a map by id, and answers small
 * questions about them. The XML path runs from Parse to the element constructor, the packed path
 * from Load to Fields. Both must cover the same members: a value that is read from XML but left
 * out of Fields is lost once the table is packed.
 */
#include "data/battle/ActorDescriptor.h"

#include "data/store/PackedTable.h"
#include "data/store/TableManager.h"
#include "data/store/XmlTable.h"
#include "engine/files/Localization.h"

ActorDescriptor::ActorDescriptor(const XmlElement& element) {
    RecordXml xml(element);
    // XML names are case-sensitive and the tables differ: this one has "ID", while those of
    // gimmicks and monsters have "id".
    xml("ID", _id)("Name", _name, Must::Stand)("Type", _type, Must::Stand)("MoveSpeed", _moveSpeed);
    xml("SkillList", _skillList)("Prefab", _prefab, Must::Stand)("Scale", _scale)("Width", _width)("Height", _height);
    xml("Blockable", _blockable)("Destroyable", _destroyable)("stationary", _stationary);
    xml("HudPositionY", _hudPositionY)("CenterPositionY", _centerPositionY)("AwarenessRange", _awarenessRange);
    xml("DestroyPrefab", _destroyPrefab)("BaseModel", _baseModels)("WeaponModel", _weaponModels);
    xml("ShieldModel", _shieldModels)("HelmetModel", _helmetModels)("CreateSound", _createSound);
    xml("DestroySound", _destroySound)("InteractSound", _interactSound)("levelSetId", _levelSetId)("score", _score);
}

OrderedMap<int, ActorDescriptor> ActorDescriptor::Parse(std::string_view text) {
    return ParseRecords<ActorDescriptor>(text);
}

OrderedMap<int, ActorDescriptor> ActorDescriptor::Load(std::string_view bytes) {
    return LoadRecords<ActorDescriptor>("ActorDescriptor", bytes);
}

void ActorDescriptor::Fields(BinaryHelper& packed) {
    // The order here is the layout of the packed record. Adding, removing or moving a member makes
    // tables packed before unreadable.
    packed.Serialize(_id, _name, _type, _moveSpeed, _skillList, _prefab, _scale, _width, _height, _blockable,
                     _destroyable, _stationary, _hudPositionY, _centerPositionY, _awarenessRange, _destroyPrefab,
                     _baseModels, _weaponModels, _shieldModels, _helmetModels, _createSound, _destroySound,
                     _interactSound, _levelSetId, _score);
}

std::string ActorDescriptor::LocalizedName() const { return engine::Localized(_name); }

namespace {

// An actor without a template stays without one: the empty name is returned before the preset
// tables are asked.
std::string PresetName(const std::string& name, int preset) {
    return name.empty() ? name : TableManager::Instance().GetPresetName(name, preset);
}

}  // namespace

std::string ActorDescriptor::GetPresetPrefab(int preset) const { return PresetName(_prefab, preset); }
std::string ActorDescriptor::GetPresetDestroyPrefab(int preset) const { return PresetName(_destroyPrefab, preset); }

// Equal elements, and NONE on either side, give false here and in IsPenalty, so such a blow is
// neither stronger nor weaker.
bool ActorDescriptor::IsAdvantage(ElementType attacker, ElementType target) {
    return (attacker == ElementType::FIRE && target == ElementType::THUNDER) ||
           (attacker == ElementType::ICE && target == ElementType::FIRE) ||
           (attacker == ElementType::THUNDER && target == ElementType::ICE);
}

// The same cycle seen from the other side: fire against ice is a penalty, because IsAdvantage(ICE,
// FIRE) holds.
bool ActorDescriptor::IsPenalty(ElementType attacker, ElementType target) { return IsAdvantage(target, attacker); }
