#pragma once

#include <optional>
#include <string>
#include <vector>

#include "data/Kinds.h"
#include "engine/base/Json.h"
#include "stage/Places.h"

class Unit;

// What a floor is entered with. Between scenes it travels as a text, the setup JSON: "spotId", "levelId", "floorId",
// "eventId", "returnPub", and perhaps "jsonObj" for the level's mode and "player", the state that the hero brings
// along.
class StageSetup {
public:
    // The players of a ranking, whose heroes a RULER_OF_MINE level shows.
    struct PlayerCharacterInfo {
        ActorClass Class{};
        std::vector<int> Equipments, Avatars;
    };
    struct PlayerRankingInfo {
        std::string Name;
        std::vector<PlayerCharacterInfo> Heroes;
    };

    static std::string MakeSetupJson(const SetupTarget& target, const Unit* player = nullptr,
                                     const Json* jsonObj = nullptr);
    static SetupTarget ParseSetupJson(const std::string& jsonStr);
    static std::vector<int> LastingConditionsOf(const Unit& hero);  // what ends after some turns ends with the floor

    StageSetup() = default;
    StageSetup(const std::string& jsonStr, StagePlayMode mode);

    const SetupTarget& Target() const { return _target; }
    void HandOver(Unit& hero) const;  // what the hero brings along from the last floor, if anything

    // For a monster that stands in for a ranked player's hero. Others keep their own name and looks.
    std::string GetUnitNickName(const Unit& unit, bool useDefault) const;  // the default tells its level
    void EquipModel_RULER_OF_MINE(Unit& unit) const;

private:
    void ParseSetupJson_Player(const Json& setup);
    void ParseSetupJson_Mode(const Json& setup, StagePlayMode mode);

    SetupTarget _target;
    std::optional<int> _hp;
    std::vector<int> _conditions;
    std::vector<PlayerRankingInfo> _playerRankingList;
};
