#pragma once

#include <cstdint>
#include <limits>
#include <nlohmann/json.hpp>
#include <stdexcept>
#include <string>
#include <string_view>
#include <vector>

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

    bool Has(std::string_view name) const { return _object.contains(name); }
    int Int(std::string_view name, int from = 0, int to = std::numeric_limits<int>::max()) const {
        return static_cast<int>(Whole(name, from, to));
    }
    int IntOr(int missing, std::string_view name) const { return Has(name) ? Int(name) : missing; }
    std::int64_t Long(std::string_view name) const {
        return Whole(name, std::numeric_limits<std::int64_t>::min(), std::numeric_limits<std::int64_t>::max());
    }
    double Real(std::string_view name) const;
    bool Bool(std::string_view name) const;
    // In 16-bit units.
    std::string Text(std::string_view name, int shortest = 0, int longest = std::numeric_limits<int>::max()) const;

    Fields Object(std::string_view name) const;
    std::vector<Fields> Objects(std::string_view name) const;
    std::vector<int> Ints(std::string_view name, std::size_t most, int from = 0) const;
    // So many rows of so many numbers, from -1 on.
    Json Grid(std::string_view name, std::size_t rows, std::size_t columns, int to) const;
    // Whole numbers, or any, by names; only those that are asked for, or whose names are ids themselves.
    Json Numbers(std::string_view name, std::initializer_list<std::string_view> names) const;
    Json NumbersById(std::string_view name, std::size_t most) const;

private:
    const Json& Field(std::string_view name) const;
    const Json& Array(std::string_view name) const;
    std::int64_t Whole(std::string_view name, std::int64_t from, std::int64_t to) const;

    const Json& _object;
};

}  // namespace server
