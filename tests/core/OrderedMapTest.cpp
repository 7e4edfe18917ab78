/*
 * Checks a map that finds values by key yet walks them in the order they were added. Fixed
 * examples cover adding, removing and copying, and a long random run compares it step by step with
 * a plain vector of keys.
 */
#include "core/OrderedMap.h"

#include <gmock/gmock.h>

#include <memory>
#include <random>

namespace ordered_map_test {

using testing::ElementsAre;
using testing::Pair;

TEST(OrderedMap, WalksInTheOrderOfInsertion) {
    OrderedMap<std::string, int> map{{"sword", 1}, {"bow", 2}, {"axe", 3}};
    // The refused Add leaves the old value alone: 2 + 10 gives the 12 below.
    EXPECT_THROW(map.Add("bow", 9), DataError);
    map["bow"] += 10;
    // Assigning to an unknown key appends it at the end.
    map["staff"] = 4;
    EXPECT_THAT(map, ElementsAre(Pair("sword", 1), Pair("bow", 12), Pair("axe", 3), Pair("staff", 4)));

    EXPECT_TRUE(map.Remove("bow"));
    EXPECT_FALSE(map.Remove("bow"));
    // A key that returns goes to the end, not to its former place.
    map.Add("bow", 5);
    EXPECT_THAT(map, ElementsAre(Pair("sword", 1), Pair("axe", 3), Pair("staff", 4), Pair("bow", 5)));
    EXPECT_EQ(map.Get("axe"), 3);
    // Get gives an empty value for an absent key, here 0.
    EXPECT_EQ(map.Get("club"), 0);
}

// Against a plain list, over many additions and removals of keys as the tables have them.
TEST(OrderedMap, FindsExactlyWhatIsThere) {
    OrderedMap<int, std::unique_ptr<int>> map;
    std::vector<int> expected;
    // The fixed seed repeats the same run each time.
    std::minstd_rand random(1);
    const int* first = map.Add(-1, std::make_unique<int>(-1)).get();
    // The loop makes only keys from 0 up, so -1 stays in the map throughout.
    const auto* stays = map.Find(-1);
    for (int i = 0; i < 5000; ++i) {
        // With just 300 possible keys, rounds often hit one that is present and remove it. The
        // largest, 299'000'000, still fits an int.
        const int key = static_cast<int>(random() % 300) * 1'000'000;
        const auto at = std::find(expected.begin(), expected.end(), key);
        ASSERT_EQ(map.Has(key), at != expected.end());
        if (at == expected.end()) {
            map.Add(key, std::make_unique<int>(key));
            expected.push_back(key);
        } else {
            ASSERT_EQ(**map.Find(key), key);
            map.Remove(key);
            expected.erase(at);
        }
    }
    // The address from Find must survive all additions and removals of other keys, as callers may
    // hold on to it.
    EXPECT_EQ(map.Find(-1), stays);
    EXPECT_EQ(stays->get(), first);
    // The plain list never held -1, so it has to go before the two are compared.
    map.Remove(-1);
    std::vector<int> walked;
    for (const auto& [key, value] : map) walked.push_back(*value);
    EXPECT_EQ(walked, expected);
}

TEST(OrderedMap, CopiesStandAlone) {
    OrderedMap<int, std::string> map{{1, "one"}, {2, "two"}};
    OrderedMap<int, std::string> copy = map;
    // Clearing the source must leave the copy whole, and the cleared map must take the same key
    // again.
    map.clear();
    EXPECT_FALSE(map.Has(1));
    map.Add(1, "again");
    EXPECT_EQ(copy.Get(1), "one");
    const OrderedMap<int, std::string> moved = std::move(copy);
    EXPECT_EQ(moved.Get(2), "two");
}

}  // namespace ordered_map_test
