/*
 * Holds the record of a passive, read either from XML or from the packed table, and draws a
 * concrete value from its range. PassiveSkill calls RandomValue when it is built without a value
 * of its own.
 */
#include "data/battle/PassiveDescriptor.h"

#include <cmath>

#include "core/Well512.h"
#include "data/store/PackedTable.h"
#include "data/store/XmlTable.h"

PassiveDescriptor::PassiveDescriptor(const XmlElement& element) {
    RecordXml xml(element);
    xml("id", _id)("name", _name)("desNo", _desNo).ByNumber("type", _type)("kind", _kind).ByNumber("method", _method);
    xml("minValue", _minValue)("maxValue", _maxValue)("targetCategory", _targetCategory)("prob", _prob);
    xml("skillCategory", _skillCategory)("abormality", _abnormality)("abnormalityKind", _abnormalityKind);
}

OrderedMap<int, PassiveDescriptor> PassiveDescriptor::Parse(std::string_view text) {
    return ParseRecords<PassiveDescriptor>(text);
}

OrderedMap<int, PassiveDescriptor> PassiveDescriptor::Load(std::string_view bytes) {
    return LoadRecords<PassiveDescriptor>("PassiveDescriptor", bytes);
}

void PassiveDescriptor::Fields(BinaryHelper& packed) {
    // The order and the 32-bit width of the enums are the packed layout, so a change here must go
    // together with the packed data.
    packed.Serialize(_id, _name, _desNo, Int32(_type), _kind, Int32(_method), _minValue, _maxValue, _targetCategory,
                     _conditionValue, _prob, _skillCategory, _abnormality, _abnormalityKind);
}

float PassiveDescriptor::RandomValue() const {
    const float scale = _method == MethodType::RATIO ? 100 : 1;
    // Ratio bounds of 1.05 and 1.2 become 105 and 120, and a draw of 112 returns 1.12. Truncating
    // instead would turn 1.05 into 104.
    const long min = std::lrint(_minValue * scale), max = std::lrint(_maxValue * scale);  // halves to even
    return static_cast<float>(Well512::Next(min, max)) / scale;
}
