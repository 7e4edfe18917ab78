/*
 * Puts monsters on a small stage, sets them against a target and compares, in words, what their AI
 * decides turn by turn. Make writes a new kind of monster into the tables as XML, with the help of
 * Phase, Set and Deed, and returns the id that AddUnit takes. Fight then engages the unit, and
 * each Think asks for one decision and ends the turn; some tests let the whole stage play with
 * Turn instead. Tests with many cases share one stage, so each case has to give its cell back and
 * remove its unit before the next one starts.
 */
#include "actors/Battle.h"
#include "actors/actions/ActorActionActiveSkill.h"
#include "actors/actions/ActorActionDamage.h"
#include "actors/control/AIInputController.h"
#include "core/StringHelper.h"
#include "data/world/WorldDescriptor.h"

namespace mind_test {

// Monsters of 100 hit points with the skills and the table of a test.
class MindsAnywhere : public Battle {
protected:
    // What its unit is, what it can do, and, as the sets of one phase or as whole phases, what its table says.
    struct Kind {
        // Skills are names from the list in Make, separated by spaces, and their order counts: in
        // "bite spit lick" the tables know spit as skill 2. If sets is filled, it replaces phases.
        std::string skills = "bite", sets = {}, phases = {}, prefab = "slime";
        int awareness = 5;
        bool isStatic = false;
    };
    int Make(const Kind& kind) {
        // Each text goes on inside a skill tag that is still open, so it has to close that tag
        // itself, after its own attributes if it has some, as bite does with basicSkill.
        static const std::map<std::string, std::string> knownSkills{
            {"bite",
             R"(basicSkill="true"><skillAreas><targetArea setId="1"/><hitArea setId="2" hitCondition="2"/></skillAreas>
                        <targeting><target type="ENEMY" atk="1"/></targeting>)"},
            {"spit", R"(><skillAreas><targetArea setId="9"/><hitArea setId="2" hitCondition="2"/></skillAreas>
                        <targeting><target type="ENEMY" atk="1" efAbnormalId="401"/></targeting>)"},
            {"lick", R"(><skillAreas><targetArea setId="2"/><hitArea setId="2"/></skillAreas>
                        <targeting><target type="PLAYER" efHpDiffMethod="2" efHpDiffValue="9"/></targeting>)"},
            {"growl", R"(><skillAreas><targetArea setId="2"/><hitArea setId="2"/></skillAreas>
                        <targeting><target type="PLAYER" efAbnormalId="801"/></targeting>)"},
            {"hop", R"(><skillAreas><targetArea setId="7"/><hitArea setId="2"/></skillAreas>
                        <targeting><target type="ENEMY" atk="1"/></targeting><move moveType="3" speed="16"/>)"}};
        // The same id names the skill set, the level set, the AI table and the monster, so the
        // four rows find each other and the kinds of one test stay apart.
        const std::string id = std::to_string(++lastId);
        std::string skills;
        int number = 0;
        // A name that isn't in the list is left out and uses up no number; an empty text gives a
        // monster without skills.
        for (const std::string_view name : StringHelper::Split(kind.skills, " "))
            if (const auto known = knownSkills.find(std::string(name)); known != knownSkills.end())
                skills += "<skill rarity=\"COMMON\" skillAni=\"_attack_\" id=\"" + std::to_string(++number) +
                          "\" name=\"" + known->first + "\" " + known->second + "</skill>";
        std::string phases = kind.phases;
        // A bare list of sets becomes phase 0.
        if (!kind.sets.empty()) phases = Phase(0, kind.sets);
        TableManager& tables = TableManager::Instance();
        const auto load = [&](const char* table, const std::string& content) {
            EXPECT_TRUE(tables.LoadTable(table, TableAsset("<t>" + content + "</t>")));
        };
        load("monsterSkillData", "<set setId=\"" + id + "\">" + skills + "</set>");
        // With 100 hit points, a number of points is also a percentage. The link to an AI table is
        // written when there are phases; without it the monster decides by its skills alone.
        load("monsterLvSetData", "<set id=\"" + id + "\"><row level=\"1\" hp=\"100\" pAtk=\"10\" accuracy=\"100\"" +
                                     (phases.empty() ? "" : " aiId=\"" + id + "\"") + "/></set>");
        if (!phases.empty())
            load("aiData", "<ai id=\"" + id + "\" aiType=\"" + (kind.isStatic ? "1" : "0") + "\"><battleState>" +
                               phases + "</battleState></ai>");
        load("pcObj", "<m id=\"" + id + "\" name=\"\" prefab=\"" + kind.prefab +
                          "\" width=\"1\" height=\"1\" scale=\"1\" monsterType=\"0\" maxLevel=\"9\" moveSpeed=\"7\" "
                          "AwarenessRange=\"" +
                          std::to_string(kind.awareness) + "\" levelSetId=\"" + id + "\" skillSetId=\"" + id + "\"/>");
        return lastId;
    }
    // The transfers here lead from phase to phase, those given to Set lead from set to set within
    // a phase.
    static std::string Phase(int id, const std::string& sets, const std::string& transfers = "") {
        return "<phase id=\"" + std::to_string(id) + "\"><transferPhase>" + transfers + "</transferPhase><aiSets>" +
               sets + "</aiSets></phase>";
    }
    static std::string Set(int id, const std::string& actions, const std::string& transfers = "",
                           const std::string& attributes = "") {
        return "<set id=\"" + std::to_string(id) + "\" " + attributes + "><transferAiSet>" + transfers +
               "</transferAiSet><actions>" + actions + "</actions></set>";
    }
    // An empty move or skill still writes its tag, but without attributes. Unless told otherwise,
    // the deed aims at an enemy.
    static std::string Deed(const std::string& attributes, const std::string& move, const std::string& skill,
                            const std::string& target = "type=\"ENEMY\"") {
        return "<action " + attributes + "><target " + target + "/><move " + move + "/><useSkill " + skill +
               "/></action>";
    }

    // The turn that is ended here counts already: a transfer after three turns comes in the third
    // Think, not in the fourth.
    static void Fight(Unit& unit, const Actor& target) {
        unit.AI()->Engage(target.Id());
        unit.EndTurn();
    }
    // What it wants to do in this turn, and where to. It takes its cell, but nothing else happens.
    static std::string Think(Unit& unit) {
        const Action action = unit.AI()->ProcessInput();
        // Ended before the answer is looked at, so that a turn without any action counts too for
        // rests and for transfers.
        unit.EndTurn();
        // No action and a wait are different answers: the first means that nothing was found to
        // do, the second that waiting was chosen.
        if (!action) return "nothing";
        if (action->Type() == ActionKind::WAIT) return "waits";
        if (action->Type() == ActionKind::SKILL) {
            const auto& cast = static_cast<const ActorActionActiveSkill&>(*action);
            return cast.Skill()->Desc()._name + " " + cast.TargetCell()->ToString();
        }
        // What is left is taken for a movement. Taking the new cell here lets the text name it,
        // and lets the next Think start from it.
        EXPECT_TRUE(action->PreExecuteAction());
        return (action->Type() == ActionKind::TELEPORT ? "blinks to " : "goes to ") + unit.Cell().ToString();
    }

private:
    int lastId = 9000;
};

// On an open floor.
class Minds : public MindsAnywhere {
protected:
    static constexpr const char* OPEN = "............";

    // Twelve cells wide and seven high, so x goes up to 11 and y up to 6.
    Minds() { Draw({OPEN, OPEN, OPEN, OPEN, OPEN, OPEN, OPEN}); }
};

TEST_F(Minds, NoticeWhoComesNearAndCallTheOthers) {
    Unit& hero = AddHero(0, 3);
    // The hero starts four cells from near, which notices three. The dreamer is just two cells
    // from him, but its range is 0.
    Unit &near = AddUnit(Make({.awareness = 3}), 4, 3), &behind = AddUnit(Make({.awareness = 2}), 6, 3);
    Unit &far = AddUnit(Make({.awareness = 2}), 11, 3), &dreamer = AddUnit(Make({.awareness = 0}), 0, 5);
    const auto fighting = [&] {
        std::string text;
        for (const Unit* unit : {&near, &behind, &far, &dreamer}) text += unit->AI()->IsEngaged() ? "!" : ".";
        return text;
    };
    EXPECT_TRUE(Turn());
    EXPECT_EQ(fighting(), "....") << "four cells are too far";
    // Now near is three cells away and notices him. The one behind is five cells from the hero,
    // more than its own range of 2, so it can know of him through near alone; far stands five
    // cells further on and hears nothing.
    stage.TryAcquireGrid(hero, 1, 3);
    EXPECT_TRUE(Turn());
    EXPECT_EQ(fighting(), "!!..");
    EXPECT_EQ(near.Cell(), (GridCell{4, 3})) << "they act from their next turn on";
    EXPECT_TRUE(Turn());
    EXPECT_EQ(near.Cell(), (GridCell{3, 3}));

    // Brings the hero to the cell beside the dreamer, within reach of his basic skill.
    stage.TryAcquireGrid(hero, 0, 4);
    EXPECT_TRUE(Turn(Skill(hero, *SkillFactory::GetDefaultSkillDesc(hero), dreamer.Cell())));
    EXPECT_EQ(fighting(), "!!.!") << "who never looks out fights when it is hit";
}

TEST_F(Minds, GoForThePlayerWhoIsWithinReach) {
    Unit& hero = AddHero(6, 4);
    Unit& wolf = AddUnit(Make({}), 5, 3);
    AddUnit(Make({}), 4, 2, ActorTeam::PLAYER);  // the first one on the same ring
    // Both targets touch the wolf at a corner, so distance can't decide between them; the hero
    // wins as the one it is engaged with.
    Fight(wolf, hero);
    EXPECT_EQ(Think(wolf), "bite [6, 4]");
    // The hero is three cells away now and a bite reaches one, so the wolf takes the ally beside
    // it rather than walk after him.
    stage.TryAcquireGrid(hero, 8, 4);
    EXPECT_EQ(Think(wolf), "bite [4, 2]");
}

TEST_F(Minds, ChooseTheSkillThatIsWorthMost) {
    Unit& hero = AddHero(1, 3);
    // The unit stands at x = 1 + distance, so from three cells away one step leads to [3, 3]. Bite
    // reaches one cell and spit three. Lick heals: it is worth something at 50 hit points and
    // nothing at 100, where the unit walks up for a bite instead.
    const struct {
        const char* skills;
        int distance, hp;
        const char* deed;
        // The prefab alone can change the deed: from three cells away a slime with a bite walks to
        // [3, 3], while a skeleton_archer bites at that empty cell.
        const char* prefab = "slime";
    } cases[] = {
        {"bite", 1, 100, "bite [1, 3]"},
        {"bite", 3, 100, "goes to [3, 3]"},
        {"bite spit", 3, 100, "spit [1, 3]"},
        {"spit lick", 3, 50, "spit [1, 3]"},  // the first good one
        {"lick spit", 3, 50, "lick [1, 3]"},
        {"lick bite", 3, 100, "goes to [3, 3]"},
        {"growl", 3, 100, "growl [1, 3]"},
        {"spit", 9, 100, "goes to [9, 3]"},  // beyond what it notices, and three cells
        {"", 1, 100, "nothing"},             // who can do nothing waits
        {"", 3, 100, "goes to [3, 3]"},
        {"bite", 3, 100, "bite [3, 3]", "skeleton_archer"},
        {"bite hop", 2, 100, "hop [3, 4]", "skeleton_archer"},
        {"lick", 3, 100, "goes to [3, 3]", "skeleton_archer"},  // without a basic skill
    };
    for (const auto& one : cases) {
        Unit& unit = AddUnit(Make({.skills = one.skills, .prefab = one.prefab}), 1 + one.distance, 3);
        Fight(unit, hero);
        // Set after the unit has joined the fight, so that the decision below is the first one
        // made with these points.
        unit.SetHp(one.hp);
        EXPECT_EQ(Think(unit), one.deed) << one.skills << " at " << one.distance;
        stage.ReleaseGrid(unit);
        stage.RemoveUnit(&unit);
    }
}

TEST_F(Minds, StrikeDownWhatBlocksTheirWayButNotTheirFriends) {
    // A corridor one cell high, so there is no way round the prop at x = 3 or round a friend.
    Draw({"############", "............", "############"});
    Unit& hero = AddHero(1, 1);
    const int kind = Make({});
    Unit &first = AddUnit(kind, 4, 1), &second = AddUnit(kind, 5, 1);
    AddProp(100200111, 3, 1);
    Fight(first, hero);
    EXPECT_EQ(Think(first), "bite [3, 1]");
    // In front of it stands the first monster at [4, 1]. It neither bites its friend nor finds a
    // cell to step to.
    EXPECT_EQ(Think(second), "nothing");
}

// Of their tables

TEST_F(Minds, TakeTheFirstActionThatIsReady) {
    Unit& hero = AddHero(4, 3);
    // The number in turn is a rest, and it runs from the start of the set, too: spit with 2 isn't
    // ready in the first turn, then comes in every second one. Priority makes growl ready at once
    // and puts it before the others, but its rest of 9 keeps it from coming back within six turns.
    // Bite has no rest and fills the gaps.
    const std::string actions = Deed("id=\"1\" turn=\"2\"", "", "condition=\"1\" skillId=\"2\"") +
                                Deed("id=\"2\" turn=\"9\" priority=\"true\"", "", "condition=\"1\" skillId=\"3\"") +
                                Deed("id=\"3\"", "", "condition=\"1\" skillId=\"1\"");
    Unit& unit = AddUnit(Make({.skills = "bite spit growl", .sets = Set(1, actions)}), 5, 3);
    Fight(unit, hero);
    std::string deeds;
    for (int turn = 0; turn < 6; ++turn) deeds += Think(unit).substr(0, 2) + " ";
    EXPECT_EQ(deeds, "gr sp bi sp bi sp ");
}

TEST_F(Minds, WaitWhenTheirTableSaysSo) {
    Unit& hero = AddHero(4, 3);
    // The kind has one skill, so number 7 doesn't exist, whereas -1 asks for no skill on purpose.
    const std::string missing = "condition=\"1\" skillId=\"7\"", none = "skillId=\"-1\"";
    // If no action is ready, as with a rest of 5 in the first turn, an ordinary monster falls back
    // on its own choice and bites, but a static one does nothing. If the action is ready and its
    // skill is missing, it is the static one that waits.
    const struct {
        bool isStatic;
        std::string actions;
        const char* deed;
    } cases[] = {
        {true, Deed("id=\"1\"", "", missing), "waits"},
        {false, Deed("id=\"1\"", "", missing), "nothing"},
        {false, Deed("id=\"1\"", "", none), "waits"},
        {false, Deed("id=\"1\" turn=\"5\"", "", none), "bite [4, 3]"},
        {true, Deed("id=\"1\" turn=\"5\"", "", none), "nothing"},
    };
    for (const auto& one : cases) {
        Unit& unit = AddUnit(Make({.sets = Set(1, one.actions), .isStatic = one.isStatic}), 5, 3);
        Fight(unit, hero);
        EXPECT_EQ(Think(unit), one.deed) << one.actions;
        stage.ReleaseGrid(unit);
        stage.RemoveUnit(&unit);
    }
}

TEST_F(Minds, GoWhereTheirTableWantsThem) {
    Unit& hero = AddHero(8, 3);  // who looks to the top
    // The unit starts at [x, 3], the hero stands at [8, 3]. Most rows with a condition name a cell
    // at conditionValue from him: with a value of 1, conditions 1 and 2 take the two ends of his
    // column, [8, 4] and [8, 2], and condition 3 the near side of his row, [7, 3]. Such a cell is
    // reached by a blink unless it is one step away. Without a condition the unit walks, and a
    // conditionValue of 3 lets it go from four cells to three.
    const struct {
        const char* move;
        int x;
        const char* deed;
    } cases[] = {
        {"type=\"1\"", 4, "goes to [5, 3]"},
        {"type=\"3\"", 6, "goes to [7, 2]"},                                // beside the target
        {"type=\"3\"", 7, "nothing"},                                       // there already
        {"type=\"1\" condition=\"3\" conditionValue=\"2\"", 6, "nothing"},  // and so on foot
        {"type=\"3\" condition=\"1\" conditionValue=\"1\"", 4, "blinks to [8, 4]"},
        {"type=\"3\" condition=\"2\" conditionValue=\"1\"", 4, "blinks to [8, 2]"},
        {"type=\"3\" condition=\"3\" conditionValue=\"1\"", 4, "blinks to [7, 3]"},
        {"type=\"3\" condition=\"3\" conditionValue=\"1\"", 6, "goes to [7, 3]"},  // one step is made on foot
        {"type=\"3\" condition=\"4\" conditionValue=\"1\"", 4, "blinks to [7, 2]"},
        {"type=\"3\" conditionValue=\"3\"", 4, "goes to [5, 3]"},  // three cells away, and near
        {"type=\"3\" condition=\"11\" conditionValue=\"3\"", 7, "goes to [7, 4]"},
        {"type=\"3\" condition=\"11\" conditionValue=\"3\"", 5, "blinks to [5, 6]"},
    };
    for (const auto& one : cases) {
        // The kind has no skills, so skill 1 can't be used and the movement is all that can come
        // of this action.
        const std::string action = Deed("id=\"1\"", one.move, "skillId=\"1\"");
        Unit& unit = AddUnit(Make({.skills = "", .sets = Set(1, action)}), one.x, 3);
        Fight(unit, hero);
        EXPECT_EQ(Think(unit), one.deed) << one.move;
        stage.ReleaseGrid(unit);
        stage.RemoveUnit(&unit);
    }
}

TEST_F(Minds, AimAtThemselvesOrAtAFriend) {
    Unit& hero = AddHero(4, 3);
    AddUnit(Make({}), 5, 4);  // a friend, but not of the rank that is asked for
    // A monster from the game's own tables, of the rank that value="2" asks for.
    const int sergeant = 2103;
    AddUnit(sergeant, 8, 3);
    // PLAYER means the unit itself at [5, 3]. NEUTRAL looks for a friend of the given rank, and if
    // there is none the unit aims at itself. The sergeant is three cells away: spit reaches it,
    // bite doesn't, so the unit steps to [6, 3], towards its friend and away from the hero.
    const struct {
        const char *target, *skill, *deed;
    } cases[] = {
        {R"(type="PLAYER")", R"(condition="1" skillId="3")", "lick [5, 3]"},
        {R"(type="NEUTRAL" value="2")", R"(skillId="2")", "spit [8, 3]"},
        {R"(type="NEUTRAL" value="2")", R"(skillId="1")", "goes to [6, 3]"},  // too far for a bite
        {R"(type="NEUTRAL" value="3")", R"(skillId="3")", "lick [5, 3]"},     // there is no boss
        {R"(type="NEUTRAL" value="3")", R"(skillId="-1")", "waits"},
    };
    for (const auto& one : cases) {
        const std::string action = Deed(R"(id="1")", R"(type="1")", one.skill, one.target);
        Unit& unit = AddUnit(Make({.skills = "bite spit lick", .sets = Set(1, action)}), 5, 3);
        Fight(unit, hero);
        EXPECT_EQ(Think(unit), one.deed) << one.target << " " << one.skill;
        stage.ReleaseGrid(unit);
        stage.RemoveUnit(&unit);
    }
}

// Their tables count cells from the corner of their room, wherever on the floor that is.
TEST_F(MindsAnywhere, WalkToTheirPlaceInTheRoomAndStayThere) {
    const DungeonDescriptor& priory = *TableManager::Instance().World()._dungeons.Find(1101);
    ASSERT_TRUE(map().GenerateRandomMap(stage, priory, 10, 3));
    stage.UseMap();
    const GridCell corner = map().GetBlockWorldGrid(1).value();
    // In a room that starts at [0, 0], cells of the room and cells of the floor would be the same,
    // and the test would prove nothing.
    ASSERT_NE(corner, (GridCell{0, 0}));
    AddHero(corner.x + 4, corner.y + 4);
    // The place is given in cells of the room. The unit starts at 4,6 there, three steps from 7,6.
    const std::string walk = Deed(R"(id="1")", R"(type="1")", R"(skillId="-1")", R"(type="TILE" value="7,6")");
    const std::string arrival = R"(<transfer id="1" type="4" value="7,6" aiSetId="2"/>)";
    Unit& unit = AddUnit(Make({.sets = Set(1, walk, arrival) + Set(2, walk)}), corner.x + 4, corner.y + 6);
    // Ties the unit to the room whose corner was taken above, so that both count from the same
    // cell.
    unit.SetBlockId(1);
    Fight(unit, *stage.Player());
    std::string cells, sets;
    // The third turn ends on the place with set 1 still in force; the arrival is noticed in the
    // fourth, which changes to set 2. That set has the same walk and no transfer, so the unit
    // stays where it is.
    for (int turn = 0; turn < 6; ++turn) {
        ASSERT_TRUE(Turn());
        cells += std::to_string(unit.x() - corner.x);
        sets += std::to_string(unit.AI()->CurrentSet()->Desc._id);
    }
    EXPECT_EQ(cells, "567777");
    EXPECT_EQ(sets, "111222");
}

TEST_F(Minds, StrikeWhereTheirTargetWasWhenTheyTookAim) {
    Unit& hero = AddHero(4, 3);
    // The cell is remembered by the set, through savePosition, and used by the skill of the next
    // set, through loadPosition. The action itself names that next set.
    const std::string aim = Deed(R"(id="1" transferAiSet="2")", "", R"(skillId="-1")");
    const std::string spit = Deed(R"(id="2")", "", R"(skillId="1" loadPosition="true")");
    Unit& unit =
        AddUnit(Make({.skills = "spit", .sets = Set(1, aim, "", R"(savePosition="true")") + Set(2, spit)}), 6, 3);
    Fight(unit, hero);
    EXPECT_EQ(Think(unit), "waits");
    // The hero steps aside between aiming and spitting. Without the remembered cell the spit would
    // go to [4, 4].
    stage.TryAcquireGrid(hero, 4, 4);
    EXPECT_EQ(Think(unit), "spit [4, 3]");
}

TEST_F(Minds, GoFromSetToSetAsTheirTableLeadsThem) {
    Unit& hero = AddHero(4, 3);
    const auto wait = [](const std::string& attributes = "id=\"9\"") {
        return Deed(attributes, "", R"(skillId="-1")");
    };
    // Transfers of type 2 count the turns since their set or phase was entered.
    const auto after = [](int turns, const std::string& whither) {
        return R"(<transfer id="1" type="2" value=")" + std::to_string(turns) + "\" " + whither + "/>";
    };
    // In the first row the rest of 3 is over in the third turn, with the one from Fight; action 4
    // is done then, and the fourth turn changes to set 2. Entering set 1 again starts the rest
    // anew, hence four more turns. In the last row count="1" uses up the way to set 2 after one
    // time, so on the return the second transfer, with targetType 1, leads back there.
    const struct {
        const char* what;
        std::string phases;
        const char* course;  // the set of each turn, from the one in which it notices the hero
    } cases[] = {
        {"an action ends its set",
         Phase(0, Set(1, wait(R"(id="4" turn="3")") + wait(), R"(<transfer id="1" type="7" value="4" aiSetId="2"/>)") +
                      Set(2, wait(), after(1, R"(aiSetId="1")"))),
         "1111211112"},
        {"an action names the next set, and saves the one after that",
         Phase(0, Set(1, wait(R"(id="1" transferAiSet="2" saveAiSetId="3")")) +
                      Set(2, wait(), after(2, R"(targetType="2" aiSetId="0")")) + Set(3, wait())),
         "1122333333"},
        {"a phase goes on with the set that was saved",
         Phase(0, Set(1, wait()) + Set(2, wait()), after(2, R"(phaseId="1" saveAiSetId="2")")) +
             Phase(1, Set(5, wait()), after(1, R"(phaseId="0" nextLoadAiSet="true")")),
         "1152252252"},
        {"back to the set in which the phase was left",
         Phase(0,
               Set(1, wait(), after(1, R"(aiSetId="2" count="1")") + after(1, R"(targetType="1" aiSetId="0")")) +
                   Set(2, wait()),
               after(3, R"(phaseId="1")")) +
             Phase(1, Set(5, wait()), after(1, R"(phaseId="0")")),
         "1225122512"},
    };
    for (const auto& one : cases) {
        Unit& unit = AddUnit(Make({.phases = one.phases}), 5, 3);
        Fight(unit, hero);
        std::string course;
        for (int turn = 0; turn < 10; ++turn) {
            // Read before the unit thinks, so a change made in one turn shows in the digit of the
            // next.
            course += std::to_string(unit.AI()->CurrentSet()->Desc._id);
            Think(unit);
        }
        EXPECT_EQ(course, one.course) << one.what;
        stage.ReleaseGrid(unit);
        stage.RemoveUnit(&unit);
    }
}

TEST_F(Minds, ChangeTheirWaysWhenSomethingHappens) {
    Unit& hero = AddHero(4, 3);
    using Event = std::function<void(Unit&)>;
    // With the turn that Fight has ended, these two make three: enough for a value of 3, too few
    // for 4.
    const Event nothing = [](Unit&) {}, turns = [](Unit&unit) { unit.EndTurn(), unit.EndTurn(); };
    const auto hp = [](int points) { return Event([=](Unit& unit) { unit.SetHp(points); }); };
    const auto hit = [](int points) { return Event([=](Unit& unit) { unit.Damage(points); }); };
    // Uses and blows are counted apart, here for category 5. Two uses and one blow don't meet
    // SKILL_DAMAGE "5;2", two blows do; SKILL_CATEGORY_DAMAGE is met by two uses.
    const auto skills = [](int uses, int blows) {
        return Event([=](Unit& unit) {
            for (int i = 0; i < uses; ++i) unit.AI()->UpdateStateForUseSkill(5);
            for (int i = 0; i < blows; ++i) unit.AI()->UpdateStateForReceiveSkill(5);
        });
    };
    // Takes the hero four cells from the unit, beyond the range of 2.
    const Event leave = [&](Unit&) { stage.TryAcquireGrid(hero, 1, 3); };
    const Event poison = [](Unit& unit) { unit.AddAbnormality(std::make_shared<Abnormality>(401)); };
    // Limits belong to the range: 30 of 100 points meets 0.3 and 31 doesn't, and 20 points of
    // damage meet 20. The pair "0.5;0.2" has a lower end as well, so 19 points are too few for it.
    const struct {
        AITransferType type;
        const char* value;
        Event event;
        bool changes;
    } cases[] = {
        {AITransferType::BELOW_HP_PERCENT, "0.3", hp(30), true},
        {AITransferType::BELOW_HP_PERCENT, "0.3", hp(31), false},
        {AITransferType::BELOW_PLAYER_HP_PERCENT, "0.5;0.2", hp(50), true},
        {AITransferType::BELOW_PLAYER_HP_PERCENT, "0.5;0.2", hp(19), false},
        {AITransferType::TURN, "3", turns, true},
        {AITransferType::TURN, "4", turns, false},
        {AITransferType::ACCUMULATE_DAMAGE, "20", hit(20), true},
        {AITransferType::DAMAGE, "20", hit(19), false},
        {AITransferType::DAMAGE, "20", hit(20), true},
        {AITransferType::SKILL_CATEGORY_DAMAGE, "5;2", skills(2, 0), true},
        {AITransferType::SKILL_DAMAGE, "5;2", skills(2, 1), false},
        {AITransferType::SKILL_DAMAGE, "5;2", skills(0, 2), true},
        {AITransferType::USE_SKILL, "5;2", skills(2, 0), true},
        {AITransferType::KILL_SPAWN_MONSTER, "", nothing, true},  // it is alone
        {AITransferType::TARGET_IN_RANGE, "1", nothing, true},
        {AITransferType::TARGET_IN_RANGE, "0", nothing, false},
        {AITransferType::TARGET_OUT_OF_RANGE, "2", nothing, false},
        {AITransferType::TARGET_OUT_OF_RANGE, "2", leave, true},
        {AITransferType::ABNORMALITY, "4;1", nothing, false},
        {AITransferType::ABNORMALITY, "4;1", poison, true},
    };
    for (const auto& one : cases) {
        // One of the events moves the hero away, so he is put back for each case.
        stage.TryAcquireGrid(hero, 4, 3);
        const std::string transfer = "<transfer id=\"1\" type=\"" + std::to_string(static_cast<int>(one.type)) +
                                     "\" value=\"" + one.value + "\" aiSetId=\"2\"/>";
        const std::string wait = Deed("id=\"1\"", "", "skillId=\"-1\"");
        Unit& unit = AddUnit(Make({.sets = Set(1, wait, transfer) + Set(2, wait)}), 5, 3);
        Fight(unit, hero);
        // Some conditions hold from the beginning, such as a target within one cell. Even so, this
        // check after a blow must leave the unit in set 1; the change belongs to the Think below.
        unit.AI()->CheckAIStateChange(&ActorActionDamage::AI_CHECK_LIST, false);
        ASSERT_EQ(unit.AI()->CurrentSet()->Desc._id, 1);
        one.event(unit);
        Think(unit);
        EXPECT_EQ(unit.AI()->CurrentSet()->Desc._id, one.changes ? 2 : 1) << EnumName(one.type) << " " << one.value;
        stage.ReleaseGrid(unit);
        stage.RemoveUnit(&unit);
    }
}

// A gauge that fills, one great blow, and the same again: as bosses have it.
TEST_F(Minds, ComeBackToThePhaseBefore) {
    Unit& hero = AddHero(4, 3);
    const std::string wait = Deed("id=\"1\"", "", "skillId=\"-1\"");
    // Phase 0 has set 10 and phase 1 has set 11. A targetType of 1 without a phaseId leads back to
    // the phase before.
    const auto phase = [&](int id, const std::string& transfer) {
        return Phase(id, Set(id + 10, wait), "<transfer id=\"1\" type=\"2\" " + transfer + "/>");
    };
    Unit& unit = AddUnit(
        Make({.phases = phase(0, "value=\"3\" phaseId=\"1\" count=\"2\"") + phase(1, "value=\"1\" targetType=\"1\"")}),
        5, 3);
    Fight(unit, hero);
    std::string course;
    // Read after the unit has thought, so a change shows at once. Phase 0 lasts two digits at
    // first, since Fight used up one of its three turns, and three digits after the first return.
    // Its transfer has a count of 2, so from the second return on it stays.
    for (int turn = 0; turn < 12; ++turn) {
        Think(unit);
        course += std::to_string(unit.AI()->CurrentPhase()->Desc._id);
    }
    EXPECT_EQ(course, "001000100000") << "the second time was the last";
}

TEST_F(Minds, OfBossesRestBetweenTheirCallsForHelp) {
    Unit& hero = AddHero(4, 3);
    // The worst blow comes every 15 turns with the first two bosses, in turns 14 and 29, and every
    // 14 with the third. The next call follows right after the second blow.
    const struct {
        int boss;
        const char *call, *worst;
        std::vector<int> calls, worsts;  // in which turns
    } cases[] = {
        {2104, "Choir practice", "The toll", {0, 30}, {14, 29}},
        {2111, "Family dinner", "Belly flop", {0, 30}, {14, 29}},
        {2112, "Light the little ones", "Star of candles", {0, 28}, {13, 27}},
    };
    for (const auto& one : cases) {
        Unit& boss = AddUnit(one.boss, 5, 3);
        Fight(boss, hero);
        // The turns listed above hold for a boss that is down to a third of its hit points.
        boss.SetHp(boss.MaxHp() / 3);
        std::vector<int> calls, worsts;
        for (int turn = 0; turn < 40; ++turn) {
            const std::string deed = Think(boss);
            // Think adds the cell to the name of the skill, so the beginning is compared.
            if (deed.starts_with(one.call)) calls.push_back(turn);
            if (deed.starts_with(one.worst)) worsts.push_back(turn);
        }
        EXPECT_EQ(calls, one.calls) << one.call;
        EXPECT_EQ(worsts, one.worsts) << one.worst;
        stage.ReleaseGrid(boss);
        stage.RemoveUnit(&boss);
    }
}

TEST_F(Minds, OfWispsKeepTheirDistanceWithinSight) {
    Unit& hero = AddHero(5, 3);
    for (const int id : {2107, 2112}) {
        Unit& wisp = AddUnit(id, 6, 3);
        Fight(wisp, hero);
        int beside = 0, farthest = 0;
        for (int turn = 0; turn < 20; ++turn) {
            // The hero stands still and nothing is carried out but the wisp's own steps, so the
            // distances come from its choices alone.
            Think(wisp);
            beside += wisp.GetDistanceTo(&hero) < 2;
            farthest = std::max(farthest, wisp.GetDistanceTo(&hero));
        }
        // It starts beside the hero and may be there after six of the twenty turns at most. It
        // also has to get three cells away at some time, and never further.
        EXPECT_LT(beside, 7) << id;
        EXPECT_EQ(farthest, 3) << id;
        stage.ReleaseGrid(wisp);
        stage.RemoveUnit(&wisp);
    }
}

TEST_F(Minds, LeaveWhatTheirTableGaveThemWithTheFight) {
    AddHero(1, 3);
    // The passives hang on the set, not on the kind, so the unit has them while the set is in
    // force.
    const std::string set =
        Set(1, Deed("id=\"1\"", "", "skillId=\"-1\""), "", "passiveId=\"9001;9006\" effect=\"2008\"");
    Unit& ally = AddUnit(Make({.sets = set}), 5, 3, ActorTeam::PLAYER);
    // The second fight shows that they are given again after they were taken away, and that they
    // don't pile up: two each time, not four.
    for (int fight = 0; fight < 2; ++fight) {
        Unit& enemy = AddUnit(Make({}), 6, 3);
        Fight(ally, enemy);
        EXPECT_EQ(Think(ally), "waits");
        EXPECT_EQ(ally.Passives().size(), 2u);
        stage.ReleaseGrid(enemy);
        stage.RemoveUnit(&enemy);
        // The fight isn't ended by the test. The unit has to find out by itself, while it thinks,
        // that its enemy is gone.
        EXPECT_EQ(Think(ally), "nothing") << "nobody is left";
        EXPECT_FALSE(ally.AI()->IsEngaged());
        EXPECT_TRUE(ally.Passives().empty());
    }
}

TEST_F(Minds, DropWhatIsWrongInTheirTable) {
    Unit& hero = AddHero(4, 3);
    const std::string wait = Deed("id=\"1\"", "", "skillId=\"-1\"");
    // Starts before the tables are loaded, so it doesn't matter whether an error is told at
    // loading or while thinking.
    const engine::log::Capture log;
    // Transfer 4 has a value that is no number, transfer 5 names no set to go to. Both are left
    // out, and the action of the set works on.
    Unit& unit = AddUnit(Make({.sets = Set(1, wait,
                                           "<transfer id=\"4\" type=\"2\" value=\"soon\" aiSetId=\"1\"/>"
                                           "<transfer id=\"5\" type=\"2\" value=\"0\" targetType=\"0\"/>")}),
                         5, 3);
    Fight(unit, hero);
    // The operands may be evaluated in either order, which is harmless as both texts are the same.
    // Thinking twice shows that the errors aren't repeated.
    EXPECT_EQ(Think(unit) + Think(unit), "waitswaits");
    EXPECT_EQ(log.Count(engine::log::Level::Error), 2) << "each is told once";
}

TEST_F(Minds, OfTrapsStrikeOnceEachTimeTheyAreOn) {
    Unit& hero = AddHero(3, 3);
    AddGimmick(511, 3, 3);  // on in every second turn
    std::string course;
    for (int turn = 0; turn < 6; ++turn) {
        // Without this the wound from one turn would still show in the next, and the trap would
        // seem to be on all the time.
        hero.Restore(0);
        EXPECT_TRUE(Turn());
        Pass(0.1f);
        course += hero.Hp() < hero.MaxHp() ? "!" : ".";
        // Keeps an effect that the trap may have left from costing hit points in a turn in which
        // it is off.
        hero.ResetAbnormality();
    }
    EXPECT_EQ(course, ".!.!.!");
}

TEST_F(Minds, HealThemselvesWhileNobodyIsNear) {
    Unit& hero = AddHero(1, 3);
    Unit& champion = AddUnit(11102051, 4, 2, ActorTeam::ENEMY, Direction::LEFT);
    // The champion is engaged, but the hero is three cells away, which leaves it room to heal.
    Fight(champion, hero);
    champion.SetHp(champion.MaxHp() / 2);
    const int before = champion.Hp();
    EXPECT_TRUE(Turn());
    // From 50 of 100 points, this asks for more than 65 after a single turn.
    EXPECT_GT(champion.Hp(), before * 1.3f);
}

}  // namespace mind_test
