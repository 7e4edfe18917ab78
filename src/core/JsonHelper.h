#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "engine/base/Json.h"

// Fields of server replies and stage set-ups. Each getter answers whether it read the field, and gives the default when
// not. A missing field is nothing special; one of the wrong kind is logged with the whole object. Whole numbers of up
// to 32 bits are Integers, larger ones Longs; 5.0 is neither.
class JsonHelper {
public:
    // Of a text from outside: discarded when it is no JSON, or nested deeper than anybody could walk.
    static Json Parse(std::string_view text);

    static bool IsSuccess(const Json& reply);  // the flag "is_success" that every reply carries

    // The account's own values start at 0, not at -1: its readers pass that as the fallback.
    static bool GetBoolField(const Json& object, std::string_view name, bool& out);
    static bool GetIntField(const Json& object, std::string_view name, int& out, int fallback = -1);
    static bool GetLongField(const Json& object, std::string_view name, std::int64_t& out, std::int64_t fallback = -1);
    static bool GetStringField(const Json& object, std::string_view name, std::string& out);

    // These point into the object; none when there is no such field.
    static bool GetField(const Json& object, std::string_view name, const Json*& out);
    static bool GetArrayField(const Json& object, std::string_view name, const Json*& out);
    static bool GetObjectField(const Json& object, std::string_view name,
                               const Json*& out);  // another kind comes out too

    // Ends at the first element that is no Integer, keeping those before it.
    static bool GetIntArrayField(const Json& object, std::string_view name, std::vector<int>& out);
};
