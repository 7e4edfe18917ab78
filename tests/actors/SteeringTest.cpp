/*
 * Steers the hero with simulated fingers and checks what comes of it: steps, blows, skills, turns
 * spent, lit cells and messages. The first tests ask PlayerInputSmart directly. The others use
 * Thumb, which enters a floor, clears it of other units and puts the hero on a known cell facing
 * right, so that expected cells can be counted from there. Touches go in through Finger, Walker or
 * the raw Input, and frames must run before the game answers them. Most tests compare the turn
 * count before and after, since a touch that is refused or only aims must not cost a turn.
 */
#include "account/heroes/SkillItem.h"
#include "actors/actions/ActorActionDie.h"
#include "actors/actions/Walking.h"
#include "actors/control/AIInputController.h"
#include "actors/control/PlayerInputSmart.h"
#include "core/EngineHelper.h"
#include "core/PlayerSettings.h"
#include "core/RepeatButton.h"
#include "engine/Input.h"
#include "engine/files/Localization.h"
#include "engine/files/Preferences.h"
#include "engine/ui/Label.h"
#include "screens/character/skills/SkillSlotUI.h"
#include "shell/OptionType.h"
#include "stage/hud/ActorHUDChat.h"
#include "stage/map/Map.h"
#include "support/GameServerFixture.h"
#include "support/PlayedStage.h"
#include "support/Touch.h"
#include "support/Walker.h"
#include "units/Things.h"

namespace steering_test {

using enum Direction;

// Compared as text, a mismatch is reported by the direction's name.
std::string NameOf(Direction dir) { return std::string(EnumName(dir)); }

TEST(DragDirections, FollowTheFloorThatIsSeenOverACorner) {
    // The grid is turned against the screen, so straight up is TOP_RIGHT. The four diagonals of
    // the grid get about 30 degrees each and the four straight directions about 60, with the
    // borders near 15, 75, 105 and 165 on either side. The cases lie just beside those borders.
    constexpr struct {
        float degrees;  // clockwise from straight up
        Direction dir;
    } cases[] = {{0, TOP_RIGHT},     {14, TOP_RIGHT},     {16, RIGHT},   {74, RIGHT},        {76, BOTTOM_RIGHT},
                 {90, BOTTOM_RIGHT}, {104, BOTTOM_RIGHT}, {106, BOTTOM}, {164, BOTTOM},      {166, BOTTOM_LEFT},
                 {180, BOTTOM_LEFT}, {-14, TOP_RIGHT},    {-20, TOP},    {-74, TOP},         {-76, TOP_LEFT},
                 {-104, TOP_LEFT},   {-106, LEFT},        {-164, LEFT},  {-166, BOTTOM_LEFT}};
    for (const auto& [degrees, dir] : cases) {
        const float angle = glm::radians(degrees);
        // Sine comes first because the angle runs clockwise from straight up: 90 degrees gives (1,
        // 0), a drag to the right.
        EXPECT_EQ(NameOf(PlayerInputSmart::CalcDirectionFromOrigin({std::sin(angle), std::cos(angle)})), NameOf(dir))
            << degrees;
    }
}

// Bumps

class Bumps : public Things {
protected:
    // Whether a step to the right, with that thing in the way, does anything. It is over afterwards.
    bool Bump(Unit& hero) {
        PlayerInputSmart thumb;
        thumb.Setup(&hero);
        const bool acts = thumb.Move(RIGHT);
        // Less than 0 from Wait is a failure here, so a turn that never gives control back is
        // noticed. The controller is cleaned up only after that.
        EXPECT_GE(Wait([&] { return stage.Phase().IsCurrentState(SimultaneousTurnSystem::States::Control); }), 0);
        thumb.Cleanup();
        return acts;
    }
};

TEST_F(Bumps, HitEnemiesOpenChestsAndPushBoxes) {
    // One row for each bump, with the thing in column 1 and the hero in column 0, so that
    // leftovers of one case do not stand in the way of the next.
    Draw({"....", "....", "....", "....", "....", "....", "...."});
    Unit& hero = AddHero(0, 0);
    const auto goTo = [&](int y) {
        hero.SetPosition(0, y, 0);
        // The position alone does not take the cell, so it is acquired as well. A failed ASSERT
        // leaves only this lambda, and the test itself goes on.
        ASSERT_TRUE(stage.TryAcquireGrid(hero, 0, y));
    };
    Unit& slime = AddUnit(2101, 1, 0);
    // With one hit point, the first blow that does damage is enough. Up to nine are tried, and
    // each bump has to act, whether it kills or not.
    slime.SetHp(1);
    for (int blows = 0; slime.IsAlive() && blows < 9; ++blows) EXPECT_TRUE(Bump(hero));
    EXPECT_FALSE(slime.IsAlive());

    goTo(1);
    Prop& chest = AddProp(CHEST, 1, 1);
    EXPECT_TRUE(Bump(hero));
    EXPECT_EQ(StateOf(chest), "ACTIVE");

    goTo(2);
    Gimmick& box = AddGimmick(BOX, 1, 2);
    EXPECT_TRUE(Bump(hero));
    // The box moves from column 1 to 2, and the hero follows into the cell it has left.
    EXPECT_EQ(box.Cell(), (GridCell{2, 2}));
    EXPECT_EQ(hero.Cell(), (GridCell{1, 2}));

    goTo(3);
    AddUnit(20010, 1, 3, ActorTeam::PLAYER);
    EXPECT_FALSE(Bump(hero)) << "a friend";
    goTo(4);
    EXPECT_TRUE(Bump(hero)) << "nobody";
    EXPECT_EQ(hero.Cell(), (GridCell{1, 4}));

    constexpr int CRATE = 100200111, LAMP_POST = 100200118;
    goTo(5);
    AddProp(CRATE, 1, 5);
    // The search behind the button and the bump have to agree: both take the crate for a target,
    // and neither takes the lamp post.
    EXPECT_EQ(stage.FindNearestTargetCell(hero, 1), (GridCell{1, 5}));
    EXPECT_TRUE(Bump(hero)) << "it breaks";
    goTo(6);
    AddProp(LAMP_POST, 1, 6);
    EXPECT_FALSE(Bump(hero)) << "it doesn't";
    EXPECT_EQ(stage.FindNearestTargetCell(hero, 1), std::nullopt) << "nor does the button strike at it";
}

// The thumb, on the screen of the real game

// The hero stands in the middle of a wide floor, and nobody else is there yet. PICTURES=DIR shows what the player sees.
class Thumb : public PlayedStage {
protected:
    static constexpr int WELCOME = 12101011, RUSH = 12301011, LEAP = 22303011;
    static constexpr float PIXELS = 360;  // of a unit in the world of the UI camera

    Thumb() {
        // A fixed seed gives each test the same random numbers on every run.
        Well512::Seed(7);
        ItemBag& skills = account.Current()->SkillBag();
        // Skills are equipped by their place in the bag, so the order of the list is the order of
        // the buttons: WELCOME, RUSH, LEAP. TapSkill counts them from 1, GetSkillButton from 0.
        int slot = 0;
        for (const int id : {WELCOME, RUSH, LEAP}) {
            skills.AddItem(std::make_shared<SkillItem>(id, 1), 1, false);
            account.Current()->EquipSkill(slot, slot);
            ++slot;
        }
        EnterTheLanding();
    }
    void EnterTheLanding() {
        // Tests may enter again, which replaces the floor. References to units of the former one
        // must not be used after that.
        floor = Enter({.spotId = 1101, .levelId = 10});
        // A copy of the list, because RemoveUnit takes units off the floor while the loop runs.
        const auto units = floor->Units();
        for (const auto& unit : units)
            if (unit != floor->Player()) floor->RemoveUnit(unit);
        // Beside counts from where the hero stands now, so this has to be worked out before he is
        // moved.
        start = Beside(0, -2);  // on the open side of the landing
        EXPECT_TRUE(floor->TryAcquireGrid(hero(), start));
        hero().SetPosition(start.x, start.y, 0);
        hero().SetDir(RIGHT);
        Pass(0.1f);
    }

    // Asked of the floor each time, so that it is the right hero after entering again.
    Unit& hero() const { return *floor->Player(); }
    GridCell Beside(int dx, int dy = 0) const { return {hero().x() + dx, hero().y() + dy}; }
    Unit& AddEnemy(GridCell cell, int id = 2101) { return *floor->AddUnit({.id = id, .x = cell.x, .y = cell.y}); }
    // Goes from the cell to the world and through the camera that draws the tiles to the screen.
    // The result holds only while that camera stays where it is, so work it out right before the
    // touch.
    static vec2 PlaceOf(GridCell cell) {
        return vec2(engine::Camera::Drawing(engine::layers::Tile)
                        ->WorldToScreen(StageInstance::GetActorPosition(cell.x, cell.y)));
    }
    static void TapCell(GridCell cell) {
        Finger::Down(PlaceOf(cell));
        Finger::Up();
    }
    void TapSkill(int number) {
        // The buttons exist once for each orientation, and the current size of the screen tells
        // which set to tap.
        const char* panel = engine::Screen::Current().Width() > engine::Screen::Current().Height()
                                ? "StageUI(Clone)/UIPanel-Landscape/Background/SkillButton"
                                : "StageUI(Clone)/UIPanel-Portrait/Background/SkillButton";
        Tap(panel + std::to_string(number) + "/Background");
    }
    // Until the player may do something again.
    void EndTurn() {
        // A frame runs before the first look, so that the control of the moment before the turn is
        // not taken for its end. It gives up after 500 frames of 0.02, or 10 seconds.
        for (int frames = 0; frames < 500; ++frames) {
            runtime.Frame(0.02f);
            if (floor->Phase().IsCurrentState(StageInstance::States::Control) && floor->CanProceedNextTurn()) return;
        }
        ADD_FAILURE() << "the turn doesn't end";
    }
    engine::Object& Joystick() const { return floor->StageUI()->Part("ControlPanel/SmartBackground"); }
    // The hero's hit points make room for it.
    bool IsAiming() const { return !floor->StageUI()->Part("UIPanel-Common/ExpBackground/CharacterHp").Active(); }
    // A hidden popup counts as no text, so comparing with an empty string checks that nothing is
    // being said.
    std::string Toast() const {
        const engine::Object& popup = manager->UIRoot()->Part("MessagePopup");
        return popup.Active() ? popup.Part<ui::Label>("Label").Text() : "";
    }

    StageInstance* floor;
    GridCell start;
};

TEST_F(Thumb, StrikesWithAShortTapOnly) {
    // A way of 0.05 is 18 pixels. That still counts as a tap after 0.15 seconds, but no longer
    // after 0.25.
    constexpr struct {
        float way, seconds;
        int turns;
    } cases[] = {{0, 0.04f, 1}, {0.05f, 0.15f, 1}, {0.05f, 0.25f, 0}};
    const vec2 place(420, 300);
    for (const auto& [way, seconds, turns] : cases) {
        floor->SetPlayerEngaged(true);  // with nobody to hit, the hero taunts
        const int before = floor->TurnCount();
        Finger::Down(place);
        EXPECT_TRUE(Joystick().Active());
        Finger::MoveTo(place + vec2(0, way * PIXELS));
        // Down and MoveTo are counted as 0.04 seconds of the time, so only the rest is waited for.
        Pass(seconds - 0.04f);
        Finger::Up();
        EXPECT_FALSE(Joystick().Active());
        EXPECT_EQ(floor->TurnCount() - before, turns) << way << " " << seconds;
        EndTurn();
    }

    // A drag is none, even if it ends where it began.
    const GridCell from = hero().Cell();
    const int before = floor->TurnCount();
    Finger::Down(place);
    // 0.08 of 360 is about 29 pixels, more than a tap may stray. Coming back to the start does not
    // turn the drag into a tap again.
    Finger::MoveTo(place + vec2(0, 0.08f * PIXELS));
    Finger::MoveTo(place);
    Finger::Up();
    EndTurn();
    EXPECT_EQ(floor->TurnCount() - before, 1);
    // Straight up on the screen is TOP_RIGHT on the grid, hence one more on both axes.
    EXPECT_EQ(hero().Cell(), (GridCell{from.x + 1, from.y + 1}));
}

TEST_F(Thumb, WalksOnUntilItIsLiftedOrASecondFingerComes) {
    const vec2 place(420, 300);
    Finger::Down(place);
    // Up and to the right in equal parts is 45 degrees, which is RIGHT on the grid: x grows and y
    // stays.
    Finger::MoveTo(place + vec2(60, 60));
    Look("drag");
    Pass(1.5f);
    const int cells = hero().x() - start.x;
    EXPECT_GE(cells, 3);
    EXPECT_EQ(hero().y(), start.y);

    // Finger uses number 1, so number 2 is another finger beside it. Lifting it again must not
    // bring the joystick back, although the first one is still down.
    engine::Input::Current().Touch(2, {800, 400}, true);
    runtime.Frame(0.02f);
    EXPECT_FALSE(Joystick().Active());
    engine::Input::Current().Touch(2, {800, 400}, false);
    // The step under way still ends and is counted, so the turns are read only after it.
    EndTurn();
    const int turns = floor->TurnCount();
    Pass(0.3f);
    EXPECT_EQ(floor->TurnCount(), turns) << "it must come down anew";
    Finger::Up();

    constexpr int STUN = 105;
    Finger::Down(place);
    Finger::MoveTo(place - vec2(60, 60));
    // The abnormality arrives between the drag and the lift. The lift has to let go of the UI all
    // the same.
    hero().AddAbnormality(std::make_shared<Abnormality>(STUN));
    Finger::Up();
    runtime.Frame(0.02f);
    EXPECT_FALSE(EngineHelper::IsOverUI()) << "two fingers may zoom meanwhile";
}

TEST_F(Thumb, TakesOneStepWithAFlick) {
    const vec2 place(420, 300), end = place + vec2(60, 60);
    // The first flick is down and up with no move between, the others are held for a while. None
    // may last long enough for a second step.
    for (const float seconds : {0.f, 0.1f, 0.28f}) {
        const int from = hero().x();
        Finger::Down(place);
        if (seconds > 0) {  // else no frame sees it move
            Finger::MoveTo(end);
            Pass(seconds - 0.04f);
        }
        // A raw touch gives the lift its own place. In the first case this is the only sign that
        // the finger has moved at all.
        engine::Input::Current().Touch(1, end, false);
        // Long enough for a second step to show: a held drag is expected to cover three cells in
        // 1.5 seconds.
        Pass(0.6f);
        EXPECT_EQ(hero().x() - from, 1) << seconds;
    }
}

TEST_F(Thumb, ZoomsInAFightWithoutDoingAnythingElse) {
    AddEnemy(Beside(1));
    // The numbers add up to 3, so FIRST + SECOND - lifted is the other finger: 3 - 1 = 2.
    enum { FIRST = 1, SECOND };
    constexpr struct {
        const char* what;
        Walker::Control control;
        bool aims;
        int lifted;  // before the other
    } cases[] = {{"first", Walker::Control::SMART, false, FIRST},
                 {"second", Walker::Control::SMART, false, SECOND},
                 {"aiming", Walker::Control::SMART, true, FIRST},
                 {"aiming, second", Walker::Control::SMART, true, SECOND},
                 {"pad", Walker::Control::CLASSIC, true, SECOND}};
    const int turns = floor->TurnCount();
    for (const auto& [what, control, aims, lifted] : cases) {
        const Walker thumb(control);
        floor->SetPlayerEngaged(true);
        Pass(0.5f);
        if (aims) TapSkill(1);
        const auto touch = [&](int finger, bool down) {
            // The first finger lands on a free cell and the second on the enemy's, so either one,
            // if taken for a tap, would step or strike and raise the turn count.
            engine::Input::Current().Touch(finger, PlaceOf(Beside(finger == FIRST ? -1 : 1)), down);
            runtime.Frame(0.02f);
        };
        touch(FIRST, true);
        touch(SECOND, true);
        touch(lifted, false);
        touch(FIRST + SECOND - lifted, false);
        Pass(0.1f);
        EXPECT_EQ(floor->TurnCount(), turns) << what;
        EXPECT_EQ(IsAiming(), aims) << what;
        // Ends the aiming, so that the next case starts without it.
        if (aims) Tap(floor->GetSkillButton(0)->Part("Icon/CancelButton"));
    }
}

TEST_F(Thumb, PullsALeverOnceHoweverLongItIsHeld) {
    const Gimmick& lever = *floor->AddGimmick(531, Beside(1).x, Beside(1).y, BOTTOM, 1, false, false);
    for (const auto control : {Walker::Control::SMART, Walker::Control::CLASSIC}) {
        const Walker finger(control);
        finger.Press(*floor, RIGHT);
        int pulls = 0;
        for (int frames = 0; frames < 150; ++frames) {
            // Changes are counted, in either direction. Two pulls would leave the lever as it was,
            // and the second round finds it where the first has left it.
            const bool was = lever.IsIn(Gimmick::States::ACTIVE);
            runtime.Frame(0.02f);
            pulls += lever.IsIn(Gimmick::States::ACTIVE) != was;
        }
        Finger::Up();
        Pass(0.1f);
        EXPECT_EQ(pulls, 1) << static_cast<int>(control);
    }
}

TEST_F(Thumb, HearsWhyADoorStaysShut) {
    constexpr int DOOR = 502;
    ASSERT_TRUE(floor->AddGimmick(DOOR, Beside(1).x, Beside(1).y, RIGHT, 1, false, false));
    const Unit& jelly = *floor->AddUnit({.id = 2101, .x = Beside(-1).x, .y = Beside(-1).y});
    // Here the fight comes from a unit that has engaged the hero, and the door asks for an end to
    // it.
    jelly.AI()->Engage(hero().Id());
    const int turns = floor->TurnCount();
    const Walker finger;
    finger.Press(*floor, RIGHT);
    Pass(1);
    Finger::Up();
    // The words above an actor are found by name: "c" and the actor's id.
    const auto* words = floor->StageUI()->Find<ActorHUDChat>("HUDPanel-Upper/c" + std::to_string(hero().Id()));
    ASSERT_TRUE(words);
    EXPECT_EQ(words->Text(), engine::Localized("NEED_TO_END_FIGHT"));
    EXPECT_EQ(floor->TurnCount(), turns) << "nobody strikes at a door";
}

TEST_F(Thumb, StopsWhenAFightBegins) {
    const vec2 place(420, 300);
    Finger::Down(place);
    Finger::MoveTo(place + vec2(60, 60));
    floor->SetPlayerEngaged(true);
    // Lets a step that has already begun come to its end. Only then may the count stand still,
    // with the finger still down.
    EndTurn();
    const int turns = floor->TurnCount();
    Pass(0.3f);
    EXPECT_EQ(floor->TurnCount(), turns);
    Finger::Up();
}

TEST_F(Thumb, TapsCellsInAFight) {
    Unit& enemy = AddEnemy(Beside(0, 1));
    AddEnemy(Beside(1, 0));
    floor->SetPlayerEngaged(true);
    Pass(0.1f);
    Look("fight");
    const auto isLit = [&](GridCell cell) {
        return floor->CurrentMap()->GetBlockTile(cell.x, cell.y)->IsHighlighting();
    };
    // Neighbours are lit, whether an enemy stands there or not, diagonals included. The hero's own
    // cell and those two steps away are not.
    EXPECT_TRUE(isLit(enemy.Cell()));
    EXPECT_TRUE(isLit(Beside(-1, -1)));
    EXPECT_FALSE(isLit(hero().Cell()));
    EXPECT_FALSE(isLit(Beside(2, 0)));

    TapCell(enemy.Cell());
    Pass(0.04f);
    EXPECT_EQ(hero().State().ActiveStateName(), "SKILL");
    EXPECT_EQ(NameOf(hero().Dir()), "TOP");
    // The lights go out as soon as the blow is under way.
    EXPECT_FALSE(isLit(Beside(-1, -1)));
    EndTurn();

    floor->SetPlayerEngaged(true);
    // Kept before the tap, since Beside counts from the hero and would shift with his step.
    const GridCell free = Beside(-1, -1);
    TapCell(free);
    Look("step");
    EXPECT_EQ(hero().Cell(), free);
}

TEST_F(Thumb, ShootsAtADistantEnemyWithATap) {
    account.AddCharacter({{"character_id", 2}, {"class_type", "ARCHER"}, {"skills", Json::array()}});
    account.SelectCharacter(ActorClass::ARCHER);
    // Entered again after the choice of character, so that hero() is the archer. The range below
    // is asked of him, and the enemies are placed around him.
    EnterTheLanding();
    const int range = SkillFactory::GetDefaultSkillDesc(hero())->GetTargetAreaDistance();
    // The far one stands straight down at the full range of the default skill, the near one right
    // beside the hero, where he is already facing.
    Unit &near = AddEnemy(Beside(1, 0)), &far = AddEnemy(Beside(0, -range));
    floor->SetPlayerEngaged(true);
    Pass(0.1f);
    Look("distant");
    const int turn = floor->TurnCount();
    TapCell(far.Cell());
    EndTurn();
    EXPECT_EQ(floor->TurnCount(), turn + 1);
    EXPECT_LT(far.Hp(), far.MaxHp());
    EXPECT_EQ(near.Hp(), near.MaxHp()) << "a tap anywhere else would have hit this one";
}

TEST_F(Thumb, AimsASkill) {
    Unit& enemy = AddEnemy(Beside(0, 3));
    TapSkill(2);
    Pass(0.1f);
    Look("aim");
    const int turns = floor->TurnCount();
    Finger::Down(PlaceOf(enemy.Cell()));
    Look("aimed");
    // Pressing only aims; the turn is spent when the finger is lifted.
    EXPECT_EQ(floor->TurnCount(), turns);
    Finger::Up();
    EXPECT_EQ(floor->TurnCount(), turns + 1);
    Pass(0.04f);
    EXPECT_EQ(hero().State().ActiveStateName(), "SKILL");
    EXPECT_EQ(hero().UsedSkillList(), std::vector{RUSH});
    EndTurn();
    // The enemy is 3 cells up, and the rush ends on the cell before him, 2 up.
    EXPECT_EQ(hero().Cell(), (GridCell{start.x, start.y + 2}));

    TapSkill(2);
    EXPECT_FALSE(IsAiming()) << "it cools down";
    TapSkill(1);
    EXPECT_TRUE(IsAiming());
    Tap(floor->GetSkillButton(0)->Part("Icon/CancelButton"));
    EXPECT_FALSE(IsAiming());
    EXPECT_EQ(floor->TurnCount(), turns + 1);
}

TEST_F(Thumb, CanCallOffWhatItAims) {
    // One character for each button, from the first on: "x.." means that only the first offers to
    // cancel.
    const auto cancelButtons = [&] {
        std::string shown;
        for (int i = 0; i < 3; ++i) shown += floor->GetSkillButton(i)->Part("Icon/CancelButton").Active() ? 'x' : '.';
        return shown;
    };
    // With the second skill cooling down, the tap on its button must leave the aiming of the first
    // as it is.
    hero().AddSkillCool(*TableManager::Instance().FindSkill(RUSH));
    TapSkill(1);
    TapSkill(2);
    Finger::Down(PlaceOf(Beside(0, 1)));
    EXPECT_EQ(cancelButtons(), "x..") << "the second one cools down";
    Finger::MoveTo(PlaceOf(hero().Cell()));
    Finger::Up();

    // What changes the buttons ends the aiming.
    manager->UpdateRotationSettings(0, true);
    // The two sizes come one after the other, so that each is a real turn of the screen: first
    // upright, then wide again.
    const std::function<void()> changes[] = {
        [] { engine::Screen::Current().Resize(720, 1280); },
        [] { engine::Screen::Current().Resize(1280, 720); },
        [] { EventManager::Instance().DispatchEvent({"SKILL_POPUP_CLOSED"}); },
        [] { const Walker pad(Walker::Control::CLASSIC); },
    };
    for (const auto& change : changes) {
        Pass(0.5f);
        TapSkill(1);
        ASSERT_EQ(cancelButtons(), "x..");
        change();
        Pass(0.5f);
        // The difference of the pointers is the number of the change that failed.
        EXPECT_FALSE(IsAiming()) << &change - changes;
        EXPECT_EQ(cancelButtons(), "...") << &change - changes;
    }
}

TEST_F(Thumb, DoesNothingForAFallenHero) {
    const Walker pad(Walker::Control::CLASSIC);
    const auto offer = [&] { return manager->UIRoot()->Find("ResurrectionPopup(Clone)"); };
    AddEnemy(Beside(1));
    const int turns = floor->TurnCount();
    hero().HPDiff(-hero().Hp());
    // Keeps pressing until the popup comes, for at most 500 rounds. No press may spend a turn,
    // neither before it nor once it is there.
    for (int tries = 0; tries < 500 && !offer(); ++tries) {
        floor->Action();
        // Twice, because a second tap on the same button casts the skill.
        for (int taps = 0; taps < 2; ++taps) floor->GetSkillButton(0)->Host().Send("OnClick");
        Pass(0.02f);
    }
    EXPECT_EQ(floor->TurnCount(), turns);
    EXPECT_FALSE(ActorActionDie::Kill(hero())) << "once is enough";
    Pass(0.5f);
    Tap("ResurrectionPopup(Clone)/Background/ConfirmButton");
    Pass(7);
    EXPECT_FALSE(offer());
    // Once he is up again, the pad has to work, and he starts from the cell where he fell.
    pad.Step(*floor, LEFT);
    EXPECT_EQ(hero().x(), start.x - 1);
}

TEST_F(Thumb, CastsASkillAheadWithASecondTap) {
    AddEnemy(Beside(3));
    TapSkill(2);
    // The second tap casts straight ahead, and the hero still faces right from the start.
    TapSkill(2);
    EXPECT_EQ(hero().State().ActiveStateName(), "SKILL");
    EndTurn();
    EXPECT_EQ(hero().Cell(), (GridCell{start.x + 2, start.y})) << "the rush ends before the enemy";
    // He now stands at start.x + 2, right before the enemy at start.x + 3, so the leap has to land
    // beyond him.
    TapSkill(3);
    TapSkill(3);
    EXPECT_EQ(Toast(), "");
    EndTurn();
    EXPECT_GT(hero().x(), start.x + 3) << "the leap goes over him";
}

TEST_F(Thumb, SeesWhatASecondTapWillHit) {
    constexpr int BOG_ARROW = 22101011;
    account.AddCharacter({{"character_id", 2}, {"class_type", "ARCHER"}, {"skills", Json::array()}});
    account.SelectCharacter(ActorClass::ARCHER);
    // The new bag holds the arrow first and the leap second, so TapSkill(1) shoots the arrow.
    account.Current()->ResetSkillWithSkillSet({BOG_ARROW, LEAP}, 1);
    for (const int i : {0, 1}) account.Current()->EquipSkill(i, i);
    EnterTheLanding();
    Unit &ahead = AddEnemy(Beside(3)), &aside = AddEnemy(Beside(0, 2));
    const auto isRed = [&](const Unit& enemy) {
        return floor->CurrentMap()->GetBlockTile(enemy.x(), enemy.y())->Part("Red").Active();
    };
    // The parent holds the whole second button. Its Rarity part shows whether the button is on the
    // screen.
    const engine::Object& other = *floor->GetSkillButton(1)->Host().Parent();
    EXPECT_TRUE(other.Part("Rarity").ActiveInScene());
    TapSkill(1);
    Look("ahead");
    // The first tap already aims ahead, which is to the right, before any cell has been touched.
    EXPECT_TRUE(isRed(ahead));
    EXPECT_FALSE(other.Part("Rarity").ActiveInScene()) << "the arrow flies far: nothing may cover the cells";
    Finger::Down(PlaceOf(aside.Cell()));
    EXPECT_TRUE(isRed(aside));
    EXPECT_FALSE(isRed(ahead));
    // Lifted on the button, the finger neither casts nor cancels: the aim goes back to straight
    // ahead, and the next tap shoots there.
    Finger::MoveTo(Finger::MiddleOf(floor->GetSkillButton(0)->Host()));  // and thinks better of it
    Finger::Up();
    EXPECT_TRUE(isRed(ahead));
    TapSkill(1);
    EndTurn();
    EXPECT_LT(ahead.Hp(), ahead.MaxHp());
    EXPECT_EQ(aside.Hp(), aside.MaxHp());
}

TEST_F(Thumb, HearsWhyItIsRefused) {
    // Each refusal has to name its reason, put out the lights and end the aiming. The popup is
    // then hidden, so that the next message cannot be mistaken for this one.
    const auto expect = [&](const char* key) {
        EXPECT_EQ(Toast(), engine::Localized(key));
        EXPECT_TRUE(floor->CurrentMap()->HighlightTiles().empty()) << key;
        EXPECT_FALSE(IsAiming()) << key;
        manager->UIRoot()->Part("MessagePopup").SetActive(false);
    };
    const int turns = floor->TurnCount();
    TapSkill(1);
    TapCell(hero().Cell());
    expect("SELECT_TARGET_AREA");
    TapSkill(1);
    // 3 left and 1 up lies in none of the eight directions.
    TapCell(Beside(-3, 1));
    expect("SELECT_TARGET_AREA");
    // Enemies fill all three cells ahead, so the leap finds no room on the cell tapped, nor
    // anywhere in that direction when it is cast ahead.
    for (int distance = 1; distance <= 3; ++distance) AddEnemy(Beside(distance));
    TapSkill(3);
    TapCell(Beside(2));
    expect("SELECT_EMPTY_GRID");
    TapSkill(3);
    TapSkill(3);
    expect("CANNOT_USE_SKILL_DIRECTION");

    constexpr int ROOTS = 201;
    hero().AddAbnormality(std::make_shared<Abnormality>(ROOTS));
    TapSkill(2);
    expect("CANNOT_USE_SKILL_ABNORMAL");
    const vec2 place(420, 300);
    Finger::Down(place);
    Finger::MoveTo(place + vec2(-60, 0));
    expect("CANNOT_MOVE");
    // The drag goes on against the same refusal. The popup was hidden above, so a repeated message
    // would show up here.
    Pass(0.5f);
    EXPECT_TRUE(Joystick().Active()) << "it stays under the finger";
    EXPECT_EQ(Toast(), "") << "once is enough";
    Finger::Up();
    EXPECT_EQ(floor->TurnCount(), turns);
}

TEST_F(Thumb, RushesAndLeapsThroughNoWall) {
    const Map& map = *floor->CurrentMap();
    std::optional<GridCell> behind;  // a wall that is right ahead
    // One number runs through all cells and directions: i % 8 is the direction and i / 8 the cell.
    // For example, 19 is direction 3 on the third cell.
    for (int i = 0; i < 8 * map.Width() * map.Height() && !behind; ++i) {
        const GridCell cell{i / 8 % map.Width(), i / 8 / map.Width()};
        GridCell wall = cell, end = cell;
        wall.Move(static_cast<Direction>(i % 8), 1);
        end.Move(static_cast<Direction>(i % 8), 3);
        // TryAcquireGrid comes last because it takes the cell. It is reached only when there is a
        // wall one step ahead and room for the hero three steps ahead.
        if (!map.IsCollision(wall) || !floor->CanAcquireGrid(hero(), end) || !floor->TryAcquireGrid(hero(), cell))
            continue;
        hero().SetDir(static_cast<Direction>(i % 8));
        behind = end;
    }
    ASSERT_TRUE(behind);
    StandOnCell(hero());
    Pass(1);
    const int turns = floor->TurnCount();
    for (const int skill : {2, 3}) {
        TapSkill(skill);
        Look("skill" + std::to_string(skill));
        EXPECT_TRUE(IsAiming());
        // The cell behind the wall has room for the hero, but it must be neither lit nor accepted.
        EXPECT_FALSE(map.GetBlockTile(behind->x, behind->y)->IsHighlighting());
        TapCell(*behind);
        EXPECT_EQ(Toast(), engine::Localized("SELECT_EMPTY_GRID"));
        // Two taps cast ahead, into the wall, and are refused for the direction instead of the
        // cell.
        TapSkill(skill);
        TapSkill(skill);
        EXPECT_EQ(Toast(), engine::Localized("CANNOT_USE_SKILL_DIRECTION"));
    }
    EXPECT_EQ(floor->TurnCount(), turns);
}

TEST_F(Thumb, WaitsOutRootsThatOutlastTheFight) {
    constexpr int ROOTS = 201;
    hero().AddAbnormality(std::make_shared<Abnormality>(ROOTS));
    const int turns = floor->TurnCount();
    const vec2 place(420, 300);
    // Each round passes a turn with a tap and then tries to step. A refused drag costs nothing, so
    // three rounds make three turns, and the step in the last one is the fourth.
    for (int tries = 0; tries < 5 && hero().Cell() == start; ++tries) {
        Finger::Down(place);
        Finger::Up();
        Pass(3);
        Finger::Down(place);
        Finger::MoveTo(place + vec2(60, 60));
        Finger::Up();
        if (tries == 0) Look("rooted");
        Pass(1);
    }
    EXPECT_EQ(GridCell::GetDistance(hero().Cell(), start, true), 1);
    EXPECT_EQ(floor->TurnCount() - turns, 4) << "three for the roots, and the step";
}

TEST_F(Thumb, StrikesWhomItTapsThoughRootsHoldTheHero) {
    constexpr int ROOTS = 201;
    // The hero faces right, so the first round taps whom he already faces and the second makes him
    // turn. Always striking ahead would fail the second.
    for (const GridCell way : {GridCell{1, 0}, GridCell{0, 1}}) {
        EnterTheLanding();
        Unit &right = AddEnemy(Beside(1, 0)), &above = AddEnemy(Beside(0, 1));
        hero().AddAbnormality(std::make_shared<Abnormality>(ROOTS));
        floor->SetPlayerEngaged(true);
        Pass(0.1f);
        // Enemies stand on both cells, so the direction shows which of them the tap has chosen.
        TapCell(Beside(way.x, way.y));
        EXPECT_EQ(Toast(), "");
        Pass(0.04f);
        EXPECT_EQ(hero().State().ActiveStateName(), "SKILL");
        EXPECT_EQ(NameOf(hero().Dir()), NameOf(hero().GetDirectionTo(way.x ? right : above)));
    }
}

TEST_F(Thumb, BumpsIntoACrystalBoxAndIsAskedFirst) {
    constexpr int BOX = 130000010;
    const GameServerFixture server;
    LogIn(server.Url());
    const int turns = floor->TurnCount();
    const Prop& box = *floor->AddProp({.id = BOX, .x = Beside(1).x, .y = Beside(1).y});
    const auto bumpAndConfirm = [&] {
        const vec2 place(420, 300);
        Finger::Down(place);
        Finger::MoveTo(place + vec2(60, 60));
        // The finger is still down when the question opens, and is lifted only then. That lift
        // must not answer it.
        ASSERT_TRUE(Until([&] { return manager->UIRoot()->Find("CrystalBoxOpenPopup(Clone)"); }));
        Finger::Up();
        Pass(1);
        // A tap beside the question must not close it, or the button below could not be found.
        Finger::Down({40, 360});  // beside the question
        Finger::Up();
        Tap("CrystalBoxOpenPopup(Clone)/Background/ConfirmButton");
        // The outcome is known only when the server has answered, so the requests are waited for
        // first.
        ASSERT_TRUE(Until([] { return !NetworkManager::Instance()->HasRequests(); }));
        Pass(0.4f);
    };
    bumpAndConfirm();
    EXPECT_EQ(Toast(), engine::Localized("INVENTORY_IS_FULL"));
    EXPECT_EQ(box.State().ActiveStateName(), "IDLE");

    // Only the room in the bags differs between the two bumps. The first is refused and leaves the
    // box shut, so it can be bumped again.
    for (const auto& bag : account.ItemBags()) bag->SetMaxSlotNumber(30);
    bumpAndConfirm();
    EXPECT_EQ(box.State().ActiveStateName(), "ACTIVE");
    EXPECT_GT(account.Gold(), 0);
    const engine::Object* contents = manager->UIRoot()->Find("CrystalBoxPopup(Clone)");
    ASSERT_TRUE(contents);
    EXPECT_GT(contents->Part<ui::Widget>("Fade(Clone)/Sprite").Alpha(), 0) << "all else is dim";
    // Neither the bumps nor the answers move the hero or cost a turn.
    EXPECT_EQ(hero().Cell(), start);
    EXPECT_EQ(floor->TurnCount(), turns);
}

// The pad

TEST_F(Thumb, ChoosesTheTargetOfTheButton) {
    // The choice is stored, read again by the settings and then announced by an event to those who
    // are already running.
    engine::Preferences::Current().SetInt("ControlType", 1);
    PlayerSettings::Instance().UpdatePrefs();
    EventManager::Instance().DispatchEvent({OPTION_CHANGED, {{"type", OptionType::CONTROL}, {"value", 1}}});
    Unit &near = AddEnemy(Beside(1)), &chosen = AddEnemy(Beside(0, 3));
    const auto isMarked = [&](const Unit& unit, int effect) {
        // The object of an effect is named by the unit's id, the effect and a 0, and hangs below
        // the unit.
        return unit.Host().FindBelow(std::to_string(unit.Id()) + ";" + std::to_string(effect) + ";0") != nullptr;
    };
    Pass(0.1f);
    TapCell(hero().Cell());
    Finger::Down({5, 5});  // beside the map
    Finger::Up();
    TapCell(chosen.Cell());
    Look("classic");
    EXPECT_TRUE(isMarked(chosen, 136));
    // At 3 cells away the target bears mark 136, and next to the hero 135. The mark follows the
    // distance without another tap.
    EXPECT_TRUE(floor->TryAcquireGrid(chosen, Beside(0, 1)));
    Pass(0.02f);
    EXPECT_FALSE(isMarked(chosen, 136));
    EXPECT_TRUE(isMarked(chosen, 135));
    EXPECT_FALSE(isMarked(near, 135));
    floor->Action();
    Pass(0.04f);
    // The other enemy is just as near and right ahead, so turning to TOP shows that the choice
    // counted.
    EXPECT_EQ(NameOf(hero().Dir()), "TOP");
    EndTurn();

    const int x = hero().x();
    // The pad is turned like the drags: its lower left key walks LEFT, so x gets smaller.
    const auto* key = floor->StageUI()->Part("ControlPanel/ClassicBackground/BottomLeft").GetInChildren<RepeatButton>();
    Finger::Down(Finger::MiddleOf(key->Host()));
    Pass(0.1f);
    Finger::Up();
    EXPECT_LT(hero().x(), x);

    // Without a mark at this point, its absence after the switch would prove nothing.
    ASSERT_TRUE(isMarked(chosen, 135) || isMarked(chosen, 136));
    EventManager::Instance().DispatchEvent({OPTION_CHANGED, {{"type", OptionType::CONTROL}, {"value", 0}}});
    Pass(0.1f);
    EXPECT_FALSE(isMarked(chosen, 135) || isMarked(chosen, 136)) << "the thumb alone has no target";
}

TEST_F(Thumb, LeavesTheSwordAndTheSkillsToTheOther) {
    const Walker pad(Walker::Control::CLASSIC);
    const auto tap = [&](vec2 place) {
        for (const bool held : {true, false}) {
            // The second finger has its own number, so the first can stay on the pad all the
            // while.
            engine::Input::Current().Touch(2, place, held);
            Pass(0.1f);
        }
    };
    Unit &near = AddEnemy(Beside(0, 1)), &far = AddEnemy(Beside(3));
    const engine::Object& controls = floor->StageUI()->Part("ControlPanel");
    Pass(0.1f);
    Finger::Down(Finger::MiddleOf(controls.Part("ClassicBackground/Ring")));
    tap(Finger::MiddleOf(controls.Part("ActionButton")));
    EXPECT_EQ(hero().State().ActiveStateName(), "SKILL");
    EndTurn();
    EXPECT_LT(near.Hp(), near.MaxHp());

    tap(Finger::MiddleOf(floor->GetSkillButton(1)->Host()));
    EXPECT_TRUE(IsAiming());
    tap(PlaceOf(far.Cell()));
    EXPECT_EQ(hero().UsedSkillList(), std::vector{RUSH});
    EndTurn();

    // It has never been lifted, and walks on, until a fight begins.
    for (Unit* enemy : {&near, &far}) floor->ReleaseGrid(*enemy), floor->RemoveUnit(enemy);
    floor->SetPlayerEngaged(false);
    const int y = hero().y();
    // Moves the finger that is still down to another key, without lifting it first.
    pad.Press(*floor, TOP);
    Pass(1.6f);
    EXPECT_GT(hero().y(), y + 1);
    floor->SetPlayerEngaged(true);
    EndTurn();
    EXPECT_TRUE(floor->TryAcquireGrid(hero(), start));  // where there is room to walk
    StandOnCell(hero());
    // The blow spends a turn while the finger still rests on the key. That must not be taken for a
    // new step.
    tap(Finger::MiddleOf(controls.Part("ActionButton")));
    Pass(1);
    EXPECT_EQ(hero().Cell(), start) << "it was there all the while";
    // Only now, when the pad is pressed again, does he step, and just once.
    pad.Press(*floor, RIGHT);
    Pass(0.2f);
    EXPECT_EQ(hero().Cell(), (GridCell{start.x + 1, start.y}));
    Finger::Up();
    EndTurn();

    // It comes down anew while the other is still there.
    const auto pressBeside = [&](const engine::Object& button) {
        const vec2 place = Finger::MiddleOf(button);
        // The second finger goes down first and is lifted while the pad is held, so the two
        // touches overlap.
        engine::Input::Current().Touch(2, place, true);
        Pass(0.1f);
        pad.Press(*floor, RIGHT);
        engine::Input::Current().Touch(2, place, false);
        Pass(0.2f);
        Finger::Up();
        EndTurn();
    };
    for (const bool engaged : {true, false}) floor->SetPlayerEngaged(engaged);
    const int x = hero().x();
    pressBeside(controls.Part("ActionButton"));
    EXPECT_GT(hero().x(), x);
    pressBeside(floor->GetSkillButton(2)->Host());
    EXPECT_TRUE(IsAiming()) << "where the pad was, there are cells now";
}

TEST_F(Thumb, AnswersNoQuestionThatItsStepsHaveOpened) {
    constexpr int WAY_HOME = 100200011;
    const Walker pad(Walker::Control::CLASSIC);
    // Held and released within a fraction of a second, like the quick steps of somebody who keeps
    // tapping the pad.
    const auto tap = [this](vec2 place) {
        Finger::Down(place);
        Pass(0.06f);
        Finger::Up();
        Pass(0.1f);
    };
    const auto answer = [this] { return manager->UIRoot()->Find("AlertPopup(Clone)/Background/CancelButton"); };
    floor->AddProp({.id = WAY_HOME, .x = Beside(0, 1).x, .y = Beside(0, 1).y});
    pad.Press(*floor, TOP);
    Pass(0.1f);
    Finger::Up();
    ASSERT_TRUE(Until(answer));
    const vec2 no = Finger::MiddleOf(*answer());
    // The first four taps follow closely after the step that opened the question, and have to be
    // ignored. After them, two more are enough to close it.
    for (int steps = 0; steps < 4; ++steps) tap(no);
    EXPECT_TRUE(answer()) << "they were meant for the pad";
    for (int taps = 0; taps < 2; ++taps) tap(no);
    EXPECT_FALSE(answer()) << "by now it has been read, however often the player taps";

    // Here the player has opened the question with a key, so the very first tap counts.
    for (const bool held : {true, false}) engine::Input::Current().Press(engine::Key::Escape, held);
    Pass(0.2f);
    ASSERT_TRUE(answer());
    tap(no);
    EXPECT_FALSE(answer()) << "that question was asked for";
    const engine::Object& bag = manager->UIRoot()->Part("InventoryPopup");
    tap(Finger::MiddleOf(floor->StageUI()->Part("UIPanel-Common/inv_bg/InventoryButton")));
    ASSERT_TRUE(bag.Active());
    Pass(0.3f);
    tap(Finger::MiddleOf(bag.Part("Background/CloseButton")));
    EXPECT_FALSE(bag.Active());

    const auto offer = [this] { return manager->UIRoot()->Find("ResurrectionPopup(Clone)/Background/ConfirmButton"); };
    tap(Finger::MiddleOf(floor->StageUI()->Part("UIPanel-Common/inv_bg/InventoryButton")));
    ASSERT_TRUE(bag.Active());
    // The offer comes up over the open bag. As with the steps, the first four taps are ignored and
    // the next two may accept.
    ActorActionDie::Kill(hero());
    ASSERT_TRUE(Until(offer));
    const vec2 up = Finger::MiddleOf(*offer());
    for (int taps = 0; taps < 4; ++taps) tap(up);
    EXPECT_TRUE(offer()) << "they were meant for the bag";
    for (int taps = 0; taps < 2; ++taps) tap(up);
    EXPECT_FALSE(offer());
}

TEST_F(Thumb, TriesAgainAtOnceThoughTheHeroHasFallenMeanwhile) {
    // This question was there before the hero fell, so the offer that follows must not hold up its
    // button.
    ASSERT_TRUE(manager->ShowAlertPopup({.confirmStr = "RETRY", .useBackButton = false}));
    ActorActionDie::Kill(hero());
    ASSERT_TRUE(Until([this] { return manager->UIRoot()->Find("ResurrectionPopup(Clone)"); }));
    Finger::Down(Finger::MiddleOf(manager->UIRoot()->Part("AlertPopup(Clone)/Background/ConfirmButton")));
    Finger::Up();
    EXPECT_FALSE(manager->UIRoot()->Find("AlertPopup(Clone)"));
}

TEST_F(Thumb, StrikesWhereItHasJustAimed) {
    const Walker pad(Walker::Control::CLASSIC);
    AddEnemy(Beside(1));
    Pass(0.1f);
    // Kept before the aiming starts, since the button gives way to the cells during it. The same
    // place first calls off the aiming and then strikes.
    const vec2 sword = Finger::MiddleOf(floor->StageUI()->Part("ControlPanel/ActionButton"));
    const auto tap = [&] { Finger::Down(sword), Finger::Up(); };
    TapSkill(1);
    ASSERT_TRUE(IsAiming());
    tap();  // the sword has made room
    EXPECT_FALSE(IsAiming());
    Pass(0.1f);
    const int turns = floor->TurnCount();
    tap();
    Pass(0.1f);
    EXPECT_EQ(floor->TurnCount(), turns + 1);
}

TEST_F(Thumb, TakesAnUnknownWayToSteerForTheFirst) {
    // Neither number is a way to steer. The joystick under the finger shows that the thumb, which
    // is 0, is used instead.
    for (const int type : {7, -1}) {
        EventManager::Instance().DispatchEvent({OPTION_CHANGED, {{"type", OptionType::CONTROL}, {"value", type}}});
        Finger::Down({420, 300});
        EXPECT_TRUE(Joystick().Active());
        Finger::Up();
    }
}

}  // namespace steering_test
