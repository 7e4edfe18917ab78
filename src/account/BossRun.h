#pragma once

#include <utility>
#include <vector>

#include "engine/base/Json.h"

// The boss run and the arena: how far the hero has come, and the run that waits to be gone on with.
class BossRun {
public:
    struct Saved {
        int startFloorId = 0;  // above 0: there is a run to go on with
        int charId = 0, score = 0, hp = 0;
        std::vector<int> buffIds;
    };

    static BossRun& Instance();
    void Setup(const Json& playerObj);  // the login's "player_info"

    const Saved& SavedRun() const { return _saved; }
    void Save(Saved run) { _saved = std::move(run); }
    Saved TakeSaved() { return std::exchange(_saved, {}); }  // and forget it

    void Begin(int clearFloor);  // a run, with so many floors behind it and the saved score
    void BeginArena() { _currentScore = _survivalDefeatBoss = 0; }
    void AddScore(int score) { _currentScore += score; }
    void AddClearFloor() { ++_clearFloor; }
    void AddClearRoom() { ++_clearRoom; }
    void AddDefeatBoss() { ++_survivalDefeatBoss; }

    int CurrentScore() const { return _currentScore; }
    int ClearFloor() const { return _clearFloor; }
    int ClearRoom() const { return _clearRoom; }
    int SurvivalDefeatBoss() const { return _survivalDefeatBoss; }

private:
    Saved _saved;
    int _currentScore = 0, _clearFloor = 0, _clearRoom = 0, _survivalDefeatBoss = 0;
};
