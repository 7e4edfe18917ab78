/*
 * Reads fields from JSON replies and checks result, output and log together. The getters return
 * whether the field had the wanted kind and hand the value out through a reference, which they
 * also write when they fail. A captured log shows which failures are reported as errors and which
 * pass silently.
 */
#include "core/JsonHelper.h"

#include <gtest/gtest.h>

#include <nlohmann/json.hpp>

#include "engine/base/Log.h"

namespace json_helper_test {

using engine::log::Level;

TEST(JsonHelper, KindsAreToldApart) {
    engine::log::Capture log;
    struct Case {
        const char* value;
        int integer;  // what each getter leaves behind
        std::int64_t number;
    };
    // The table runs along the limits. -2147483648 is the lowest int, 2147483648 is one too many
    // for an int but fits 64 bits, and 18446744073709551615 exceeds even those. 5.0 is refused
    // because a decimal point makes it another kind, though its value is whole.
    const Case cases[] = {
        {"5", 5, 5},
        {"-2147483648", -2147483648, -2147483648LL},
        {"2147483648", -1, 2147483648LL},
        {"18446744073709551615", -1, -1},
        {"5.0", -1, -1},
        {"\"5\"", -1, -1},
        {"true", -1, -1},
    };
    for (const Case& c : cases) {
        const Json object = Json::parse(std::string("{\"v\":") + c.value + "}");
        // Neither getter yields 77 here, so finding -1 afterwards proves that a failure overwrites
        // the variable.
        int integer = 77;
        std::int64_t number = 77;
        // In the table -1 stands for failure, so it cannot be tried as a proper value.
        EXPECT_EQ(JsonHelper::GetIntField(object, "v", integer), c.integer != -1) << c.value;
        EXPECT_EQ(JsonHelper::GetLongField(object, "v", number), c.number != -1) << c.value;
        EXPECT_EQ(integer, c.integer) << c.value;
        EXPECT_EQ(number, c.number) << c.value;
    }
    EXPECT_TRUE(log.Has(Level::Error, "[v] isn't Integer in {\"v\":5.0}"));
    EXPECT_TRUE(log.Has(Level::Error, "[v] isn't Long in {\"v\":\"5\"}"));
}

TEST(JsonHelper, OnlyATrueFlagIsSuccess) {
    engine::log::Capture log;
    EXPECT_TRUE(JsonHelper::IsSuccess({{"is_success", true}}));
    EXPECT_FALSE(JsonHelper::IsSuccess({{"is_success", false}}));
    EXPECT_FALSE(JsonHelper::IsSuccess(Json::object()));
    EXPECT_FALSE(JsonHelper::IsSuccess(Json::array()));
    EXPECT_TRUE(log.Lines().empty()) << "a missing field is no mistake";
    EXPECT_FALSE(JsonHelper::IsSuccess({{"is_success", 1}}));
    EXPECT_TRUE(log.Has(Level::Error, "[is_success] isn't Boolean in {\"is_success\":1}"));
}

// Whoever reads the log could go on as that player.
TEST(JsonHelper, TheLogDoesNotTellTheNumberOfALogin) {
    engine::log::Capture log;
    bool created;
    // The number 1 is no Boolean, so the getter fails and logs the whole reply. The player's
    // number has to be null in that text while the other fields stay readable.
    JsonHelper::GetBoolField({{"player_instance_id", 4711}, {"created", 1}}, "created", created);
    EXPECT_TRUE(log.Has(Level::Error, R"([created] isn't Boolean in {"player_instance_id":null,"created":1})"));
}

TEST(JsonHelper, ListsAndObjectsPointIntoTheReply) {
    engine::log::Capture log;
    const Json reply = Json::parse(R"({"ids": [1, 2, "x", 4], "bag": {"gold": 3}})");
    const Json* node;
    // The result points into the reply instead of copying, so it is valid only as long as the
    // reply lives.
    EXPECT_TRUE(JsonHelper::GetObjectField(reply, "bag", node));
    EXPECT_EQ(node, &reply["bag"]);
    EXPECT_FALSE(JsonHelper::GetObjectField(reply, "ids", node));
    EXPECT_EQ(node, &reply["ids"]) << "the mismatched node comes out";
    // Here a mismatch gives null, unlike in GetObjectField just above.
    EXPECT_FALSE(JsonHelper::GetArrayField(reply, "bag", node));
    EXPECT_EQ(node, nullptr);

    // The 9 shows that old content is dropped. Reading stops at "x" and keeps what came before it,
    // so 4 is not reached.
    std::vector<int> ids{9};
    EXPECT_FALSE(JsonHelper::GetIntArrayField(reply, "ids", ids));
    EXPECT_EQ(ids, (std::vector{1, 2}));
    // A missing field empties the list too.
    EXPECT_FALSE(JsonHelper::GetIntArrayField(reply, "none", ids));
    EXPECT_TRUE(ids.empty());
}

}  // namespace json_helper_test
