/*
 * Builds the descriptions of how monsters fight from XML. Parse starts it, and the constructors
 * pass child elements down from AI to phase, from phase to set and from set to action, with
 * transfers read at the phase and set levels. A transfer keeps the value of its condition as text;
 * what it means depends on the type, so Numbers interprets it when asked.
 */
#include "data/battle/AIDescriptor.h"

#include "data/store/XmlTable.h"
#include "engine/base/Log.h"
#include "engine/base/Parse.h"
#include "engine/files/Localization.h"

AITransferDescriptor::AITransferDescriptor(const XmlElement& element) {
    std::string aiSetIds;
    RecordXml xml(element);
    xml("id", _id).ByNumber("type", _type)("value", _value)("targetType", _targetType)("saveId", _saveId);
    xml("saveAiSetId", _saveAiSetId)("count", _count)("initCool", _preserveValue)("phaseId", _phaseId);
    xml("nextLoadAiSet", _nextLoadAiSet)("aiSetId", aiSetIds);
    // Semicolons part the groups and question marks the ids within one: "1?2;3" gives {{1, 2},
    // {3}}. Empty groups are skipped, so a semicolon at the end adds none.
    for (const std::string_view group : StringHelper::Split(aiSetIds, ";"))
        if (!group.empty()) _aiSetId.push_back(StringHelper::ParseIntList(group, '?'));
}

// Chooses by type how many numbers to read, whether they may be fractions and what parts them. A
// type with one number leaves the second at 0.
std::array<double, 2> AITransferDescriptor::Numbers() const {
    using enum AITransferType;
    // This condition takes no number, so its text is not even looked at.
    if (_type == KILL_SPAWN_MONSTER) return {};
    const bool real = _type == BELOW_HP_PERCENT || _type == BELOW_PLAYER_HP_PERCENT;
    const bool two = _type == POSITION || _type == SKILL_CATEGORY_DAMAGE || _type == SKILL_DAMAGE ||
                     _type == USE_SKILL || _type == BELOW_PLAYER_HP_PERCENT;
    // A position is written "3,4", the other pairs "30;2". ABNORMALITY is split at semicolons as
    // well, but only its first part is read.
    const auto parts = StringHelper::Split(_value, _type == POSITION ? "," : two || _type == ABNORMALITY ? ";" : "");
    std::array<double, 2> numbers{};
    for (std::size_t i = 0; i < (two ? 2 : 1); ++i) {
        // The check keeps a value with too few parts from being read past its end; parts beyond
        // those needed are ignored.
        const std::string_view part = i < parts.size() ? parts[i] : "";
        float fraction = 0;
        int whole = 0;
        if (!(real ? engine::ReadNumber(part, fraction) : engine::ReadNumber(part, whole)))
            throw DataError("value \"" + _value + "\" should be " + (two ? "two numbers" : "a number"));
        numbers[i] = real ? fraction : whole;
    }
    return numbers;
}

AIActionDescriptor::AIActionDescriptor(const XmlElement& element) {
    RecordXml xml(element);
    xml("id", _id)("desc", _desc)("dialogue", _dialogue)("turn", _turn)("transferAiSet", _transferAiSetIds);
    xml("saveAiSetId", _saveAiSetId)("priority", _isPriority)("savePosition", _savePosition);

    // The target and move elements use the same attribute names, such as "type", "value" and
    // "condition", so each gets a reader of its own.
    RecordXml target(xml.Child("target", Must::Stand));
    target("type", _targetType)("value", _targetValue)("condition", _targetCondition);
    target("conditionValue", _targetConditionValue);

    RecordXml move(xml.Child("move", Must::Stand));
    move("type", _moveType)("value", _moveValue)("condition", _moveCondition)("conditionValue", _moveConditionValue);
    move("dirTarget", _dirTarget);

    RecordXml useSkill(xml.Child("useSkill", Must::Stand));
    useSkill.ByNumber("condition", _useSkillCondition)("skillId", _useSkillId)("loadPosition", _loadPosition);
}

AISetDescriptor::AISetDescriptor(const XmlElement& element) {
    RecordXml xml(element);
    xml("id", _id)("passiveId", _passiveIds)("effect", _effects)("dialogue", _dialogue)("ani", _ani);
    xml("savePosition", _savePosition);
    // Tested first, since a set may have no transfers at all; then its list stays empty.
    if (const XmlElement transfers = xml.Child("transferAiSet"))
        for (const XmlElement& transfer : RecordXml(transfers).Children()) _transferSets.emplace_back(transfer);
    for (const XmlElement& action : RecordXml(xml.Child("actions", Must::Stand)).Children()) {
        _actions.emplace_back(action);
    }
}

AIPhaseDescriptor::AIPhaseDescriptor(const XmlElement& element) {
    RecordXml xml(element);
    xml("id", _id);
    if (const XmlElement transfers = xml.Child("transferPhase")) {
        for (const XmlElement& child : RecordXml(transfers).Children()) {
            // The gauge stands among the transfers but isn't one: it fills two fields of the phase
            // instead. It is told by its name, so its place among them doesn't matter.
            if (child.name() != std::string_view("gauge")) {
                _transfers.emplace_back(child);
                continue;
            }
            RecordXml gauge(child);
            gauge("conditionId", _gaugeConditionId)("desc", _gaugeDesc);
        }
    }
    if (const XmlElement sets = xml.Child("aiSets"))
        for (const XmlElement& set : RecordXml(sets).Children()) _aiSets.emplace_back(set);
}

std::string AIPhaseDescriptor::GaugeDesc() const {
    // A _gaugeDesc of 3 looks up the key "gauge_dec_3".
    return engine::Localized("gauge_dec_" + std::to_string(_gaugeDesc));
}

AIDescriptor::AIDescriptor(const XmlElement& element) {
    RecordXml xml(element);
    xml("id", _id).ByNumber("aiType", _moveType)("dec", _desc);
    for (const XmlElement& phase : RecordXml(xml.Child("battleState", Must::Stand)).Children()) {
        _phases.emplace_back(phase);
    }
}

OrderedMap<int, AIDescriptor> AIDescriptor::Parse(std::string_view text) {
    OrderedMap<int, AIDescriptor> ais;
    for (AIDescriptor& ai : ParseList<AIDescriptor>(text)) {
        // Copied before the record is moved into the map. Of two records with the same id the
        // first is kept, and the later one is logged and dropped.
        const int id = ai._id;
        if (ais.Has(id))
            engine::log::Error("AIDescriptor id DUPLICATED!! id=" + std::to_string(id));
        else
            ais.Add(id, std::move(ai));
    }
    return ais;
}
