/*
 * Reads visual effects in two stages: Parse takes just the ids, and LazyParse fills in the rest of
 * one effect.
 */
#include "data/battle/EffectDescriptor.h"

#include "data/store/XmlTable.h"

OrderedMap<int, EffectDescriptor> EffectDescriptor::Parse(std::string_view text) {
    const XmlDocument document = ParseTable(text);
    auto effects = ReadRecords<EffectDescriptor>(RecordXml(document->document_element()).Children());
    // The node points into the document, so an effect shares ownership of it until LazyParse lets
    // go of both.
    for (auto& [id, effect] : effects) effect._document = document;
    return effects;
}

EffectDescriptor::EffectDescriptor(const XmlElement& element) : _node(element) { RecordXml{element}("id", _id); }

void EffectDescriptor::LazyParse() {
    if (!_node) return;
    RecordXml xml(_node);
    xml("name", _name)("type", _type)("childType", _childType)("adjustY", _adjustY);
    xml("detach", _detach)("soundId", _soundId);
    _node = {};
    _document.reset();
}
