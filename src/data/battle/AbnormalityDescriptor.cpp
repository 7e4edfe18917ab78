/*
 * Fills abnormalities, each with its list of effects, either from XML text through Parse and the
 * constructors or from packed bytes through Load. Fields lists the members in the order of the
 * packed form. A new member therefore needs a place both in the constructor and in Fields.
 */
#include "data/battle/AbnormalityDescriptor.h"

#include "data/store/PackedTable.h"
#include "data/store/XmlTable.h"

AbnormalEffectDescriptor::AbnormalEffectDescriptor(const XmlElement& element) {
    RecordXml xml(element);
    xml.ByNumber("type", _effectType).ByNumber("method", _method)("value", _value)("tickInterVal", _tickInterVal);
    xml("skillCategory", _skillCategory)("abnormalityKind", _abnormalityKind)("abnormalityId", _abnormalityId);
}

void AbnormalEffectDescriptor::Fields(BinaryHelper& packed) {
    // Order and wrappers make up the packed layout, so changing either makes tables packed before
    // unreadable.
    packed.Serialize(Int32(_effectType), Int32(_method), _value, _tickInterVal, _skillCategory, _abnormalityKind,
                     _abnormalityId);
}

AbnormalityDescriptor::AbnormalityDescriptor(const XmlElement& element) {
    RecordXml xml(element);
    xml("id", _id)("name", _name)("kind", _kind)("noMessage", _noMessage)("isPositive", _isPositive);
    xml("level", _level)("turn", _turn)("noRefresh", _noRefresh);
    xml("cancelCondition", _cancelCondition)("cancelConditionValue", _cancelConditionValue)("icon", _icon)("ani", _ani);
    // The last attribute is written with a capital A, unlike its member, and has to match the
    // tables.
    xml("appearEffect", _appearEffect)("loopEffect", _loopEffect)("disAppearEffect", _disappearEffect);
    // Each child element counts as an effect, whatever it is called.
    for (const XmlElement& effect : xml.Children()) _effectDescList.emplace_back(effect);
}

OrderedMap<int, AbnormalityDescriptor> AbnormalityDescriptor::Parse(std::string_view text) {
    return ParseRecords<AbnormalityDescriptor>(text);
}

OrderedMap<int, AbnormalityDescriptor> AbnormalityDescriptor::Load(std::string_view bytes) {
    return LoadRecords<AbnormalityDescriptor>("AbnormalityDescriptor", bytes);
}

void AbnormalityDescriptor::Fields(BinaryHelper& packed) {
    // The effects come last, after the abnormality's own values.
    packed.Serialize(_id, _name, _kind, _noMessage, _isPositive, AsByte(_level), AsByte(_turn), _noRefresh,
                     _cancelCondition, _cancelConditionValue, _icon, _ani, _appearEffect, _loopEffect, _disappearEffect,
                     ByteCount(_effectDescList));
}
