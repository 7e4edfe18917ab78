/*
 * Holds the generator to fixed sequences, because a changed draw would change everything seeded
 * from it. The state is shared by all callers, so each test seeds first, and the order and number
 * of draws matter.
 */
#include "core/Well512.h"

#include <gtest/gtest.h>

#include <vector>

namespace well512_test {

TEST(Well512, RepeatsAKnownSequence) {
    Well512::Seed(12345);
    EXPECT_EQ(Well512::Next(), 0xD718F56C);
    EXPECT_EQ(Well512::Next(), 0x3B60DF6C);
    EXPECT_EQ(Well512::Next(), 0xC080CF68);
    // Three draws are done and 96 follow here, so the next check sees the hundredth.
    for (int i = 3; i < 99; ++i) Well512::Next();
    EXPECT_EQ(Well512::Next(), 0xBB877CFC);
}

TEST(Well512, DrawsOncePerRangeAndNeverForAnEmptyOne) {
    Well512::Seed(12345);
    // These calls return the lower bound without using up a draw.
    EXPECT_EQ(Well512::Next(5, 5), 5);
    EXPECT_EQ(Well512::Next(7, 3), 7);
    EXPECT_EQ(Well512::Next(2.f, 2.f), 2.f);
    EXPECT_EQ(Well512::Next(3.f, 1.f), 3.f);
    EXPECT_EQ(Well512::Next(INT32_MIN, INT32_MAX), INT32_MIN) << "too far apart to be counted";

    std::vector<int> drawn;
    for (int i = 0; i < 8; ++i) drawn.push_back(Well512::Next(-3, 4));
    EXPECT_EQ(drawn, (std::vector{3, 2, -3, -2, 0, -1, -1, -1}));

    Well512::Seed(12345);
    EXPECT_EQ(Well512::Next(2.f, 5.f), 2.760455846786499f);
    EXPECT_EQ(Well512::Next01(), 0.20439620316028595f);
    const std::vector list{10, 20, 30};
    EXPECT_EQ(Well512::Pick(list), 10);
}

TEST(Well512, ReachesBothEndsOfARealRange) {
    // Both ends can come up, so callers must not assume a result below 1.
    Well512::Seed(118449);
    EXPECT_EQ(Well512::Next01(), 0.f);
    Well512::Seed(141057);
    EXPECT_EQ(Well512::Next01(), 1.f);
}

}  // namespace well512_test
