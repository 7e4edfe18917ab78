/*
 * Checks that Calc first forces, then adjusts, then multiplies, whatever the order of the list: 10
 * forced, plus 5, times 2 is 30.
 */
#include "actors/MethodValue.h"

#include <gtest/gtest.h>

namespace method_value_test {

TEST(MethodValues, CombineWhateverTheirOrder) {
    using enum MethodType;
    // Two ratios of 1.25 make 1.5 and not 1.5625, while 1.2 and 0.5 make 0.6. Of two forced values
    // the first one holds, and halves go to the even neighbour.
    const struct {
        std::vector<MethodValue> list;
        int input, result;
    } cases[] = {
        {{}, 100, 100},
        {{{ADJUST, 5}, {RATIO, 2}, {FORCE, 10}}, 100, 30},
        {{{FORCE, 7}, {FORCE, 9}}, 100, 7},
        {{{RATIO, 1.5f}}, 5, 8},
        {{{RATIO, 1.5f}}, 3, 4},
        {{{ADJUST, -0.5f}}, -2, -2},
        {{{RATIO, 1.25f}, {RATIO, 1.25f}}, 100, 150},
        {{{RATIO, 1.2f}, {RATIO, 0.5f}}, 10, 6},
        {{{RATIO, 1}}, 16'777'217, 16'777'217},
        {{{ADJUST, 0.5f}, {ADJUST, 1.5f}}, 0, 2},  // the larger one first: 1.5 is 2, 2.5 is 2
        {{{MethodType{}, 50}}, 7, 7},
    };
    for (const auto& [list, input, result] : cases) EXPECT_EQ(MethodValue::Calc(list, input), result);
}

}  // namespace method_value_test
