/*
 * Reads the hero classes from XML or from the packed table. Both constructors share the fixed
 * type, speed and awareness range, which neither source supplies; the remaining fields come from
 * the record.
 */
#include "data/battle/PlayerDescriptor.h"

#include "data/store/PackedTable.h"
#include "data/store/XmlTable.h"

PlayerDescriptor::PlayerDescriptor() {
    _type = ActorType::UNIT;
    _moveSpeed = 7;
    _awarenessRange = 4;
}

PlayerDescriptor::PlayerDescriptor(const XmlElement& element) : PlayerDescriptor() {
    // These are reset after the delegated constructor has run and before the attributes are read,
    // so no size set up earlier shows through.
    _scale = 0;
    _width = _height = 0;
    RecordXml xml(element);
    xml("id", _id)("name", _name)("prefab", _prefab)("scale", _scale)("width", _width)("height", _height);
    xml("centerPositionY", _centerPositionY)("hudPosition", _hudPositionY)("baseModel", _baseModels);
    xml("createSound", _createSound)("destroySound", _destroySound)("levelSetId", _levelSetId);
    xml("advLevelSetId", _advLevelSetId).ByNumber("type", _classType)("basicSkillId", _skillList);
    xml("passiveSetId", _passiveSetId)("aiId", _aiId)("skillSlotNum", _skillSlotNum);
}

OrderedMap<int, PlayerDescriptor> PlayerDescriptor::Parse(std::string_view text) {
    return ParseRecords<PlayerDescriptor>(text);
}

OrderedMap<int, PlayerDescriptor> PlayerDescriptor::Load(std::string_view bytes) {
    return LoadRecords<PlayerDescriptor>("PlayerDescriptor", bytes);
}

void PlayerDescriptor::Fields(BinaryHelper& packed) {
    // The order is the packed layout. _type, _moveSpeed and _awarenessRange are not part of it and
    // must come from the constructor.
    packed.Serialize(_id, _name, _prefab, _scale, _width, _height, _centerPositionY, _hudPositionY, _baseModels,
                     _createSound, _destroySound, _levelSetId, _advLevelSetId, _classType, _skillList, _passiveSetId,
                     _aiId, _skillSlotNum);
}
