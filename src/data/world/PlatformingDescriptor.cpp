/*
 * Holds the data of room challenges and draws from their weighted lists. A room comes either from
 * an XML element, whose constructor builds the nested entries, or from packed data, whose members
 * are listed in Fields. Parse and Load both give a map by _setId. A new member has to be added to
 * the constructor as well as to Fields, or one of the two ways leaves it at its default.
 */
#include "data/world/PlatformingDescriptor.h"

#include "data/WeightedPick.h"
#include "data/store/PackedTable.h"
#include "data/store/XmlTable.h"
#include "engine/base/Log.h"
#include "engine/base/Parse.h"

namespace {

using Choices = std::vector<DungeonFloorBlockTemplateDescriptor>;

// PickByWeight gives null when nothing is drawn, which becomes category 0 here.
int PickCategory(const Choices& choices) {
    const auto* choice = PickByWeight(choices, &DungeonFloorBlockTemplateDescriptor::_prob);
    return choice ? choice->_categoryId : 0;
}

}  // namespace

DungeonFloorBlockTemplateDescriptor::DungeonFloorBlockTemplateDescriptor(const XmlElement& element) {
    RecordXml{element}("category_id", _categoryId)("prob", _prob);
}

void DungeonFloorBlockTemplateDescriptor::Fields(BinaryHelper& packed) { packed.Serialize(_categoryId, _prob); }

SpawnDescriptor::SpawnDescriptor(Type type, const XmlElement& element) : _spawnType(type) {
    RecordXml xml(element);
    // The condition is read by its number, so 51 stands for CLEAR.
    xml("id", _id)("prob", _prob).ByNumber("spawnCondition", _spawnCondition)("value", _spawnValue);
    xml("spawnTurn", _spawnTurn)("blocking", _blocking)("repeat", _repeat)("limit", _limit)("nextId", _nextId);
    xml("adjProbId", _adjProbId);
    for (const XmlElement& child : xml.Children()) _entities.emplace_back(child);
}

void SpawnDescriptor::Fields(BinaryHelper& packed) {
    // The order of these arguments is the order in the packed data. Both enums go through AsByte,
    // so their values have to stay small; the highest is now 51.
    packed.Serialize(_id, AsByte(_spawnType), _prob, AsByte(_spawnCondition), _spawnValue, _spawnTurn, _blocking,
                     _repeat, _limit, _nextId, _adjProbId, _entities);
}

const DungeonFloorBlockTemplateDescriptor* SpawnDescriptor::PickRandomSpawn(float adjProb) const {
    // A factor of 1 or a rule without a favoured category leaves the chances as they are and logs
    // nothing.
    const bool adjusted = adjProb != 1 && _adjProbId != 0;
    const auto weight = [&](const DungeonFloorBlockTemplateDescriptor& entity) {
        if (!adjusted) return entity._prob;
        const bool favoured = entity._categoryId == _adjProbId;
        // With adjProb 1.2, a favoured 0.3 and another 0.7 both become 0.5. The bonus isn't shared
        // out: with two others, each of them loses the full 0.2, so the sum of the weights
        // changes.
        return favoured ? entity._prob + (adjProb - 1) : entity._prob - (adjProb - 1);
    };
    // The log goes through the same function as the draw, so it shows the weights that are really
    // used.
    if (adjusted) {
        for (const DungeonFloorBlockTemplateDescriptor& entity : _entities) {
            engine::log::Info(std::string(entity._categoryId == _adjProbId ? "crystal" : "normal") +
                              " treasure box prob is adjusted. " + engine::NumberText(entity._prob) + " -> " +
                              engine::NumberText(weight(entity)));
        }
    }
    return PickByWeight(_entities, weight);
}

ClearConditionDescriptor::ClearConditionDescriptor(const XmlElement& element) {
    // Without a type, or with an empty one, this line leaves the SAVEME that the member starts
    // with.
    if (*element.attribute("type").value()) _clearType = ClearType::SAVEPROP;  // unless it names another
    RecordXml xml(element);
    xml("type", _clearType)("method", _method)("value", _value);
}

void ClearConditionDescriptor::Fields(BinaryHelper& packed) { packed.Serialize(AsByte(_clearType), _method, _value); }

PlatformingDescriptor::PlatformingDescriptor(const XmlElement& element) {
    RecordXml xml(element);
    xml("setId", _setId)("skippable", _skippable);
    // The entries stand one level down, inside an element of the given name.
    const auto children = [&xml](const char* name) { return RecordXml(xml.Child(name)).Children(); };
    for (const XmlElement& child : children("propTemplate")) _propTemplates.emplace_back(child);
    for (const XmlElement& child : children("unitTemplate")) _unitTemplates.emplace_back(child);
    for (const XmlElement& child : children("treasureTemplate")) _treasureTemplates.emplace_back(child);
    for (const XmlElement& child : children("gimmickTemplate")) _gimmickTemplates.emplace_back(child);
    // The kind of a rule comes from the list that it stands in, not from an attribute of its own.
    for (const XmlElement& child : children("spawnTreasure"))
        _spawnTreasureList.emplace_back(SpawnDescriptor::Type::TREASURE, child);
    for (const XmlElement& child : children("spawnUnit"))
        _spawnUnitList.emplace_back(SpawnDescriptor::Type::UNIT, child);
    // A room without this element keeps an empty list and a turn of 0, and so counts as one that
    // can't be cleared.
    if (const XmlElement conditions = xml.Child("clearConditions")) ReadClearConditions(conditions);
}

// A room that can be cleared, but doesn't say how, is cleared when no enemy is left.
void PlatformingDescriptor::ReadClearConditions(const XmlElement& element) {
    std::string tips;
    RecordXml xml(element);
    xml("turn", _clearConditionTurn)("score", _clearScore)("desc", _clearDescNo)("tipdesc", tips)("die", _die);
    xml("reset", _reset);
    // A turn of 0 or less becomes the largest int, so that HasClearCondition doesn't take it for a
    // limit; 5 stays 5.
    if (_clearConditionTurn < 1) _clearConditionTurn = NO_TURN_LIMIT;
    // The tips come as one text with semicolons between the numbers: "3;7" gives 3 and 7.
    _tipDescList = StringHelper::ParseIntList(tips, ';');
    for (const XmlElement& child : xml.Children()) _clearConditions.emplace_back(child);
    if (_clearConditions.empty()) _clearConditions.emplace_back();
}

OrderedMap<int, PlatformingDescriptor> PlatformingDescriptor::Parse(std::string_view text) {
    return ParseRecords(text, &PlatformingDescriptor::_setId);
}

OrderedMap<int, PlatformingDescriptor> PlatformingDescriptor::Load(std::string_view bytes) {
    return LoadRecords("PlatformingDescriptor", bytes, &PlatformingDescriptor::_setId);
}

void PlatformingDescriptor::Fields(BinaryHelper& packed) {
    // This order differs from that of the declarations: _skippable comes second and _clearDescNo
    // after _reset. The packed data follows the order here.
    packed.Serialize(_setId, _skippable, _propTemplates, _unitTemplates, _treasureTemplates, _gimmickTemplates,
                     _spawnTreasureList, _spawnUnitList, _clearConditionTurn, _clearScore, _tipDescList, _die, _reset,
                     _clearDescNo, _clearConditions);
}

bool PlatformingDescriptor::HasClearCondition() const {
    // ReadClearConditions leaves at least one condition, so the turn decides only for a room with
    // an empty list: 8 gives true, 0 and NO_TURN_LIMIT give false.
    return !_clearConditions.empty() || (_clearConditionTurn > 0 && _clearConditionTurn < NO_TURN_LIMIT);
}

// The pointer leads into this descriptor and is good only as long as that stays where it is. A
// kind without a list gives null, whereas a list without rules is still a valid, empty one.
const std::vector<SpawnDescriptor>* PlatformingDescriptor::GetSpawnList(SpawnDescriptor::Type type) const {
    switch (type) {
        case SpawnDescriptor::Type::UNIT:
            return &_spawnUnitList;
        case SpawnDescriptor::Type::TREASURE:
            return &_spawnTreasureList;
        default:
            return nullptr;
    }
}

int PlatformingDescriptor::PickRandomProp() const { return PickCategory(_propTemplates); }
int PlatformingDescriptor::PickRandomUnit() const { return PickCategory(_unitTemplates); }
int PlatformingDescriptor::PickRandomTreasure() const { return PickCategory(_treasureTemplates); }
int PlatformingDescriptor::PickRandomGimmick() const { return PickCategory(_gimmickTemplates); }
