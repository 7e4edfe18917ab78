/*
 * Checks that enums declared through the macros, at namespace scope or inside a class, can be
 * listed by value and converted to names and back.
 */
#include "engine/base/Enum.h"

#include <gtest/gtest.h>

#include <cstdint>

namespace enum_test {

// Counting goes on from the member before, so PLAYER and ENEMY follow NONE as 1 and 2, ahead of
// NEUTRAL.
ENUM(Team, std::uint8_t, NEUTRAL = 3, NONE = 0, PLAYER, ENEMY, LAST = 255)
class Door {
public:
    MEMBER_ENUM(Side, int, LEFT = -1, MIDDLE, RIGHT, EAST = 1)
};

TEST(Enum, MembersStandInTheOrderOfTheirValues) {
    std::string text;
    for (const auto& member : EnumMembers<Team>())
        text += member.name + "=" + std::to_string(static_cast<int>(member.value)) + " ";
    EXPECT_EQ(text, "NONE=0 PLAYER=1 ENEMY=2 NEUTRAL=3 LAST=255 ");
}

TEST(Enum, NamesAndValuesFindEachOther) {
    EXPECT_EQ(EnumName(Door::Side::LEFT), "LEFT");
    EXPECT_EQ(EnumName(Door::Side::EAST), "RIGHT") << "of two names of one value, the first";
    EXPECT_EQ(EnumName(Team(9)), "9");

    auto side = Door::Side::MIDDLE;
    // The lookup heeds upper and lower case, and a failed one leaves the variable unchanged.
    EXPECT_FALSE(EnumFromName("left", side));
    EXPECT_EQ(side, Door::Side::MIDDLE);
    EXPECT_TRUE(EnumFromName("EAST", side));
    EXPECT_EQ(side, Door::Side::RIGHT);
}

}  // namespace enum_test
