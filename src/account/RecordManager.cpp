/*
 * Keeps a tree of dungeons, levels and boss trophies that mirrors the server's record, and sends
 * the requests that change it. Setup replaces the whole tree from JSON. SendToClearLevel writes
 * nothing by itself: its reply goes through OnLevelCleared, which adds missing records on the way
 * down and raises the trophy. Queries walk the same tree by id, and a record that isn't found
 * means "not cleared" or NONE.
 */
#include "account/RecordManager.h"

#include <algorithm>
#include <nlohmann/json.hpp>

#include "core/JsonHelper.h"
#include "core/StringHelper.h"
#include "data/store/TableManager.h"
#include "data/world/WorldDescriptor.h"
#include "engine/base/Log.h"

namespace {

// Setup returns nothing, so a record that reads badly is logged but keeps its place in the list.
template <class Record>
std::vector<Record> ReadList(const Json& objList) {
    std::vector<Record> records(objList.size());
    for (std::size_t i = 0; i < records.size(); ++i) records[i].Setup(objList[i]);
    return records;
}

// A linear search: of two records with the same id the first one counts. The pointer leads into
// the vector, so it holds only until that vector grows or is replaced.
template <class Record>
const Record* FindRecord(const std::vector<Record>& records, int id) {
    const auto found = std::find_if(records.begin(), records.end(), [id](const Record& one) { return one._id == id; });
    return found == records.end() ? nullptr : &*found;
}

// The record with that id, which is added when it is new.
template <class Record>
Record& RecordOf(std::vector<Record>& records, int id) {
    // The cast only takes back the const that FindRecord added, as the vector itself is not const.
    if (const Record* known = FindRecord(records, id)) return const_cast<Record&>(*known);
    records.emplace_back()._id = id;
    return records.back();
}

}  // namespace

// Reading what the server keeps: [{"dd": 1101, "lv": [{"id": 10, "tr": [{"boss_id": 1, "rank": "GOLD"}]}]}]

void RecordManager::Setup(const Json& dungeonObjList) { _dungeons = ReadList<Dungeon>(dungeonObjList); }

void RecordManager::Dungeon::Setup(const Json& dungeonObj) {
    // An id of 0 is logged, but the reading goes on and the levels are still taken.
    if (!JsonHelper::GetIntField(dungeonObj, "dd", _id, 0) || _id == 0) engine::log::Error("_id is 0");
    const Json* levels;
    if (JsonHelper::GetArrayField(dungeonObj, "lv", levels)) _levels = ReadList<Level>(*levels);
}

void RecordManager::Level::Setup(const Json& levelObj) {
    if (!JsonHelper::GetIntField(levelObj, "id", _id, 0) || _id == 0) engine::log::Error("id is 0");
    const Json* trophies;
    if (JsonHelper::GetArrayField(levelObj, "tr", trophies)) _trophes = ReadList<Trophy>(*trophies);
}

void RecordManager::Trophy::Setup(const Json& trophyObj) {
    JsonHelper::GetIntField(trophyObj, "boss_id", _id, 0);
    std::string rank;
    // Without a rank the trophy keeps the BRONZE it was built with, so the boss still counts as
    // beaten.
    if (!JsonHelper::GetStringField(trophyObj, "rank", rank)) return;
    _rank = GetTrophyTypeFromString(rank);
    if (_rank == TrophyType::NONE) engine::log::Error("_rank is NONE");
}

TrophyType RecordManager::Trophy::GetTrophyTypeFromString(std::string_view rankStr) {
    TrophyType rank = TrophyType::NONE;
    if (!StringHelper::StringToEnum(rankStr, rank)) engine::log::Error("rankStr is " + std::string(rankStr));
    return rank;
}

// What was cleared

bool RecordManager::IsLevelCleared(int dungeonId, int levelId) const {
    // The record of a level is enough, even when it holds no trophies.
    const Dungeon* dungeon = FindRecord(_dungeons, dungeonId);
    return dungeon && FindRecord(dungeon->_levels, levelId);
}

// With the sample record above, (1101, 10, 1) gives GOLD, while (1101, 10, 2) finds the level but
// no such boss and gives NONE.
TrophyType RecordManager::Rank(int dungeonId, int levelId, int bossId) const {
    const Dungeon* dungeon = FindRecord(_dungeons, dungeonId);
    const Level* level = dungeon ? FindRecord(dungeon->_levels, levelId) : nullptr;
    const Trophy* trophy = level ? FindRecord(level->_trophes, bossId) : nullptr;
    return trophy ? trophy->_rank : TrophyType::NONE;
}

void RecordManager::OnLevelCleared(int dungeonId, int levelId, int bossId, std::string_view rankStr) {
    // The first clear in a new dungeon adds the dungeon, then the level, then the trophy. The
    // reference to the level stays good because the next line grows only the list inside it.
    Level& level = RecordOf(RecordOf(_dungeons, dungeonId)._levels, levelId);
    RecordOf(level._trophes, bossId).OnLevelCleared(rankStr);
}

void RecordManager::Trophy::OnLevelCleared(std::string_view rankStr) {
    // The enum's order is the order of worth: SILVER (2) after GOLD (3) leaves GOLD. A new trophy
    // starts at BRONZE, so even an unknown rank, read as NONE, leaves BRONZE.
    _rank = std::max(_rank, GetTrophyTypeFromString(rankStr));
}

// Requests

void RecordManager::SendToClearLevel(int dungeonId, int levelId, int bossId, TrophyType rank) {
    SendRequest("level_clear",
                {{"dungeon_id", dungeonId}, {"level_id", levelId}, {"boss_id", bossId}, {"rank", EnumName(rank)}},
                [this](bool succeeded, const Json& reply) {
                    // These hide the arguments of the same names: what gets noted is what the
                    // reply says, not what was asked for.
                    int dungeonId, levelId, bossId;
                    std::string rank;
                    // The chain stops at the first field that is lacking, so a failed or
                    // incomplete reply changes nothing.
                    if (succeeded && JsonHelper::GetIntField(reply, "dungeon_id", dungeonId) &&
                        JsonHelper::GetIntField(reply, "level_id", levelId) &&
                        JsonHelper::GetIntField(reply, "boss_id", bossId) &&
                        JsonHelper::GetStringField(reply, "rank", rank))
                        OnLevelCleared(dungeonId, levelId, bossId, rank);
                });
}

void RecordManager::SendToResetRecord(ResultDelegate successFunc) {
    const auto forgotten = [this, successFunc](const Json& reply) {
        // Cleared before the callback, which therefore already finds no records.
        _dungeons.clear();
        successFunc(reply);
    };
    SendRequest("record_reset", Json::object(), OnResult(forgotten), {.background = true});
}

void RecordManager::SendToClearAllDungeons(ResultDelegate successFunc) {
    Json dungeons = Json::array();
    for (const auto& [id, dungeon] : TableManager::Instance().World()._dungeons) {
        // An explicit array, so that a dungeon without levels is sent as [] and not as null.
        Json levels = Json::array();
        for (const auto& [levelId, level] : dungeon._levelDict) levels.push_back(levelId);
        dungeons.push_back({{"id", id}, {"level_ids", std::move(levels)}});
    }
    const auto cleared = [this, successFunc](const Json& reply) {
        const Json* record;
        // The reply's list replaces the whole tree. Without one the old tree stays, and the
        // callback runs all the same.
        if (JsonHelper::GetArrayField(reply, "record", record)) Setup(*record);
        successFunc(reply);
    };
    SendRequest("all_dungeons_clear", {{"dungeon_infos", std::move(dungeons)}}, OnResult(cleared));
}
