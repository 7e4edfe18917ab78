/*
 * Fills quests, with their objectives, conditions and rewards, from two sources: XML elements
 * through the constructors, and packed tables through Load, which runs Fields on each record. XML
 * is read by attribute name, packed data by position alone. Both paths end in OwnObjectives, which
 * hands the quest's id to its objectives, since neither source stores it with them. QuestDesc and
 * LocalizedName of an objective depend on that id and mean nothing before it is set.
 */
#include "data/economy/QuestDescriptor.h"

#include "data/store/PackedTable.h"
#include "data/store/RecordXml.h"
#include "data/store/TableManager.h"
#include "engine/files/Localization.h"

QuestConditionDescriptor::QuestConditionDescriptor(const XmlElement& element) {
    RecordXml xml(element);
    xml("type", _type)("count", _count)("townId", _townId)("shopId", _shopId)("dungeonId", _dungeonId);
    xml("levelId", _levelId)("floorId", _floorId)("roomId", _roomId)("gimCategoryId", _gimmickCategoryId);
    xml("monsterId", _monsterId)("itemType", _itemType)("itemId", _itemId)("skillSetId", _skillSetId);
    xml("sceneId", _sceneId);
}

// Saving and loading both run this one list, so a field moved, added or dropped here makes tables
// that are already packed unreadable. The order need not match the XML or the declarations. The
// two enums go through AsByte and must keep values that fit a byte.
void QuestConditionDescriptor::Fields(BinaryHelper& packed) {
    packed.Serialize(AsByte(_type), _count, _townId, _shopId, _dungeonId, _levelId, _floorId, _roomId,
                     _gimmickCategoryId, _monsterId, AsByte(_itemType), _itemId, _skillSetId, _sceneId);
}

QuestRewardDescriptor::QuestRewardDescriptor(const XmlElement& element) {
    RecordXml xml(element);
    xml("exp", _exp)("gold", _gold)("crystal", _crystal);
    for (const XmlElement& item : xml.Children()) _items.emplace_back(item);
}

void QuestRewardDescriptor::Fields(BinaryHelper& packed) { packed.Serialize(_exp, _gold, _crystal, _items); }

QuestObjectiveDescriptor::QuestObjectiveDescriptor(const XmlElement& element) {
    RecordXml xml(element);
    xml("id", _id)("name", _name)("desNo", _desNo)("step", _step)("sceneId", _sceneId);
    xml("prevObjective", _prevObjectives)("prevMethod", _prevMethod)("class", _pcClass);
    // Dereferencing the pointer gives a reference type, which make_unique can't build, so the
    // reference is stripped to get the record's class. Without such a child element the pointer
    // stays null, and users have to test it.
    const auto read = [&xml](const char* name, auto& record) {
        using Record = std::remove_reference_t<decltype(*record)>;
        if (const XmlElement child = xml.Child(name)) record = std::make_unique<Record>(child);
    };
    read("reward", _reward);
    read("condition", _condition);
    read("optionalCondition", _optionalCondition);
}

void QuestObjectiveDescriptor::Fields(BinaryHelper& packed) {
    packed.Serialize(_id, _name, _desNo, _step, _sceneId, _prevObjectives, AsByte(_prevMethod), AsByte(_pcClass),
                     _reward, _condition, _optionalCondition);
}

// Looks the quest up by id on each call instead of keeping a pointer, so moving quests or
// objectives in memory leaves nothing dangling.
const QuestDescriptor* QuestObjectiveDescriptor::QuestDesc() const {
    return TableManager::Instance().FindQuest(_questId);
}

// The objective's id is padded to two digits: objective 3 of quest 12 gives questObject_name_1203,
// and objective 12 gives questObject_name_1212.
std::string QuestObjectiveDescriptor::LocalizedName() const {
    return engine::Localized("questObject_name_" + std::to_string(_questId) + (_id < 10 ? "0" : "") +
                             std::to_string(_id));
}

QuestDescriptor::QuestDescriptor(const XmlElement& element) {
    RecordXml xml(element);
    xml("id", _id)("name", _name)("type", _type)("level", _level)("rarity", _rarity)("category", _category);
    xml("prevQuest", _prevQuests)("prevMethod", _prevMethod)("repeat", _repeat)("class", _class);
    xml("spotEnable", _spotEnable)("clearSpotDisable", _clearSpotDisable);
    if (const XmlElement objectives = xml.Child("objectives"))
        for (const XmlElement& child : RecordXml(objectives).Children()) _objectives.emplace_back(child);
    OwnObjectives();
}

OrderedMap<int, QuestDescriptor> QuestDescriptor::Load(std::string_view bytes) {
    return LoadRecords<QuestDescriptor>("QuestDescriptor", bytes);
}

void QuestDescriptor::Fields(BinaryHelper& packed) {
    packed.Serialize(_id, _name, AsByte(_type), _level, AsByte(_rarity), _category, _prevQuests, AsByte(_prevMethod),
                     _repeat, AsByte(_class), _spotEnable, _clearSpotDisable, _objectives);
    // Has to follow Serialize, because on loading _id and _objectives are filled only there. On
    // saving it just writes the same ids again.
    OwnObjectives();
}

void QuestDescriptor::OwnObjectives() {
    for (QuestObjectiveDescriptor& objective : _objectives) objective._questId = _id;
}

std::string QuestDescriptor::LocalizedName() const { return engine::Localized("quest_name_" + std::to_string(_id)); }
