/*
 * Turns the XML records of characters into descriptors, in a map by their _key.
 */
#include "data/world/NpcDescriptor.h"

#include "data/store/XmlTable.h"

NpcDescriptor::NpcDescriptor(const XmlElement& element) {
    RecordXml xml(element);
    xml("key", _key)("name", _name)("type", _type, Must::Stand)("illust", _illust)("spine", _spine);
    xml("width", _width)("height", _height)("scale", _scale)("offset_x", _offsetX)("offset_y", _offsetY);
    // Lists of the same name are joined into one vector in the order of the document. The element
    // is appended first and then filled in place.
    const auto read = [&xml](const char* name, std::vector<std::string>& keys) {
        for (const XmlElement& list : xml.Children(name))
            for (const XmlElement& entry : RecordXml(list).Children()) RecordXml{entry}("key", keys.emplace_back());
    };
    read("Greetings", _greetings);
    read("Gossips", _gossips);
}

OrderedMap<std::string, NpcDescriptor> NpcDescriptor::Parse(std::string_view text) {
    return ParseRecords(text, &NpcDescriptor::_key);
}
