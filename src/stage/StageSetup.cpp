/*
 * Turns the choice of a floor, with the hero's state and the mode's data if given, into text, and
 * reads such text back. The static parser and the constructor share ReadSetupJson and TargetIn, so
 * a text that isn't a JSON object reads like an empty one. The constructor fills the members;
 * afterwards HandOver gives the state to a hero, while the name and model methods match a
 * monster's id with the ranking list. The keys are spelled out on both the writing and the reading
 * side and must change together.
 */
#include "stage/StageSetup.h"

#include <nlohmann/json.hpp>

#include "core/JsonHelper.h"
#include "units/Unit.h"

namespace {

Json ReadSetupJson(const std::string& jsonStr) {
    // With exceptions turned off, a bad text gives a discarded value. That is no object, so it
    // ends up as an empty one, like valid JSON of another kind, say an array.
    Json setup = Json::parse(jsonStr, nullptr, false);
    return setup.is_object() ? setup : Json::object();
}

SetupTarget TargetIn(const Json& setup) {
    SetupTarget target;
    JsonHelper::GetIntField(setup, "spotId", target.spotId, 0);
    JsonHelper::GetIntField(setup, "levelId", target.levelId, 0);
    JsonHelper::GetIntField(setup, "floorId", target.floorId, 0);
    JsonHelper::GetIntField(setup, "eventId", target.eventId, 0);
    JsonHelper::GetBoolField(setup, "returnPub", target.returnPub);
    return target;
}

// The first three of the ranking have monsters that stand in for them, one for each of their two heroes.
struct StandIn {
    std::size_t player, hero;
};
std::optional<StandIn> StandInOf(const Unit& unit) {
    // Id 11102057 is 6 past the first entry, which is too far, but 1 past the second: player 1,
    // hero 1. Ids 11102054 and 11102055 match neither range, nor does the 0 of a unit without a
    // descriptor.
    constexpr int firstIds[] = {11102051, 11102056}, playerCount = 3;
    const int id = unit.Desc() ? unit.Desc()->_id : 0;
    for (std::size_t hero = 0; hero < std::size(firstIds); ++hero)
        if (const int place = id - firstIds[hero]; 0 <= place && place < playerCount)
            return StandIn{static_cast<std::size_t>(place), hero};
    return std::nullopt;
}

}  // namespace

// Writing

std::string StageSetup::MakeSetupJson(const SetupTarget& target, const Unit* player, const Json* jsonObj) {
    Json setup = {{"spotId", target.spotId},
                  {"levelId", target.levelId},
                  {"floorId", target.floorId},
                  {"eventId", target.eventId},
                  {"returnPub", target.returnPub}};
    if (jsonObj) setup["jsonObj"] = *jsonObj;
    if (player) setup["player"] = {{"hp", player->Hp()}, {"abn", LastingConditionsOf(*player)}};
    return setup.dump();
}

std::vector<int> StageSetup::LastingConditionsOf(const Unit& hero) {
    std::vector<int> lasting;
    for (const auto& abnormality : hero.Condition().AbnormalityList())
        if (abnormality->Desc()->_turn == 0) lasting.push_back(abnormality->Desc()->_id);
    return lasting;
}

// Reading

SetupTarget StageSetup::ParseSetupJson(const std::string& jsonStr) { return TargetIn(ReadSetupJson(jsonStr)); }

StageSetup::StageSetup(const std::string& jsonStr, StagePlayMode mode) {
    const Json setup = ReadSetupJson(jsonStr);
    _target = TargetIn(setup);
    ParseSetupJson_Player(setup);
    ParseSetupJson_Mode(setup, mode);
}

void StageSetup::ParseSetupJson_Player(const Json& setup) {
    const Json* player = nullptr;
    if (!JsonHelper::GetObjectField(setup, "player", player) || !player->is_object()) return;
    // Stays unset when there is no such field, so HandOver can tell "leave the health alone" from
    // a health of 0.
    if (int hp = 0; JsonHelper::GetIntField(*player, "hp", hp)) _hp = hp;
    JsonHelper::GetIntArrayField(*player, "abn", _conditions);
}

void StageSetup::ParseSetupJson_Mode(const Json& setup, StagePlayMode mode) {
    const Json* players = nullptr;
    if (mode != StagePlayMode::RULER_OF_MINE || !JsonHelper::GetArrayField(setup, "jsonObj", players)) return;
    for (const Json& player : *players) {
        PlayerRankingInfo& info = _playerRankingList.emplace_back();
        JsonHelper::GetStringField(player, "name", info.Name);
        for (const auto& [name, heroClass] :
             {std::pair("fighter", ActorClass::FIGHTER), {"archer", ActorClass::ARCHER}}) {
            // Added before its data is looked up, so a player without an archer still has two
            // heroes. EquipModel_RULER_OF_MINE indexes Heroes unchecked and relies on this, and on
            // the order matching firstIds in StandInOf.
            PlayerCharacterInfo& hero = info.Heroes.emplace_back(PlayerCharacterInfo{.Class = heroClass});
            const Json* worn = nullptr;
            if (!JsonHelper::GetObjectField(player, name, worn)) continue;
            JsonHelper::GetIntArrayField(*worn, "equipment", hero.Equipments);
            JsonHelper::GetIntArrayField(*worn, "avatar", hero.Avatars);
        }
    }
}

// What it means for those on the floor

void StageSetup::HandOver(Unit& hero) const {
    if (_hp) hero.SetHp(*_hp);
    for (const int id : _conditions) hero.AddAbnormality(std::make_shared<Abnormality>(id));
}

std::string StageSetup::GetUnitNickName(const Unit& unit, bool useDefault) const {
    const auto standIn = StandInOf(unit);
    if (standIn && standIn->player < _playerRankingList.size()) return _playerRankingList[standIn->player].Name;
    return useDefault ? "Lv." + std::to_string(unit.Level()) : "";
}

void StageSetup::EquipModel_RULER_OF_MINE(Unit& unit) const {
    const auto standIn = StandInOf(unit);
    if (!standIn || standIn->player >= _playerRankingList.size()) return;
    const PlayerCharacterInfo& worn = _playerRankingList[standIn->player].Heroes[standIn->hero];
    unit.EquipModel(worn.Equipments, worn.Avatars);
}
