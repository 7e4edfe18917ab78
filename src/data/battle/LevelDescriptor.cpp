/*
 * Reads and packs the sets of level rows, kept by set id and then by level. Parse builds them from
 * nested XML elements; Save and Load are a pair and must agree on the layout of the sets, while
 * Fields lays out a single row for both.
 */
#include "data/battle/LevelDescriptor.h"

#include "data/store/PackedTable.h"
#include "data/store/XmlTable.h"

LevelDescriptor::LevelDescriptor(const XmlElement& element) {
    RecordXml xml(element);
    xml("level", _level)("pAtk", _physicalAtk)("mAtk", _magicalAtk)("pDef", _physicalDef)("mDef", _magicalDef);
    xml("hp", _hp)("criRate", _criRate)("criDamageRate", _criDamageRate)("accuracy", _accuracy)("dodge", _dodge);
    xml("regenHP", _regenHp)("coldRes", _coldRes)("fireRes", _fireRes)("thunderRes", _thunderRes)("move", _move);
    xml("turnCount", _turnCount)("skillSlot", _skillSlot)("secondSkillSlot", _secondSkillSlot)("aiId", _aiId);
    xml("rewardId", _rewardId)("rewardProb", _rewardProb)("rewardGoldId", _rewardGoldId)("adjGold", _adjGold);
    xml("rewardExp", _rewardExp)("moveBalanceLv", _moveResistLv)("dirBalanceLv", _dirResistLv);
    xml("passiveId", _passiveIds)("patternId", _patternId)("skill", _skillId);
}

LevelDescriptor::Sets LevelDescriptor::Parse(std::string_view text) {
    Sets sets;
    const XmlDocument document = ParseTable(text);
    for (const XmlElement& element : RecordXml(document->document_element()).Children()) {
        RecordXml xml(element);
        int id = 0;
        xml("id", id);
        auto& rows = sets.Add(id, {});
        for (const XmlElement& child : xml.Children()) {
            // The level is known once the row has been read, so the row is built first and then
            // filed under it.
            const LevelDescriptor row(child);
            rows.Add(row._level, row);
        }
    }
    return sets;
}

LevelDescriptor::Sets LevelDescriptor::Load(std::string_view bytes) {
    Sets sets;
    BinaryReader reader(Decode("LevelDescriptor", bytes));
    // The layout is a 32-bit count of sets, then for each set a 32-bit id, a 16-bit count of rows
    // and the rows themselves.
    for (auto left = reader.Read<std::int32_t>(); left > 0; --left) {
        auto& rows = sets.Add(reader.Read<std::int32_t>(), {});
        for (auto count = reader.Read<std::int16_t>(); count > 0; --count) {
            LevelDescriptor row;
            row.Load(reader);
            // Copied out first, so that the key isn't taken from a row that may already have been
            // moved from.
            const int level = row._level;
            rows.Add(level, std::move(row));
        }
    }
    // Bytes left over mean that the layout and the data disagree, though the rows may have looked
    // plausible.
    ExpectEnd(reader);
    return sets;
}

std::string LevelDescriptor::Save(const Sets& sets) {
    // The inner keys can be dropped, since a row carries its own level and Load files it by that.
    OrderedMap<int, std::vector<LevelDescriptor>> lists;
    for (const auto& [id, rows] : sets) {
        auto& list = lists.Add(id, {});
        for (const auto& [level, row] : rows) list.push_back(row);
    }
    return SaveSets(lists);
}

void LevelDescriptor::Fields(BinaryHelper& packed) {
    // The wrappers set the packed width: 16 bits for the level and the four attributes, one byte
    // for the length of a list. The four attributes are packed but not read from XML, so they are
    // 0 in a row from Parse.
    packed.Serialize(Int16(_level), Int16(_str), Int16(_int), Int16(_dex), Int16(_con), _physicalAtk, _magicalAtk,
                     _physicalDef, _magicalDef, _hp, _criRate, _criDamageRate, _accuracy, _dodge, _regenHp, _coldRes,
                     _fireRes, _thunderRes, _move, _turnCount, _skillSlot, _secondSkillSlot, _aiId,
                     ByteCount(_rewardId), ByteCount(_rewardProb), _rewardGoldId, _adjGold, _rewardExp, _moveResistLv,
                     _dirResistLv, ByteCount(_passiveIds), _patternId, _skillId);
}
