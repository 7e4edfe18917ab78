/*
 * Plays the hero through the same touches a player would make. Press turns a direction into a
 * finger position for the chosen control, Step holds it until a turn begins and then waits for
 * control to come back, and GoInto sets the hero before a door and steps until he is indoors. The
 * waits run the game in frames of the chosen rate.
 */
#include "support/Walker.h"

#include <gtest/gtest.h>

#include "actors/actions/Walking.h"
#include "core/EventManager.h"
#include "core/PlayerSettings.h"
#include "core/RepeatButton.h"
#include "engine/Input.h"
#include "engine/Runtime.h"
#include "engine/Screen.h"
#include "engine/files/Preferences.h"
#include "shell/OptionType.h"
#include "stage/StageInstance.h"
#include "stage/map/GridRoom.h"
#include "support/Touch.h"
#include "units/Gimmick.h"
#include "units/Unit.h"

Walker::Walker(Control control, float framesPerSecond) : _control(control), _frame(1 / framesPerSecond) {
    const int type = static_cast<int>(control);
    // Stored before UpdatePrefs and the event, so whoever reads the preference in answer to either
    // finds the new value.
    engine::Preferences::Current().SetInt("ControlType", type);
    PlayerSettings::Instance().UpdatePrefs();
    EventManager::Instance().DispatchEvent({OPTION_CHANGED, {{"type", OptionType::CONTROL}, {"value", type}}});
}

// The floor is seen over a corner: its top is up and to the left.
void Walker::Press(const StageInstance& floor, Direction dir) const {
    if (_control == Control::CLASSIC) {
        // The direction's number is the index of its key, so the buttons must lie in the order of
        // the enum.
        const auto keys = floor.StageUI()->Part("ControlPanel/ClassicBackground").GetAllInChildren<RepeatButton>();
        return Finger::Down(Finger::MiddleOf(keys[static_cast<std::size_t>(dir)]->Host()));
    }
    const vec2 middle = vec2(engine::Screen::Current().Width(), engine::Screen::Current().Height()) / 2.f;
    // Value 1 gives angle 0, the point (0, 100) from the middle; 0 gives -45 degrees, about (-71,
    // 71); 3 gives (100, 0).
    const float angle = glm::radians(45.f * static_cast<float>(static_cast<int>(dir) - 1));
    if (!engine::Input::Current().PointerHeld()) Finger::Down(middle);
    Finger::MoveTo(middle + 100.f * vec2(std::sin(angle), std::cos(angle)));
}

void Walker::Step(StageInstance& floor, Direction dir) const {
    const auto wait = [this](float seconds, const auto& until) {
        for (; seconds > 0 && !until(); seconds -= _frame) engine::Runtime::Current().Frame(_frame);
    };
    const int turn = floor.TurnCount();
    Press(floor, dir);
    // A step that is blocked begins no turn, so the finger is lifted after 0.2 s at the latest.
    wait(0.2f, [&] { return floor.TurnCount() != turn; });
    Finger::Up();
    wait(20, [&] { return floor.Phase().IsCurrentState(StageInstance::States::Control); });
}

void Walker::GoInto(StageInstance& floor, const GridRoom& room) const {
    Unit& hero = *floor.Player();
    for (const auto& unit : StageInstance::Actors<Unit>(floor.Units()))
        if (unit != &hero && !unit->InSpawnRoomBlock(false)) floor.ReleaseGrid(*unit), floor.RemoveUnit(unit);
    const Gimmick& door = DoorOf(room);
    const Direction in = WayIn(floor, door);
    // The doorway moved one cell against the way in, so the hero starts outside.
    GridCell before = DoorwayOf(door);
    before.Move(Opposite(in), 1);
    ASSERT_TRUE(floor.TryAcquireGrid(hero, before));
    StandOnCell(hero);
    engine::Runtime::Current().Frame(_frame);  // the camera follows
    floor.UpdateVisibility();
    // The doorway is one step away and the cell behind it two, which leaves one to spare.
    for (int steps = 0; steps < 3 && !floor.CheckIndoor(hero); ++steps) Step(floor, in);
    ASSERT_TRUE(floor.CheckIndoor(hero));
}

Gimmick& Walker::DoorOf(const GridRoom& room) { return *room.DoorObjs.front()->Get<Gimmick>(); }

// Takes the second of the door's cells, so a door must cover at least two.
GridCell Walker::DoorwayOf(const Gimmick& door) { return door.GetActorGrids()[1]; }

// A door wider than it is high is crossed vertically, others sideways. The cell beyond the doorway
// is tried on one side; if it isn't indoors in the door's block, the way in is the opposite one.
Direction Walker::WayIn(const StageInstance& floor, const Gimmick& door) {
    const Direction across = door.Width() > door.Height() ? Direction::TOP : Direction::RIGHT;
    GridCell behind = DoorwayOf(door);
    behind.Move(across, 1);
    return floor.CheckIndoor(behind.x, behind.y, door.BlockId()) ? across : Opposite(across);
}
