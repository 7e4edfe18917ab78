/*
 * Reads sound records from XML text: the element constructor fills one record, and Parse gathers
 * them in an ordered map.
 */
#include "data/battle/SoundDescriptor.h"

#include "data/store/XmlTable.h"

OrderedMap<int, SoundDescriptor> SoundDescriptor::Parse(std::string_view text) {
    return ParseRecords<SoundDescriptor>(text);
}

SoundDescriptor::SoundDescriptor(const XmlElement& element) {
    RecordXml xml(element);
    xml("id", _id)("name", _name)("volume", _volume);
}
