/*
 * Reads how gimmicks switch on and off and draws the skill that one casts. The three child
 * elements must be there, even for a gimmick without skills.
 */
#include "data/battle/GimmickPatternDescriptor.h"

#include "core/Well512.h"
#include "data/store/XmlTable.h"

GimmickPatternDescriptor::GimmickPatternDescriptor(const XmlElement& element) {
    RecordXml xml(element);
    xml("id", _setId)("category_id", _category_id)("default", _defaultState)("repeat", _repeat);
    xml("clearInActive", _clearInactive);

    RecordXml active(xml.Child("active", Must::Stand));
    active("type", _actType)("condition", _actCondition)("value", _actValue)("effect", _actEffect);
    active("visibleValue", _actVisibleValue);

    RecordXml inactive(xml.Child("inActive", Must::Stand));
    inactive("type", _inActType)("condition", _inActCondition)("value", _inActValue)("effect", _inActEffect);
    inactive("visibleValue", _inActVisibleValue);

    RecordXml effect(xml.Child("effect", Must::Stand));
    effect("method", _effMethod)("turn", _effTurn)("skillId", _skillIds)("prob", _prob);

    // A 0 in the table means without limit, so it becomes the largest int and a plain comparison
    // of counts will do.
    if (_repeat == 0) _repeat = ALWAYS;
    if (_effTurn == 0) _effTurn = ALWAYS;
}

OrderedMap<int, GimmickPatternDescriptor> GimmickPatternDescriptor::Parse(std::string_view text) {
    return ParseRecords<GimmickPatternDescriptor>(text, &GimmickPatternDescriptor::_setId);
}

int GimmickPatternDescriptor::GetSkillId() const {
    // Doors and switches have none, and are asked all the same.
    if (_skillIds.empty()) return 0;
    if (_prob.empty()) return _skillIds.front();
    const float drawn = Well512::Next01();
    float sum = 0;
    // Walks the running sum: with 0.2 and 0.3, a draw of 0.4 passes 0.2 and stops at 0.5, the
    // second skill. A skill without a probability can't be reached here.
    for (std::size_t i = 0; i < std::min(_prob.size(), _skillIds.size()); ++i) {
        sum += _prob[i];
        if (drawn <= sum) return _skillIds[i];
    }
    // A draw above the whole sum, such as 0.9 in that case, falls to the first skill.
    return _skillIds.front();
}
