#pragma once

#include <deque>
#include <random>
#include <string>
#include <vector>

#include "engine/base/Math.h"
#include "engine/scene/Object.h"

class GameServerFixture;
class PopupBase;
class SceneManagerGame;
class StageInstance;

// Somebody who has errands on the map, in the town and in dungeons, and no patience: in between he taps any button that
// is switched on, presses back and turns the device. His frames take 8 to 200 ms, and his line is late or lost now and
// then. The test fails when the game takes a touch while he ought to wait, and when it leaves him no way on.
//
//   ImpatientPlayer player(server, seed);                           on the map
//   player.Play(200);
//   EXPECT_TRUE(player.GoHome()) << player.Story();
//
// Answers are late by game time, so a seed plays alike each time, but for the server's own dice and the pub.
class ImpatientPlayer {
public:
    ImpatientPlayer(GameServerFixture& server, unsigned seed);
    ~ImpatientPlayer();

    void Play(int steps);
    bool GoHome();  // to the bare map, calmly and on a good line

    std::string Story() const;  // the last things that he did

private:
    // On purpose
    void Step();
    void AwaitHisTurn();
    void UsePopup(PopupBase& popup);
    void LeavePopup(PopupBase& popup);
    void UseHub();
    void UseFloor(StageInstance& floor);
    void Visit(engine::Object& spot);

    // In haste
    void Fidget();
    void Turn();

    // The finger and the key
    void Touch(engine::Object& object, float seconds = 0);
    void Touch(vec2 from, vec2 way = vec2(0), float seconds = 0);
    void TouchAny(const engine::Object& within);
    bool TouchNamed(const engine::Object& within, const char* name);
    void PressBack();

    // Time and the line
    float Frame();  // its length; he may fidget first
    float PlainFrame();
    void Pass(float seconds);
    void RunLine(float seconds);
    void CheckWhoTakesTheTouch();

    PopupBase* Top() const;
    StageInstance* Floor() const;
    const std::string& Place() const;
    bool IsOver() const;
    bool Chance(int percent) { return Below(100) < percent; }
    int Below(std::size_t limit) { return static_cast<int>(_dice() % limit); }
    vec2 Anywhere();
    void Say(const std::string& what);

    SceneManagerGame& _manager;
    GameServerFixture& _server;
    std::mt19937 _dice;  // his own: the game's fall as they would without him
    bool _calm = false;
    float _late = 0;  // seconds until the line carries answers again
    int _losses = 0;  // answers that it is yet to lose
    std::deque<std::string> _story;
};
