/*
 * Checks that engine::NumberText writes floats as plain decimals, with neither exponent nor
 * trailing zeros, even at seven digits.
 */
#include "engine/base/Parse.h"

#include <gtest/gtest.h>

namespace parse_test {

TEST(Parse, NumbersAreShownAsPeopleReadThem) {
    constexpr std::pair<float, const char*> cases[] = {
        {12, "12"}, {0.5f, "0.5"}, {-3, "-3"}, {100'000, "100000"}, {0.57f * 100, "57"}, {1'234'567, "1234567"}};
    for (const auto& [value, text] : cases) EXPECT_EQ(engine::NumberText(value), text);
}

}  // namespace parse_test
