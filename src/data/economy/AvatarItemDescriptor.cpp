/*
 * Reads costumes in two steps. Parse takes just the id of each and leaves it a handle to its
 * element; LazyParse later reads the rest through that handle and lets it go.
 */
#include "data/economy/AvatarItemDescriptor.h"

#include "data/store/XmlTable.h"

OrderedMap<int, AvatarItemDescriptor> AvatarItemDescriptor::Parse(std::string_view text) {
    const XmlDocument document = ParseTable(text);
    auto items = ReadRecords<AvatarItemDescriptor>(RecordXml(document->document_element()).Children());
    // The handle points into the document, so each unread item must hold a share of it after this
    // function returns.
    for (auto& [id, item] : items) item._document = document;
    return items;
}

AvatarItemDescriptor::AvatarItemDescriptor(const XmlElement& element) : AvatarItemDescriptor() {
    _node = element;
    RecordXml{element}("id", _id);
}

void AvatarItemDescriptor::LazyParse() {
    // An item that has been read, or never had an element, has no handle, which makes repeated
    // calls harmless to its values.
    if (!_node) return;
    RecordXml xml(_node);
    Read(xml);
    xml("requiredItemId", _requiredItemId);
    _node = {};
    _document.reset();
}

void AvatarItemDescriptor::Read(RecordXml& xml) {
    ItemDescriptor::Read(xml);
    xml("iconName", _iconName)("part", _part)("prefab", _prefab)("deco", _deco);
    xml("effect", _effectId)("effectNode", _effectNode);
    // Comes after the base class has read, so that one piece to a stack holds whatever that left
    // here.
    _stackCount = 1;
}
