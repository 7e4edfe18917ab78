/*
 * Sends the hero through a door on a floor of the real game and follows the door's state: ACTIVE
 * while it is open, IDLE while it is shut. The kick opens it, it shuts behind him, and it stays
 * shut while the room is PLAYING, until the room's state ends.
 */
#include "actors/ActorController.h"
#include "actors/actions/ActorActionInteract.h"
#include "core/Well512.h"
#include "stage/BlockClearState.h"
#include "support/PlayedStage.h"
#include "units/Gimmick.h"

namespace door_test {

using RealFloors = PlayedStage;

TEST_F(RealFloors, HaveDoorsThatShutTheHeroIn) {
    Well512::Seed(5);
    StageInstance& floor = *Enter(StageInstance::SetupTarget{.spotId = 1101, .levelId = 10});
    Unit& hero = *floor.Player();
    // On the left side of its room.
    const auto found = std::ranges::find_if(floor.Gimmicks(), [](const auto& gimmick) {
        // Taller than wide, so it is passed from left to right; the kick below relies on that.
        return gimmick->IsA(Gimmick::GimmickTypeEnum::DOOR) && gimmick->Height() > gimmick->Width();
    });
    ASSERT_NE(found, floor.Gimmicks().end());
    Gimmick& door = **found;
    ASSERT_TRUE(floor.TryAcquireGrid(hero, door.x() - 1, door.y() + 1));
    // Taking the cells doesn't place the object, so that is done here.
    hero.Host().SetPosition(hero.GetCenterPosition());
    Pass(0.1f);

    const auto kick = std::make_shared<ActorActionInteract>(&hero);
    kick->Setup(Direction::RIGHT, door.x(), door.y() + 1, &door);
    hero.Controller()->AddActionQueue(kick);
    Pass(0.7f);
    Look("DoorOpens");
    EXPECT_TRUE(door.IsIn(Gimmick::States::ACTIVE));
    Pass(2);
    Look("DoorIsShut");
    EXPECT_TRUE(floor.CheckIndoor(hero));
    EXPECT_TRUE(door.IsIn(Gimmick::States::IDLE));

    floor.SkipTurn();
    Pass(2);
    const GridRoom& room = *floor.CurrentMap()->RoomOf(door.BlockId());
    ASSERT_EQ(room.ClearState()->CurrentBlockCondition(), BlockConditionState::PLAYING);
    for (const auto& gimmick : floor.Gimmicks())
        if (gimmick->BlockId() == door.BlockId())
            EXPECT_TRUE(gimmick->IsIn(Gimmick::States::IDLE)) << gimmick->Desc()->_name;
    EXPECT_FALSE(door.CanInteract(&hero));
    // The door must react within this call, as no time passes before the check.
    room.ClearState()->ForceFail();
    EXPECT_TRUE(door.IsIn(Gimmick::States::ACTIVE));
}

}  // namespace door_test
