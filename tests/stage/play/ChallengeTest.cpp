/*
 * Plays through the challenges of a room and checks when they are won, lost or still open. Room
 * writes a small platforming record, loads it as a table and lets the room build its clear state
 * from it; actors then join through Here, and EndTurn counts down and asks for a decision. Two
 * listeners note in told what the stage announces, for the tests to compare. The hero, the room,
 * its state and its actors share block id 1, which ties them together.
 */
#include <gmock/gmock.h>

#include "core/EventManager.h"
#include "data/world/DungeonFloorBlockDescriptor.h"
#include "stage/play/BlockClearState.h"
#include "support/SmallFloor.h"

namespace challenge_test {

using testing::ElementsAre;
using Outcome = BlockConditionState;

// The texts below repeat Tam's id as 1331, so both must change together.
constexpr int SLIME = 2101, TAM = 1331, CRATE = 100200111, CHEST = 100200121, LEVER = 531;

// The whole floor is a room with a challenge.
class Challenges : public SmallFloor {
protected:
    Challenges() {
        dungeon._type = DungeonDescriptor::DungeonType::DUNGEON;
        // Play is asked for level 1 and floor 0, so that floor has to exist before.
        dungeon._levelDict[1]._floors.emplace_back();
        stage.Play(dungeon, 1, 0);
        Draw({"........", "........"});
        AddHero(0, 0).SetBlockId(1);
        EventManager::Instance().AddEventListener(StageInstance::LEVEL_CLEAR, [this](CustomEvent& event) {
            told.push_back(event.Get<std::string>("ClearType") + " " + std::to_string(event.Get<int>("ClearScore")));
        });
        EventManager::Instance().AddEventListener(StageInstance::ROOM_PHASE_CHANGED, [this](CustomEvent& event) {
            told.push_back(event.Get<bool>("on") ? "on" : "off");
        });
    }
    // `terms` is what stands in <clearConditions …>.
    BlockClearState& Room(const std::string& terms, const std::string& others = "") {
        // The terms end up inside the opening tag, so they must close it themselves: the shortest
        // is ">", and conditions may follow it.
        auto challenges = PlatformingDescriptor::Parse(
            "<t><set setId=\"1\">" + others + "<clearConditions score=\"7\" " + terms + "</clearConditions></set></t>");
        TableManager::Instance().LoadTable("platformingData", TableAsset(SaveRecords(challenges)));
        PlatformingSetDescriptor set;
        // The only set on offer, with the id used in the record above, so the choice can't fall on
        // another.
        set._id = 1, set._prob = 1;
        block._platformingList.resize(1);
        block._platformingList[0]._sets = {set};
        map().Rooms().clear();
        GridRoom& room = map().Rooms().emplace_back();
        room.Setup(0, 0, 1, 2);
        room.BlockInstanceId = 1;
        room.SetupDesc(nullptr, nullptr, &block);
        EXPECT_TRUE(room.SetupPlatforming(&stage, &block._platformingList[0]));
        room.ClearState()->SetBlockId(1);
        room.ClearState()->SetStateChange(true);
        return *room.ClearState();
    }
    template <class T>
    T& Here(T& actor) {
        // Puts the actor into the room by block id; the calls that add actors here are given none.
        actor.SetBlockId(1);
        return actor;
    }
    // What the stage does at the end of each turn.
    static void EndTurn(BlockClearState& state) {
        // The turn is taken off before the check, so with three turns the third call already sees
        // 0 left.
        state.SetTurnCount(state.TurnCount() - 1);
        state.CheckClearCondition();
    }

    DungeonFloorBlockDescriptor block;
    std::vector<std::string> told;
};

// What a challenge may ask for, and whether it holds before and after the deed.
struct Deed {
    const char* type;
    int value;
    const char* deed;
    bool before, after;
};
class Demands : public Challenges, public testing::WithParamInterface<Deed> {};
// The SAVE demands and INACTIVEALLGIMMICKS hold until the deed breaks them; the others don't hold
// at first. With two levers, pulling one meets ACTIVEGIMMICK but not ACTIVEALLGIMMICKS. The index
// in the name keeps types that occur twice apart.
INSTANTIATE_TEST_SUITE_P(
    OfARoom, Demands,
    testing::Values(Deed{"SAVEPROP", CRATE, "crate", true, false}, Deed{"SAVEGIMMICK", 3, "levers", true, false},
                    Deed{"DESTROYPROP", CRATE, "crate", false, true}, Deed{"DESTROYGIMMICK", 3, "levers", false, true},
                    Deed{"ACTIVEGIMMICK", 3, "pull", false, true}, Deed{"ACTIVEALLGIMMICKS", 3, "pull", false, false},
                    Deed{"ACTIVEALLGIMMICKS", 3, "pull all", false, true},
                    Deed{"INACTIVEALLGIMMICKS", 3, "pull", true, false}, Deed{"ACTIVETRESSURE", 0, "open", false, true},
                    Deed{"KILLACTOR", TAM, "Tam", false, true}, Deed{"SAVEACTOR", TAM, "Tam", true, false}),
    [](const auto& deed) { return std::string(deed.param.type) + "_" + std::to_string(deed.index); });

TEST_P(Demands, AreMetByDeeds) {
    BlockClearState& state = Room(">");
    Prop &crate = Here(AddProp(CRATE, 1, 0)), &chest = Here(AddProp(CHEST, 2, 0));
    Gimmick* levers[] = {&Here(AddGimmick(LEVER, 3, 0)), &Here(AddGimmick(LEVER, 4, 0))};
    Unit& tam = Here(AddUnit(TAM, 5, 0, ActorTeam::PLAYER));
    ClearConditionDescriptor demand;
    ASSERT_TRUE(EnumFromName(GetParam().type, demand._clearType));
    demand._method = 1;
    demand._value = GetParam().value;
    EXPECT_EQ(state.CheckClearCondition(demand), GetParam().before);

    const std::string_view deed = GetParam().deed;
    if (deed == "crate") stage.RemoveProp(&crate);
    if (deed == "Tam") stage.RemoveUnit(&tam);
    if (deed == "open") chest.State().SendEvent("ACTIVATE");
    if (deed == "levers")
        for (Gimmick* lever : levers) stage.RemoveGimmick(lever);
    // Matches "pull all" as well, which then goes on to the second lever.
    if (deed.starts_with("pull")) levers[0]->State().SendEvent("ACTIVATE");
    if (deed == "pull all") levers[1]->State().SendEvent("ACTIVATE");
    EXPECT_EQ(state.CheckClearCondition(demand), GetParam().after);
}

// How a room with three turns ends, turn after turn. Each letter is something that happens before the turn ends:
//   .  nothing    k  the slime is killed    o  it runs out of the room    t  Tam dies
//   K and T  they still fall when the last turn ends
struct Course {
    const char *name, *terms, *script;
    std::vector<std::string> told;
    Outcome outcome;
};
class Courses : public Challenges, public testing::WithParamInterface<Course> {};
const std::vector<std::string> won = {"CLEAR 7", "off"}, lost = {"FAIL 0", "off"};
// With method 0 the condition alone suffices, so the first turn wins although the slime lives;
// with method 1 the slime must be gone as well. Saving Tam counts as won only when the turns are
// up, but as lost as soon as Tam is gone.
INSTANTIATE_TEST_SUITE_P(
    OfARoom, Courses,
    testing::Values(
        Course{"TurnsRunOut", "turn=\"3\">", "...", lost, Outcome::FAIL},
        Course{"NobodyHurries", ">", "......", {}, Outcome::PLAYING},
        Course{"AllAreDead", "turn=\"3\">", "..k", won, Outcome::CLEAR},
        Course{"TheLastOneFalls", "turn=\"3\">", ".K.", won, Outcome::CLEAR},
        Course{"AllHaveFled", "turn=\"3\">", "o", won, Outcome::CLEAR},
        Course{"OneIsEnough", R"(turn="3"> <a type="DESTROYPROP" method="0" value="1"/>)", ".", won, Outcome::CLEAR},
        Course{"BothAreNeeded", R"(turn="3"> <a type="DESTROYPROP" method="1" value="1"/>)", ".k", won, Outcome::CLEAR},
        Course{"NothingWillDo", R"(turn="3"> <a type="SAVEME" method="2"/>)", "k..", lost, Outcome::FAIL},
        Course{"TamHoldsOut", R"(turn="3"> <a type="SAVEACTOR" method="1" value="1331"/>)", "...", won, Outcome::CLEAR},
        Course{"TamDies", R"(turn="3"> <a type="SAVEACTOR" method="1" value="1331"/>)", ".t", lost, Outcome::FAIL},
        Course{"TamDiesLast", R"(turn="3"> <a type="SAVEACTOR" method="1" value="1331"/>)", "..t", lost, Outcome::FAIL},
        Course{"TamFalls", R"(turn="3"> <a type="SAVEACTOR" method="1" value="1331"/>)", "T", lost, Outcome::FAIL}),
    [](const auto& course) { return std::string(course.param.name); });

TEST_P(Courses, EndOnce) {
    BlockClearState& state = Room(GetParam().terms);
    Unit &slime = Here(AddUnit(SLIME, 4, 0)), &tam = Here(AddUnit(TAM, 5, 0, ActorTeam::PLAYER));
    for (const char letter : std::string_view(GetParam().script)) {
        // Asked before each letter, so a decision that comes too early fails here.
        EXPECT_EQ(state.CurrentBlockCondition(), Outcome::PLAYING);
        if (letter == 'k') stage.RemoveUnit(&slime);
        // The room is 12 cells wide, so column 100 is far outside.
        if (letter == 'o') slime.SetCell(100, 0);
        if (letter == 't') stage.RemoveUnit(&tam);
        // A state event instead of a removal: the slime is still falling when this turn ends, so
        // ".K." is won one turn later.
        if (letter == 'K') slime.State().SendEvent("DEAD");
        if (letter == 'T') tam.State().SendEvent("DEAD");
        EndTurn(state);
    }
    EXPECT_EQ(state.CurrentBlockCondition(), GetParam().outcome);
    EXPECT_EQ(told, GetParam().told);
    if (GetParam().outcome != Outcome::PLAYING) EndTurn(state);
    EXPECT_EQ(told, GetParam().told) << "what is decided stays so";
}

TEST_F(Challenges, WithWavesEndWithTheLastOne) {
    BlockClearState& state = Room(
        R"(> <a type="SPAWN_AND_DESTROY" method="1"/>)",
        R"(<spawnUnit> <a id="1" repeat="1" spawnCondition="2"/> <b id="2" repeat="2" spawnCondition="2"/> </spawnUnit>)");
    GridRoom& room = map().Rooms().front();
    // One spawn of wave 1 and two of wave 2 are due. They are only counted, not made, so the room
    // has no enemies and still must not be won before all three are through.
    for (const int wave : {1, 2, 2}) {
        EndTurn(state);
        EXPECT_EQ(state.CurrentBlockCondition(), Outcome::PLAYING) << wave;
        room.AddSpawnCount(SpawnDescriptor::Type::UNIT, wave);
    }
    Unit& last = Here(AddUnit(SLIME, 4, 0));
    EndTurn(state);
    // All waves are through now, and the living slime alone keeps the room open.
    EXPECT_EQ(state.CurrentBlockCondition(), Outcome::PLAYING);
    stage.RemoveUnit(&last);
    EndTurn(state);
    EXPECT_THAT(told, ElementsAre("CLEAR 7", "off"));
}

}  // namespace challenge_test
