#pragma once

#include "actors/control/PlayerInputController.h"
#include "data/GridCell.h"

class Gimmick;
class GridRoom;
class StageInstance;

// A thumb that walks the hero over a floor of the real game, on a screen with any rate.
//
//   Walker(Walker::Control::CLASSIC, 30).GoInto(floor, room);
class Walker {
public:
    using Control = PlayerInputController::ControlType;

    explicit Walker(Control control = Control::SMART, float framesPerSecond = 60);  // chooses it in the options

    void Press(const StageInstance& floor, Direction dir) const;  // puts the thumb there, or slides it, and leaves it
    void Step(StageInstance& floor, Direction dir) const;         // and waits for the end of the turn, if one begins
    // Spares the hero the roads and whoever is on them. From the cell before the door on, it goes on foot.
    void GoInto(StageInstance& floor, const GridRoom& room) const;

    static Gimmick& DoorOf(const GridRoom& room);
    static GridCell DoorwayOf(const Gimmick& door);
    static Direction WayIn(const StageInstance& floor, const Gimmick& door);
    static Direction Opposite(Direction dir) { return static_cast<Direction>((static_cast<int>(dir) + 4) % 8); }

private:
    Control _control;
    float _frame;  // seconds
};
