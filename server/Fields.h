#pragma once

#include <cstdint>
#include <limits>
#include <stdexcept>
#include <string>
#include <string_view>

#include "engine/base/Json.h"

namespace server {

// What isn't done, and why, for the log. The game is told no more than that it wasn't.
class Refused : public std::runtime_error {
    using runtime_error::runtime_error;
};

// The fields of a request. One that is missing, of another kind or out of its range refuses the whole message. None
// is ever logged with its value: it may be a secret.
class Fields {
public:
    explicit Fields(const Json& object) : _object(object) {}

    int Int(std::string_view name, int from = 0, int to = std::numeric_limits<int>::max()) const {
        return static_cast<int>(Whole(name, from, to));
    }
    std::int64_t Long(std::string_view name) const {
        return Whole(name, std::numeric_limits<std::int64_t>::min(), std::numeric_limits<std::int64_t>::max());
    }
    std::string Text(std::string_view name, int shortest, int longest) const;  // in 16-bit units

private:
    const Json& Field(std::string_view name) const;
    std::int64_t Whole(std::string_view name, std::int64_t from, std::int64_t to) const;

    const Json& _object;
};

}  // namespace server
