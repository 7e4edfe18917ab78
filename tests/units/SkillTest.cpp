/*
 * Checks which cells an active skill aims at, hits and moves its caster over, and which units it
 * is meant for. The fixture loads hand-written area sets and puts a caster at 5,5; the tests
 * describe a skill in XML, have SkillFactory build it for that caster, and compare its cells as
 * text. In these results TOP raises y and RIGHT raises x. The text keeps order and repeats, so an
 * expectation checks those too. The last test asks the targeting data directly, without building
 * an active skill.
 */
#include "units/Duel.h"

namespace skill_test {

class SkillsInUse : public Duel {
protected:
    SkillsInUse() {
        // Skills pick these sets by id. A hit set is turned with the aim: set 3 says TOP, but a
        // skill aimed at 6,5 from 5,5 strikes 6,5.
        tables.LoadTable("skillAreaData", TableAsset(R"(<t>
            <set id="1"> <a areaType="LINE" dir="TOP" dis="2"/> <a areaType="LINE" dir="RIGHT" dis="1"/> </set>
            <set id="2"> <a areaType="SELF"/> </set>
            <set id="3"> <a areaType="LINE" dir="TOP" dis="1"/> </set>
            <set id="4"> <a areaType="TRIANGLE" dir="TOP" dis="2"/>
                         <a areaType="TRIANGLE" dir="TOP_LEFT" dis="1"/> </set>
            <set id="5"> <a areaType="HALF_SQUARE" dis="1"/> </set>
            <set id="6"> <a areaType="SELF" dis="1"/> </set></t>)"));
        caster = &AddUnit(5, 5, ActorTeam::PLAYER);
    }
    std::shared_ptr<ActiveSkill> Use(const std::string& content, const std::string& attributes = "id=\"1\"") {
        return SkillFactory::GetSkill(*caster, MakeSkill(attributes, content));
    }
    static std::string Text(const Skill::Cells& cells) {
        std::string text;
        for (const GridCell& cell : cells) text += std::to_string(cell.x) + "," + std::to_string(cell.y) + " ";
        return text;
    }
    // The areas of a skill: where it is aimed at, and what it hits.
    static std::string Areas(const char* target, const char* hit) {
        return std::string("<skillAreas> <targetArea ") + target + "/> <hitArea " + hit + "/> </skillAreas>";
    }
    Unit* caster;
};

TEST_F(SkillsInUse, AreAimedAtTheirTargetArea) {
    const auto use = Use(Areas("setId=\"1\"", "setId=\"3\""));
    // NONE takes both lines of set 1, two cells up and one to the right. A direction keeps just
    // the line that points there.
    EXPECT_EQ(Text(use->GetTargetArea(Direction::NONE)), "5,6 5,7 6,5 ");
    EXPECT_EQ(Text(use->GetTargetArea(Direction::RIGHT)), "6,5 ");
    EXPECT_EQ(Text(Use(Areas("setId=\"1\" areaCondition=\"1\"", ""))->GetTargetArea(Direction::TOP)), "5,7 ");
    EXPECT_EQ(Text(Use(Areas("setId=\"1\" areaCondition=\"2\"", ""))->GetTargetArea(Direction::NONE)), "5,7 ");

    // The nearest one in that direction, if there is any.
    EXPECT_EQ(use->GetNearestTargetCell({5, 9}), (GridCell{5, 7}));
    // Nothing in set 1 points left, so the cell comes back as it was given. The default cell needs
    // no area there either: LEFT gives the neighbour 4,5.
    EXPECT_EQ(use->GetNearestTargetCell({1, 5}), (GridCell{1, 5}));
    EXPECT_EQ(use->GetDefaultTargetCell(Direction::LEFT), (GridCell{4, 5}));
}

TEST_F(SkillsInUse, TurnTheirCasterAsLittleAsTheyCan) {
    const auto use = Use(Areas("setId=\"4\"", ""));
    const auto aura = Use(Areas("setId=\"6\"", ""));
    // The facing matters for a tie: 4,7 lies in both triangles, and from LEFT it is 45 degrees to
    // TOP_LEFT but 90 to TOP.
    caster->SetDir(Direction::LEFT);
    EXPECT_EQ(use->GetDir(GridCell{5, 6}), Direction::TOP);
    EXPECT_EQ(use->GetDir(GridCell{4, 7}), Direction::TOP_LEFT);  // which TOP would reach as well
    // A cell out of reach, the caster's own cell and an empty argument leave the facing as it was.
    EXPECT_EQ(use->GetDir(GridCell{9, 9}), Direction::LEFT);
    EXPECT_EQ(use->GetDir(GridCell{5, 5}), Direction::LEFT);
    EXPECT_EQ(use->GetDir({}), Direction::LEFT);
    EXPECT_EQ(aura->GetDir(GridCell{9, 6}), Direction::RIGHT);  // to all sides: straight at it
}

TEST_F(SkillsInUse, HitAllAlongTheirWay) {
    // 10 strikes its own neighbour and is followed by 11, which is followed by 10 again.
    tables.LoadTable("skillData",
                     PackedAsset<SkillDescriptor>(
                         "<t>" + SkillXml(R"(id="10" nextSkill="11")", Areas(R"(setId="1")", R"(setId="3")")) +
                         SkillXml(R"(id="11" nextSkill="10")", Areas(R"(setId="1")", R"(setId="2")")) + "</t>"));
    const std::string line = Areas("setId=\"1\"", "setId=\"3\"");
    const std::string target = Areas("setId=\"1\"", "setId=\"3\" hitCondition=\"2\"");
    constexpr const char *alone = "id=\"1\"", *followed = "id=\"1\" nextSkill=\"11\"";
    // The chain ends where it would repeat itself: skill 1 hits 5,6, then 11 hits the caster's own
    // cell 5,5, then 10 hits 5,6, and 11 is not taken again. After a move that selects its target,
    // the followers count from where the move ends, so 11 hits 5,7 and 10 hits 5,8.
    const struct {
        const char *what, *attributes;
        std::string content;
        GridCell cell;
        const char* hits;
    } cases[] = {
        {"in front of the caster", alone, line, {6, 5}, "6,5 "},
        {"beside the target", alone, target, {6, 5}, "7,5 "},
        {"with what follows, once each", followed, line, {5, 6}, "5,6 5,5 5,6 "},
        {"straight on", alone, line + "<move moveType=\"0\"/>", {5, 7}, "5,6 5,7 "},
        {"step by step", alone, line + "<move moveType=\"3\"/>", {8, 6}, "5,7 5,8 5,9 "},
        {"nothing follows a move without an end", followed, line + "<move moveType=\"0\"/>", {5, 7}, "5,6 5,7 "},
        {"but one that stops at its target",
         followed,
         line + "<move moveType=\"0\" selectMoveTarget=\"true\"/>",
         {5, 7},
         "5,6 5,7 5,7 5,8 "},
        {"a projectile, and where it bursts", alone, line + "<projectile nextSkill=\"11\"/>", {5, 6}, "5,6 5,6 "},
    };
    for (const auto& c : cases)
        EXPECT_EQ(Text(Use(c.content, c.attributes)->GetAllHitArea(c.cell, true)), c.hits) << c.what;

    // Half a ring stays where the caster looks, however it is aimed.
    const auto guard = Use(Areas("setId=\"1\"", "setId=\"5\""));
    // BOTTOM is passed, yet the cells lie beside and above 5,5, because the caster still faces
    // TOP. Its own cell is left out.
    EXPECT_EQ(Text(guard->GetHitArea(Direction::BOTTOM, {}, false)), "4,5 6,5 4,6 5,6 6,6 ");
}

TEST_F(SkillsInUse, MoveTheirCaster) {
    const std::string areas = Areas("setId=\"1\"", "");
    // The flag chooses between the whole way and its last cell. The cell given decides the way,
    // not TOP.
    EXPECT_EQ(Text(Use(areas + "<move moveType=\"1\"/>")->GetMoveArea(Direction::TOP, GridCell{7, 6}, true)),
              "6,6 7,6 ");
    EXPECT_EQ(Text(Use(areas + "<move moveType=\"1\"/>")->GetMoveArea(Direction::TOP, GridCell{7, 6}, false)), "7,6 ");
    // Without a cell the move goes two cells, as far as the TOP line of set 1, although its RIGHT
    // line has one. A setId on the move itself takes precedence, so set 3 allows one cell.
    EXPECT_EQ(Text(Use(areas + "<move moveType=\"0\"/>")->GetMoveArea(Direction::RIGHT, {}, true)), "6,5 7,5 ");
    EXPECT_EQ(Text(Use(areas + "<move moveType=\"0\" setId=\"3\"/>")->GetMoveArea(Direction::LEFT, {}, true)), "4,5 ");
    EXPECT_EQ(Text(Use(areas)->GetMoveArea(Direction::LEFT, {}, true)), "");

    // The capture has to exist before the call whose message it should catch.
    const engine::log::Capture log;
    EXPECT_EQ(Text(Use("<move/>", "id=\"9\"")->GetMoveArea(Direction::LEFT, {}, true)), "");
    EXPECT_EQ(log.Lines().back().text, "Not contain TargetAreaSetId 0 SkillId 9");
}

TEST_F(SkillsInUse, KnowWhomTheyAreMeantFor) {
    Unit& ally = AddUnit(1, 1, ActorTeam::PLAYER);
    Unit& enemy = AddUnit(2, 1, ActorTeam::ENEMY);
    Unit& neutral = AddUnit(3, 1, ActorTeam::NEUTRAL);
    const struct {
        // One digit for each unit, in the order in which the loop below asks them.
        const char *entry, *targets;  // caster, ally, enemy, neutral
    } cases[] = {
        {R"(type="PLAYER")", "1000"},
        {R"(type="NEUTRAL")", "0100"},
        {R"(type="ENEMY")", "0011"},
        {R"(type="TILE")", "0000"},
        {R"(type="LOCAL_PLAYER")", "0000"},
        {R"(type="ENEMY" typeMethod="1" typeValue="0")", "0011"},
        {R"(type="ENEMY" typeMethod="1" typeValue="3")", "0000"},
        {R"(type="ENEMY" typeMethod="2" typeValue="5")", "0011"},
        {R"(type="ENEMY" typeMethod="3" typeValue="5")", "0000"},
        {R"(type="ENEMY" typeMethod="4")", "0000"},
    };
    for (const auto& c : cases) {
        // This refers into the descriptor that MakeSkill returns, so it must not be used once that
        // descriptor is gone.
        const TargetData& data =
            MakeSkill("", std::string("<targeting> <t ") + c.entry + "/> </targeting>")._targeting[0];
        std::string targets;
        for (const Unit* unit : {caster, &ally, &enemy, &neutral})
            targets += data.IsSkillTarget(*caster, *unit) ? '1' : '0';
        EXPECT_EQ(targets, c.targets) << c.entry;
    }
}

}  // namespace skill_test
