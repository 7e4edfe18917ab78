/*
 * Builds the world from an XML table or from packed bytes; either way the towns and dungeons end
 * up in the same two maps.
 */
#include "data/world/WorldDescriptor.h"

#include "data/store/PackedTable.h"
#include "data/store/XmlTable.h"

WorldDescriptor::WorldDescriptor(const XmlElement& element) {
    const RecordXml xml(element);
    _towns = ReadRecords<TownDescriptor>(xml.Children("Town"));
    _dungeons = ReadRecords<DungeonDescriptor>(xml.Children("Dungeon"));
}

WorldDescriptor WorldDescriptor::Parse(std::string_view text) {
    // The document has to live until the constructor has read its root element.
    const XmlDocument document = ParseTable(text);
    return WorldDescriptor(document->document_element());
}

WorldDescriptor WorldDescriptor::Load(std::string_view bytes) {
    WorldDescriptor world;
    const std::string_view decoded = Decode("WorldDescriptor", bytes);
    // When nothing could be decoded, the world has no towns and no dungeons.
    if (decoded.empty()) return world;
    BinaryReader reader(decoded);
    world.Load(reader);
    // Bytes left over would mean that the data and Fields disagree about the layout.
    ExpectEnd(reader);
    return world;
}

void WorldDescriptor::Fields(BinaryHelper& packed) { packed.Serialize(_towns, _dungeons); }
