/*
 * Compares the grid cells that SkillAreaDescriptor gives for each shape, and their order, with
 * pictures made of text. A test hands Drawing a callable from direction to cells; Drawing calls it
 * for the eight directions and joins the pictures side by side. The callables have to start from
 * Drawing::basis, since the pictures are measured from that cell. The last two tests do without
 * pictures and look at a missing direction and at sets read from XML.
 */
#include "data/battle/SkillAreaDescriptor.h"

#include <gtest/gtest.h>

#include "core/DataError.h"

namespace skill_area_test {

using Area = SkillAreaDescriptor;

// What a skill covers, drawn for the eight directions clockwise from the top: '#' is the caster, the cells are numbered
// in their order, from 1 to 9 and then from a.
class Drawing {
public:
    Drawing(int width, int height, int margin) : _width(width), _height(height), _margin(margin) {}

    // The result begins with a line feed and ends without one, which makes it equal to the raw
    // strings below, whose first row stands on a line of its own.
    template <class Generate>
    std::string operator()(Generate generate) const {
        std::vector<std::string> lines(_height + 2 * _margin);
        for (int direction = 0; direction < 8; ++direction) {
            const auto picture = Draw(generate(static_cast<Direction>(direction)));
            for (std::size_t y = 0; y < lines.size(); ++y) lines[y] += (direction ? "  " : "") + picture[y];
        }
        std::string text;
        for (const std::string& line : lines) text += "\n" + line;
        return text;
    }
    static constexpr GridCell basis{7, -3};

private:
    std::vector<std::string> Draw(const Area::Cells& cells) const {
        std::vector<std::string> picture(_height + 2 * _margin, std::string(_width + 2 * _margin, '.'));
        // Rows count downwards while y grows upwards: with a height of 2 and a margin of 1, basis
        // lands in row 2 - 1 + 1 = 2, column 1. Both at() calls throw for a cell outside the
        // margin, because a negative index becomes a huge unsigned one, so the margin must be wide
        // enough for the shape.
        const auto at = [&](const GridCell& cell) -> char& {
            return picture.at(_height - 1 + _margin - (cell.y - basis.y)).at(cell.x - basis.x + _margin);
        };
        for (const GridCell& cell : Area::GetSelf(basis, _width, _height)) at(cell) = '#';
        for (std::size_t i = 0; i < cells.size(); ++i) {
            // A cell that is already taken, by the caster or by an earlier cell, becomes '!',
            // which reveals overlaps and repeats. There are 35 marks, so i may go up to 34.
            at(cells[i]) = at(cells[i]) == '.' ? "123456789abcdefghijklmnopqrstuvwxyz"[i] : '!';
        }
        return picture;
    }
    int _width, _height, _margin;
};

TEST(SkillArea, ALineIsTheSideThatFacesTheDirection) {
    const auto line = [](int distance, int width, int height, bool leftOnly, bool rightOnly) {
        return [=](Direction direction) {
            return Area::GetLinear(Drawing::basis, direction, distance, width, height, leftOnly, rightOnly);
        };
    };
    const Drawing large(3, 2, 1);
    // A diagonal takes the corner first and then both sides by turns: towards the top right, 2 and
    // 4 lie above the caster, 3 and 5 beside it.
    EXPECT_EQ(large(line(1, 3, 2, false, false)), R"(
.123.  ..421  .....  .....  .....  .....  .....  124..
.###.  .###3  .###2  .###5  .###.  5###.  2###.  3###.
.###.  .###5  .###1  .###3  .###.  3###.  1###.  5###.
.....  .....  .....  ..421  .123.  124..  .....  .....)");
    // Left is meant as seen when facing the direction: downwards, it is the right of the picture.
    // The middle of three cells and the corner of a diagonal belong to neither half, so even both
    // flags together leave them out.
    EXPECT_EQ(large(line(1, 3, 2, true, false)), R"(
.1...  ..21.  .....  .....  .....  .....  .....  .....
.###.  .###.  .###1  .###2  .###.  .###.  .###.  1###.
.###.  .###.  .###.  .###1  .###.  .###.  1###.  2###.
.....  .....  .....  .....  ...1.  .12..  .....  .....)");
    EXPECT_EQ(large(line(1, 3, 2, false, true)), R"(
...1.  .....  .....  .....  .....  .....  .....  .12..
.###.  .###1  .###.  .###.  .###.  2###.  1###.  .###.
.###.  .###2  .###1  .###.  .###.  1###.  .###.  .###.
.....  .....  .....  ..21.  .1...  .....  .....  .....)");
    EXPECT_EQ(large(line(1, 3, 2, true, true)), R"(
.1.2.  ..31.  .....  .....  .....  .....  .....  .13..
.###.  .###2  .###2  .###4  .###.  4###.  2###.  2###.
.###.  .###4  .###1  .###2  .###.  2###.  1###.  4###.
.....  .....  .....  ..31.  .1.2.  .13..  .....  .....)");
    // One cell has no sides to choose from.
    EXPECT_EQ(Drawing(1, 1, 2)(line(2, 1, 1, true, false)), R"(
..1..  ....1  .....  .....  .....  .....  .....  1....
.....  .....  .....  .....  .....  .....  .....  .....
..#..  ..#..  ..#.1  ..#..  ..#..  ..#..  1.#..  ..#..
.....  .....  .....  .....  .....  .....  .....  .....
.....  .....  .....  ....1  ..1..  1....  .....  .....)");
}

TEST(SkillArea, AMultilineIsACellLongerAtEachEnd) {
    // For a caster of 2 by 1 the side towards the top has 2 + 2 = 4 cells, the one to the right 1
    // + 2 = 3.
    const auto multiline = [](Direction direction) { return Area::GetMultiline(Drawing::basis, direction, 2, 2, 1); };
    EXPECT_EQ(Drawing(2, 1, 2)(multiline), R"(
.1234.  ...321  ......  ......  ......  ......  ......  123...
......  .....4  .....3  ......  ......  ......  3.....  4.....
..##..  ..##..  ..##.2  ..##..  ..##..  ..##..  2.##..  ..##..
......  ......  .....1  .....4  ......  4.....  1.....  ......
......  ......  ......  ...321  .1234.  123...  ......  ......)");
}

TEST(SkillArea, ATriangleOpensAwayFromTheCaster) {
    // Straight ahead, the row at distance n has 2n - 1 cells, here 1 and 3. Diagonally there are
    // columns of 3, 2 and 1 cells, with the right angle at the caster's corner.
    const auto triangle = [](Direction direction) { return Area::GetTriangle(Drawing::basis, direction, 2); };
    EXPECT_EQ(Drawing(1, 1, 3)(triangle), R"(
.......  ....1..  .......  .......  .......  .......  .......  ..1....
..234..  ....24.  .......  .......  .......  .......  .......  .42....
...1...  ....356  .....4.  .......  .......  .......  .4.....  653....
...#...  ...#...  ...#13.  ...#...  ...#...  ...#...  .31#...  ...#...
.......  .......  .....2.  ....356  ...1...  653....  .2.....  .......
.......  .......  .......  ....24.  ..234..  .42....  .......  .......
.......  .......  .......  ....1..  .......  ..1....  .......  .......)");
}

TEST(SkillArea, AHalfSquareIsTheOutlineBeforeTheCaster) {
    // The arms reach back to the caster's rear edge: towards the top that is 6 cells ahead and 2
    // on each side. A diagonal has two full sides with a common corner, 5 + 6 - 1 = 10 cells.
    const auto half = [](Direction direction) { return Area::GetHalfSquare(Drawing::basis, direction, 2, 2, 1); };
    EXPECT_EQ(Drawing(2, 1, 2)(half), R"(
56789a  56789a  ..89ab  .....a  ......  a.....  89ab..  56789a
3....4  .....4  .....7  .....9  ......  9.....  7.....  4.....
1.##.2  ..##.3  ..##.6  ..##.8  9.##.a  8.##..  6.##..  3.##..
......  .....2  .....5  .....7  7....8  7.....  5.....  2.....
......  .....1  ..1234  123456  123456  123456  1234..  1.....)");
}

TEST(SkillArea, WithoutADirectionThereAreNoCells) {
    const GridCell basis;
    EXPECT_TRUE(Area::GetLinear(basis, Direction::NONE, 1, 2, 2, false, false).empty());
    EXPECT_TRUE(Area::GetMultiline(basis, Direction::NONE, 1, 2, 2).empty());
    EXPECT_TRUE(Area::GetTriangle(basis, Direction::NONE, 1).empty());
    EXPECT_TRUE(Area::GetHalfSquare(basis, Direction::NONE, 1, 2, 2).empty());
}

TEST(SkillArea, SetsKeepTheirShapesInOrder) {
    // The unknown areaType CIRCLE and the missing dir are read as NONE rather than refused, and
    // set 8 counts although it is empty. A repeated set id, however, throws.
    const auto sets = Area::Parse(R"(<skillAreaData>
        <set id="7"><shape id="7" areaType="LINE" dir="TOP" dis="3" leftOnly="true"/><shape areaType="CIRCLE"/></set>
        <set id="8"/>
    </skillAreaData>)");
    ASSERT_EQ(sets.size(), 2u);
    ASSERT_EQ(sets.Get(7).size(), 2u);
    const Area line = sets.Get(7)[0], unknown = sets.Get(7)[1];
    EXPECT_TRUE(line._areaType == Area::AreaType::LINE && line._dir == Direction::TOP && line._leftOnly);
    EXPECT_EQ(line._dis, 3);
    EXPECT_TRUE(unknown._areaType == Area::AreaType::NONE && unknown._dir == Direction::NONE);
    EXPECT_THROW(Area::Parse(R"(<skillAreaData><set id="1"/><set id="1"/></skillAreaData>)"), DataError);
}

}  // namespace skill_area_test
