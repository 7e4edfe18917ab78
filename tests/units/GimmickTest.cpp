/*
 * Tests how levers, plates, gargoyles, boxes and doors change state, and what that does to the
 * cells and rooms around them. The plate tests load a pattern, play a script of letters and
 * compare a string of zeros and ones with the expected one. The room tests send events through the
 * EventManager, which gimmicks answer according to their block id. The door tests share one floor
 * with a hero in front of a door, and follow who holds its cells, where the hero ends up and what
 * a key opens.
 */
#include "actors/control/AIInputController.h"
#include "core/EventManager.h"
#include "data/world/DungeonFloorBlockDescriptor.h"
#include "stage/play/BlockClearState.h"
#include "units/Things.h"

namespace gimmick_test {

class Mechanisms : public Things {
protected:
    // A room with block id 1, the id that SetRoomPhase addresses, and a single set for its fight,
    // with id 2 and probability 1.
    GridRoom& AddFight() {
        GridRoom& room = map().Rooms().emplace_back();
        room.BlockInstanceId = room.BlockId = 1;
        PlatformingSettingsDescriptor fight;
        fight._sets.emplace_back()._id = 2;
        fight._sets.back()._prob = 1;
        EXPECT_TRUE(room.SetupPlatforming(&stage, &fight, &map().PlatformingBlocks()));
        return room;
    }
};
using States = Gimmick::States;

void Tell(const char* event, std::initializer_list<CustomEvent::Argument> arguments) {
    EventManager::Instance().DispatchEvent({event, arguments});
}
void SetRoomPhase(bool on) { Tell(StageInstance::ROOM_PHASE_CHANGED, {{"blockId", 1}, {"on", on}}); }

// What switches a plate. Each letter of the script is something that happens, and then the plate looks around once:
//   t  a turn starts        h H  the hero steps onto it, and off     b B  so does a box
//   r  a skill reaches it   l L  one lever goes on, and off again    m M  so does another    .  nothing
// `on` tells for each of them whether the plate is on afterwards.
struct Trigger {
    // The name becomes part of the test's name, so it must be letters, digits or underscores. The
    // strings script and on need equal lengths, as Play writes one digit per letter.
    const char *name, *attributes, *script, *on;
};
// GoogleTest finds this by its name and argument type, and prints the name instead of the raw
// bytes of the struct.
void PrintTo(const Trigger& trigger, std::ostream* out) { *out << trigger.name; }

class Plates : public Things, public testing::WithParamInterface<Trigger> {
protected:
    // The pattern is pasted into the open tag of entry 3, so it has to bring the remaining
    // attributes, close that tag itself and then give the two states. Entry 5 is for the levers,
    // which have no trigger of their own and start off.
    std::string Play(const char* pattern) {
        TableManager::Instance().LoadTable(
            "gimmickPatternData",
            TableAsset(std::string("<t> <p id=\"3\" ") + pattern + " <effect skillId=\"0\"/> </p>" +
                       "<p id=\"5\" default=\"inActive\"> <active/> <inActive/> <effect/> </p> </t>"));
        Draw({"......"});
        Unit& hero = AddHero(0, 0);
        Gimmick &plate = AddGimmick(PLATE, 1, 0), &box = AddGimmick(BOX, 2, 0);
        Gimmick* levers[] = {&AddGimmick(LEVER, 3, 0), &AddGimmick(LEVER, 4, 0)};
        std::string on;
        for (const char letter : std::string_view(GetParam().script)) {
            const char what = static_cast<char>(std::tolower(letter));
            // A lower-case letter begins something and its capital undoes it. A dot equals its own
            // lower case but matches no branch below, so it leads straight to the update.
            const bool begins = letter == what;
            if (what == 't') plate.StartTurn();
            if (what == 'r') plate.CountReceivedSkill();
            // The scripts clear the plate of one visitor before the other steps on, as a refused
            // move would fail the test.
            if (what == 'h') EXPECT_TRUE(stage.TryAcquireGrid(hero, begins ? 1 : 0, 0));
            if (what == 'b') EXPECT_TRUE(stage.TryAcquireGrid(box, begins ? 1 : 2, 0));
            if (what == 'l' || what == 'm') levers[what - 'l']->State().SendEvent(begins ? "ACTIVATE" : "DEACTIVATE");
            plate.State().Update();
            on += plate.IsIn(States::ACTIVE) ? '1' : '0';
        }
        return on;
    }
};
std::string NameOf(const testing::TestParamInfo<Trigger>& trigger) { return trigger.param.name; }

using PlatesThatAreOff = Plates;
// TheHero shows how visits count: the box adds nothing, and the value 3 is met by the looks after
// "h", "." and the last "h", so a hero who stays put counts again. With ALL, both levers must be
// on, but with no gimmick to wait for the condition holds at the first look. For levers that are
// off, the value 1 wants both off, while EACH is content with one: after "l" the second lever is
// still off, which gives "1". BlowsAlone goes through the other kinds of event, and none of them
// counts as a hit.
INSTANTIATE_TEST_SUITE_P(
    GoOnBy, PlatesThatAreOff,
    testing::Values(Trigger{"Turns", R"(type="TURN" value="2")", "t.t", "001"},
                    Trigger{"TheHero", R"(type="REACH_PLAYER" value="3")", "bBh.Hh", "000001"},
                    Trigger{"ABox", R"(type="REACH_GIMMICK" value="1")", "hHb", "001"},
                    Trigger{"Anybody", R"(type="REACH_ALL" value="1")", ".h", "01"},
                    Trigger{"Anything", R"(type="REACH_ALL" value="1")", ".b", "01"},
                    Trigger{"AllLeversOn", R"(type="ACTIVE_GIMMICK" condition="3" value="ALL")", ".lm", "001"},
                    Trigger{"ALeverOn", R"(type="ACTIVE_GIMMICK" condition="3" value="EACH")", ".l", "01"},
                    Trigger{"NobodyLeftToWaitFor", R"(type="ACTIVE_GIMMICK" condition="8" value="ALL")", ".", "1"},
                    Trigger{"AllLeversOff", R"(type="INACTIVE_GIMMICK" condition="3" value="1")", "lmLM", "0001"},
                    Trigger{"ALeverOff", R"(type="INACTIVE_GIMMICK" condition="3" value="EACH")", "l", "1"},
                    Trigger{"BlowsAlone", R"(type="HITSKILL" value="1")", "hHbBtr", "000000"}),
    NameOf);
TEST_P(PlatesThatAreOff, GoOn) {
    // The trigger sits on the state to be reached. The other state has none, so nothing switches
    // the plate back.
    const std::string pattern =
        std::string("default=\"inActive\"> <inActive/> <active ") + GetParam().attributes + "/>";
    EXPECT_EQ(Play(pattern.c_str()), GetParam().on);
}

using PlatesThatAreOn = Plates;
// Leaving is counted by looks as well: in "h.H." the value 2 is met by the looks after "H" and the
// last dot, hence "1110". ALeverOff goes off at the first look, because both levers start off.
INSTANTIATE_TEST_SUITE_P(
    GoOffBy, PlatesThatAreOn,
    testing::Values(Trigger{"Turns", R"(type="TURN" value="1")", ".t", "10"},
                    Trigger{"ASkill", R"(type="RECEIVE_SKILL")", ".r", "10"},
                    Trigger{"TheHeroLeaving", R"(type="LEAVE_PLAYER" value="2")", "h.H.", "1110"},
                    Trigger{"TheBoxLeaving", R"(type="LEAVE_GIMMICK" value="1")", "b.B", "110"},
                    Trigger{"AllLeaving", R"(type="LEAVE_ALL" value="1")", "hH", "10"},
                    Trigger{"AllLeversOn", R"(type="ACTIVE_GIMMICK" condition="3" value="ALL")", ".lm", "110"},
                    Trigger{"ALeverOff", R"(type="INACTIVE_GIMMICK" condition="3" value="EACH")", ".", "0"}),
    NameOf);
TEST_P(PlatesThatAreOn, GoOff) {
    const std::string pattern = std::string("default=\"Active\"> <active/> <inActive ") + GetParam().attributes + "/>";
    EXPECT_EQ(Play(pattern.c_str()), GetParam().on);
}

// Each letter is a turn of the hero's: s a strike, c a crushing blow. `on` tells whether the thing is on afterwards.
TEST_F(Mechanisms, AreSwitchedByBlows) {
    constexpr int STRIKE = 10101011, NUTCRACKER = 12103011, GARGOYLE = 512;
    // The lever changes sides with each blow. The gargoyle with value 2 goes on at the second
    // blow, whichever kind it is, and a third leaves it on. With condition 5 the two strikes count
    // for nothing and the crushing blow switches it. In the last case the strike turns it on, it
    // outlasts one empty turn and goes off after the second, hence "1100".
    constexpr struct {
        int id;
        const char *pattern, *blows, *on;
    } cases[] = {
        {LEVER, R"(id="5" default="inActive"> <active/> <inActive/>)", "ssc", "101"},
        {GARGOYLE, R"(id="2" default="inActive"> <active type="HITSKILL" value="2"/> <inActive/>)", "scs", "011"},
        {GARGOYLE, R"(id="2" default="inActive"> <active type="HITSKILL" condition="5" value="1"/> <inActive/>)", "ssc",
         "001"},
        {GARGOYLE, R"(id="2" default="Active"> <active/> <inActive type="HITSKILL" value="2"/>)", "sss", "100"},
        {GARGOYLE,
         R"(id="2" default="inActive"> <active type="HITSKILL" value="1"/> <inActive type="TURN" value="2"/>)", "s...",
         "1100"},
    };
    Draw({"..."});
    Unit& hero = AddHero(0, 0);
    for (const auto& [id, pattern, blows, expected] : cases) {
        // Loaded anew for each case before its thing is added, since four of the cases share
        // pattern id 2.
        TableManager::Instance().LoadTable("gimmickPatternData",
                                           TableAsset(std::string("<t> <p ") + pattern + " <effect/> </p> </t>"));
        Gimmick& thing = AddGimmick(id, 1, 0);
        std::string on;
        for (const char blow : std::string_view(blows)) {
            // A dot passes a turn without a skill, which is how the TURN trigger gets its turns.
            EXPECT_TRUE(Turn(blow == '.' ? nullptr : Skill(hero, blow == 's' ? STRIKE : NUTCRACKER, thing.Cell())));
            on += thing.IsIn(States::ACTIVE) ? '1' : '0';
        }
        EXPECT_EQ(on, expected) << pattern;
        // The next case puts its thing on the same cell, so this one has to give up the cell and
        // leave the stage.
        stage.ReleaseGrid(thing);
        stage.RemoveGimmick(&thing);
    }
}

TEST_F(Mechanisms, GoOnAsOftenAsTheirPatternSays) {
    TableManager::Instance().LoadTable("gimmickPatternData", TableAsset(R"(<t> <p id="3" default="inActive" repeat="1">
        <active type="REACH_PLAYER" value="1"/> <inActive type="LEAVE_PLAYER" value="1"/> <effect/> </p> </t>)"));
    Draw({"..."});
    map().Rooms().emplace_back();
    Unit& hero = AddHero(0, 0);
    Gimmick &free = AddGimmick(PLATE, 1, 0), &inRoom = AddGimmick(PLATE, 2, 0, 1);
    const auto walkOver = [&](Gimmick& plate) {
        std::string states;
        // On, off and on again: the third step would switch the plate a second time if its pattern
        // allowed more than one.
        for (const int x : {plate.x(), 0, plate.x()}) {
            EXPECT_TRUE(stage.TryAcquireGrid(hero, x, 0));
            plate.State().Update();
            states += StateOf(plate) + " ";
        }
        return states;
    };
    EXPECT_EQ(walkOver(free), "ACTIVE IDLE IDLE ");
    EXPECT_EQ(walkOver(inRoom), "PREIDLE PREIDLE PREIDLE ");
    // The phase wakes the plate from PREIDLE to IDLE, and that uses up the one time it has, so the
    // hero's steps no longer turn it on.
    SetRoomPhase(true);
    EXPECT_EQ(walkOver(inRoom), "IDLE IDLE IDLE ") << "to wake up was its only time";
}

TEST_F(Mechanisms, OfARoomTakePartInItsFight) {
    Draw({"........", "........"});
    const GridRoom& room = AddFight();
    AddUnit(2101, 7, 0).SetBlockId(1);
    Gimmick &lever = AddGimmick(LEVER, 0, 0, 1), &door = AddGimmick(DOOR, 2, 1, 1),
            &wall = AddGimmick(CRACKED_WALL, 1, 0, 1);
    door.State().SendEvent("ACTIVATE");
    EXPECT_EQ(StateOf(lever) + StateOf(door), "PREIDLEACTIVE");
    // The same event with another block id must leave both gimmicks as they are.
    Tell(StageInstance::ROOM_PHASE_CHANGED, {{"blockId", 2}, {"on", true}});
    EXPECT_EQ(StateOf(lever) + StateOf(door), "PREIDLEACTIVE") << "that is another room";

    // The flag is set by hand before each phase event, as no fight is played here. While it is
    // true, the phase shuts the door, and an ACTIVATE does not keep it open.
    room.ClearState()->SetStateChange(true);
    SetRoomPhase(true);
    EXPECT_EQ(StateOf(lever) + StateOf(door), "IDLEIDLE");
    door.State().SendEvent("ACTIVATE");
    EXPECT_EQ(StateOf(door), "IDLE") << "it falls shut again";
    room.ClearState()->SetStateChange(false);
    SetRoomPhase(false);
    EXPECT_EQ(StateOf(door), "ACTIVE");
    // Without closeDoor the end of the phase has just opened the door. With it, the same event
    // shuts the door.
    Tell(StageInstance::ROOM_PHASE_CHANGED, {{"blockId", 1}, {"on", false}, {"closeDoor", true}});
    EXPECT_EQ(StateOf(door), "IDLE");

    const auto end = [](const char* how) { Tell(StageInstance::LEVEL_CLEAR, {{"blockId", 1}, {"ClearType", how}}); };
    // A failed level leaves the lever usable, while a cleared one completes it and leaves door and
    // wall idle.
    end("FAIL");
    EXPECT_EQ(StateOf(lever), "IDLE");
    end("CLEAR");
    EXPECT_EQ(StateOf(lever) + StateOf(door) + StateOf(wall), "COMPLETEIDLEIDLE");
    EXPECT_FALSE(lever.CanInteract(nullptr));
}

TEST_F(Mechanisms, AreDeafOnceTheyAreGone) {
    Draw({"..."});
    map().Rooms().emplace_back();
    Gimmick& lever = AddGimmick(LEVER, 1, 0, 1);
    lever.SetAlive(false);
    // The frame takes the dead lever off the stage. A lever that still listened would go from
    // PREIDLE to IDLE at the phase below.
    runtime.Frame(0.02f);
    EXPECT_TRUE(stage.Gimmicks().empty());
    SetRoomPhase(true);
    EXPECT_EQ(StateOf(lever), "PREIDLE");
}

TEST_F(Mechanisms, ArePushedWhereThereIsRoom) {
    Draw({"...#"});
    Unit& hero = AddHero(0, 0);
    Gimmick& box = AddGimmick(BOX, 1, 0);
    ASSERT_TRUE(box.CanInteract(&hero));
    // Taken before the push, because the box owns its new cell at once while its visible place
    // follows later.
    const float start = PlaceOf(box).x;
    box.Move(Direction::RIGHT);
    EXPECT_EQ(box.Cell(), (GridCell{2, 0}));
    // After 0.28 seconds the box has not stirred, after 0.5 it is about half a tile along, and
    // after 0.8 it has arrived.
    Pass(0.28f);
    EXPECT_FLOAT_EQ(PlaceOf(box).x, start) << "it is heavy";
    Pass(0.22f);
    EXPECT_NEAR(PlaceOf(box).x, start + StageInstance::TILE_SIZE / 2, 0.1f);
    Pass(0.3f);
    EXPECT_TRUE(StandsOnItsCell(box));
    EXPECT_FALSE(box.CanInteract(&hero)) << "the wall";
    EXPECT_FALSE(box.IsMovable(Direction::RIGHT));
    EXPECT_TRUE(box.IsMovable(Direction::LEFT));
}

// A door below a room, and the hero in front of it.
class Doors : public Mechanisms {
protected:
    // The door covers the cells (1, 1) to (4, 1). The hero stands at (2, 0), so the way in leads
    // across it to (2, 2).
    Doors() {
        Draw({"......", "......", "#....#", "......"});
        dungeon._type = DungeonDescriptor::DungeonType::DUNGEON;
        AddFight();
        hero = &AddHero(2, 0);
        door = &AddGimmick(DOOR, 1, 1, 1);
    }
    // Who holds the four cells of the door.
    std::string Holders() const {
        std::string holders;
        for (int x = 1; x <= 4; ++x) {
            const Actor* holder = stage.GetActorOnGrid(x, 1);
            // The letter h stands for whoever is not the door, not for the hero in particular.
            holders += !holder ? '.' : holder == door ? 'd' : 'h';
        }
        return holders;
    }
    Unit* hero;
    Gimmick* door;
};

TEST_F(Doors, LetTheHeroIn) {
    EXPECT_EQ(Holders(), "dddd");
    Use(*door, *hero);
    EXPECT_EQ(StateOf(*door), "ACTIVE");
    // The room remembers the cell from which the hero came, not the one where he arrives.
    EXPECT_EQ(map().Rooms()[0].RoomEnterIndex, (GridCell{2, 0}));
    EXPECT_GE(Wait([&] { return IsIdle(*hero); }), 0.5f);
    EXPECT_EQ(hero->Cell(), (GridCell{2, 2}));
    // An open door gives up its two middle cells and keeps the outer ones. Once shut, it holds
    // four again.
    EXPECT_EQ(Holders(), "d..d");
    EXPECT_FALSE(door->CanInteract(hero)) << "it is open";
    door->State().SendEvent("DEACTIVATE");
    EXPECT_EQ(Holders(), "dddd");
    // An engaged enemy bars the way out when it stands in the room with the hero. Outside the
    // closed door it does not count, so the same unit is tried at (0, 0) and then at (3, 3).
    Unit& behindTheWall = AddUnit(2101, 0, 0);
    behindTheWall.AI()->Engage(hero->Id());
    EXPECT_TRUE(door->CanInteract(hero)) << "it can't come";
    EXPECT_TRUE(stage.TryAcquireGrid(behindTheWall, 3, 3));
    EXPECT_FALSE(door->CanInteract(hero)) << "nobody leaves a fight";
}

TEST_F(Doors, LetTheHeroPastWhoeverStandsBehindThem) {
    // The enemy takes the cell where the hero would arrive, so he ends one cell to the side.
    AddUnit(2101, 2, 2);
    Use(*door, *hero);
    EXPECT_GE(Wait([&] { return IsIdle(*hero); }), 0.5f);
    EXPECT_EQ(hero->Cell(), (GridCell{3, 2}));
}

TEST_F(Doors, OfOneRoomNeedOneKey) {
    Gimmick &twin = AddGimmick(DOOR, 1, 3, 1), &other = AddGimmick(DOOR, 1, 2, 1);
    for (Gimmick* locked : {door, &twin, &other}) locked->SetKeyCategory({1});
    // All three doors want the same key category, but this one now belongs to another block, so
    // the key used on the first door must leave it locked.
    other.SetBlockId(2);
    EXPECT_FALSE(door->CanInteract(hero));
    const auto type = ItemDescriptor::ItemType::KEY;
    account.AddItem(ItemBase::CreateItem(70, type, KEY), 2, false);
    ASSERT_TRUE(door->CanInteract(hero));
    Use(*door, *hero);
    EXPECT_EQ(StateOf(*door), "ACTIVE");
    EXPECT_FALSE(door->IsLocked());
    EXPECT_FALSE(twin.IsLocked());
    EXPECT_TRUE(other.IsLocked());
    // Filled in by the call below. Of two keys one is spent, although two doors were unlocked.
    int left = 0;
    account.HasItemLikeServer(KEY, type, 1, left, false);
    EXPECT_EQ(left, 1);
    EXPECT_NE(Logged("dropped_items").find("22001"), std::string::npos);
}

}  // namespace gimmick_test
