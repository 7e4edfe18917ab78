/*
 * Builds the quest boards and picks quests from them. The data is nested: a board has infos by
 * player level, an info has slots, and a slot has quests with weights. FindInfo chooses the info
 * for a level, and PickQuestId then draws one quest from a slot.
 */
#include "data/economy/QuestBoardDescriptor.h"

#include "data/WeightedPick.h"
#include "data/store/PackedTable.h"
#include "data/store/RecordXml.h"

QuestBoardSlotDescriptor::QuestBoardSlotDescriptor(const XmlElement& element) {
    RecordXml xml(element);
    xml("id", _id)("count", _count);
    for (const XmlElement& child : xml.Children()) {
        // The reference is used up before the next turn, since adding another entry may move the
        // list.
        IdProbInfo& entry = _registerList.emplace_back();
        RecordXml{child}("questId", entry._id)("prob", entry._prob);
    }
}

void QuestBoardSlotDescriptor::Fields(BinaryHelper& packed) { packed.Serialize(_id, _count, _registerList); }

int QuestBoardSlotDescriptor::PickQuestId() const {
    const IdProbInfo* entry = PickByWeight(_registerList, &IdProbInfo::_prob);
    // 0 means that nothing could be drawn.
    return entry ? entry->_id : 0;
}

QuestBoardInfoDescriptor::QuestBoardInfoDescriptor(const XmlElement& element) {
    RecordXml xml(element);
    xml("playerLv", _level);
    for (const XmlElement& slot : xml.Children()) _slotList.emplace_back(slot);
}

void QuestBoardInfoDescriptor::Fields(BinaryHelper& packed) { packed.Serialize(_level, _slotList); }

QuestBoardDescriptor::QuestBoardDescriptor(const XmlElement& element) {
    RecordXml xml(element);
    xml("id", _id);
    for (const XmlElement& info : xml.Children()) _infoList.emplace_back(info);
}

OrderedMap<int, QuestBoardDescriptor> QuestBoardDescriptor::Load(std::string_view bytes) {
    return LoadRecords<QuestBoardDescriptor>("QuestBoardDescriptor", bytes);
}

void QuestBoardDescriptor::Fields(BinaryHelper& packed) { packed.Serialize(_id, _infoList); }

const QuestBoardInfoDescriptor* QuestBoardDescriptor::FindInfo(int level) const {
    // The infos must stand in rising order of level, as each one reaches up to the next. With
    // levels 1, 10 and 20, level 12 gets the second and level 25 the last; level 0 gets null.
    for (auto info = _infoList.begin(); info != _infoList.end(); ++info) {
        const auto next = std::next(info);
        if (info->_level <= level && (next == _infoList.end() || next->_level > level)) return &*info;
    }
    return nullptr;
}
