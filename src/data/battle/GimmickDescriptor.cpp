/*
 * Reads gimmicks from XML or packed bytes, adding a category, a kind and a side of use to what an
 * actor has. The element constructor and Fields must cover the same members.
 */
#include "data/battle/GimmickDescriptor.h"

#include "data/store/PackedTable.h"
#include "data/store/XmlTable.h"

// The actor type is neither read from XML nor packed, so it has to be set here for both paths.
GimmickDescriptor::GimmickDescriptor() { _type = ActorType::GIMMICK; }

GimmickDescriptor::GimmickDescriptor(const XmlElement& element) : GimmickDescriptor() {
    // Replaces the actor's defaults of 1 and true before the row is read, so they don't carry over
    // into a gimmick from XML.
    _width = _height = 0;
    _blockable = _destroyable = false;
    RecordXml xml(element);
    xml("id", _id)("name", _name)("type", _gimmickType)("category_id", _category_id)("levelSetId", _levelSetId);
    xml("prefab", _prefab)("width", _width)("height", _height)("centerPositionY", _centerPositionY);
    xml("blockable", _blockable)("destroyable", _destroyable)("stationary", _stationary);
    xml("destroyPrefab", _destroyPrefab)("createSound", _createSound)("destroySound", _destroySound);
    xml("interactSound", _interactSound)("interactDirection", _interactDir);
}

OrderedMap<int, GimmickDescriptor> GimmickDescriptor::Parse(std::string_view text) {
    return ParseRecords<GimmickDescriptor>(text);
}

OrderedMap<int, GimmickDescriptor> GimmickDescriptor::Load(std::string_view bytes) {
    return LoadRecords<GimmickDescriptor>("GimmickDescriptor", bytes);
}

void GimmickDescriptor::Fields(BinaryHelper& packed) {
    packed.Serialize(_id, _name, _gimmickType, _category_id, _levelSetId, _prefab, _width, _height, _centerPositionY,
                     _blockable, _destroyable, _destroyPrefab, _stationary, _createSound, _destroySound, _interactSound,
                     _interactDir);
}
