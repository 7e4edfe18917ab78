/*
 * Walks the hero into a boss's hall and checks that the door shuts behind them, the fight begins
 * once and nobody gets out. The constructor seeds, listens for the phase change, enters the floor
 * and walks, in this order, so the test starts with the hero inside. It runs for each pairing of
 * two controls and four frame rates.
 */
#include "core/EventManager.h"
#include "core/SoundManager.h"
#include "core/Well512.h"
#include "stage/play/BlockClearState.h"
#include "support/PlayedStage.h"
#include "support/Touch.h"
#include "support/Walker.h"
#include "units/Gimmick.h"

namespace door_test {

// The hero has walked into the first boss's hall: with this control, at so many frames a second.
class BossDoors : public PlayedStage, public testing::WithParamInterface<std::tuple<Walker::Control, int>> {
protected:
    BossDoors() : walker(std::get<0>(GetParam()), static_cast<float>(std::get<1>(GetParam()))) {
        // The frame rate serves as the seed too, so that a run can be repeated.
        Well512::Seed(static_cast<unsigned>(std::get<1>(GetParam())));
        EventManager::Instance().AddEventListener(StageInstance::ROOM_PHASE_CHANGED,
                                                  [this](CustomEvent& event) { begun += event.Get<bool>("on"); });
        floor = Enter({.spotId = 1101, .levelId = 10, .floorId = 3});
        hall = floor->CurrentMap()->RoomOf(floor->BossRoomId());
        walker.GoInto(*floor, *hall);
    }
    void TapAway(const std::string& popup) {
        const auto isOpen = [&] { return manager->UIRoot()->Find(popup + "(Clone)") != nullptr; };
        ASSERT_TRUE(Until(isOpen)) << popup;
        const auto tap = [] { Finger::Down({20, 400}), Finger::Up(); };
        // The first tap comes half a second after the popup and must not close it; the second, 2.5
        // seconds later, is the answer.
        Pass(0.5f);
        tap();
        Pass(2.5f);
        EXPECT_TRUE(isOpen()) << "that tap was a step";
        Look(popup);
        tap();
        Pass(0.5f);
    }

    Walker walker;
    StageInstance* floor;
    const GridRoom* hall;
    int begun = 0;
};
INSTANTIATE_TEST_SUITE_P(OnFoot, BossDoors,
                         testing::Combine(testing::Values(Walker::Control::SMART, Walker::Control::CLASSIC),
                                          testing::Values(15, 30, 60, 144)));

TEST_P(BossDoors, ShutTheHeroInAndBeginTheFightOnce) {
    const Gimmick& door = Walker::DoorOf(*hall);
    const Unit& hero = *floor->Player();
    EXPECT_TRUE(door.IsIn(Gimmick::States::IDLE)) << "shut";
    EXPECT_TRUE(floor->StageUI()->Part("BossHp").Active());
    EXPECT_FALSE(floor->StageUI()->Part("Minimap").Active());
    EXPECT_EQ(SoundManager::Instance()->CurrentBGM(), "BGM/Ruthless Encounter");
    EXPECT_FALSE(floor->Action()) << "the boss is being shown";
    TapAway("BossRoomPopup");
    TapAway("TutorialPopup");
    while (manager->PopModal()) Pass(0.1f);

    const Direction out = Walker::Opposite(Walker::WayIn(*floor, door));
    // The way in reversed leads back to the door, which three steps must not get past.
    for (int steps = 0; steps < 3; ++steps) walker.Step(*floor, out);
    Look("ShutIn");
    EXPECT_TRUE(floor->CheckIndoor(hero));
    EXPECT_TRUE(hero.IsPlayingRoomBlock());
    EXPECT_EQ(begun, 1);

    GridCell outside = Walker::DoorwayOf(door);
    outside.Move(out, 1);
    // The cell is free by itself, so the two refusals below are due to the door between.
    ASSERT_TRUE(floor->CanAcquireGrid(outside.x, outside.y, 1, 1));
    EXPECT_FALSE(floor->CanAcquireGrid(hero, outside)) << "no blow throws anybody over the door";
    EXPECT_FALSE(floor->CanAcquireGrid(*floor->BossList().front(), outside));
}

}  // namespace door_test
