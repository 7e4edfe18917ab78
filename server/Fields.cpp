/*
 * Reads typed values out of one JSON object of a request and throws Refused at the first that
 * doesn't fit, with the field's name but not its value. The readers look a field up through Field,
 * directly or by way of Array, Object or Whole, and then check its kind and range. A Fields keeps
 * only a reference, as do those that Object and Objects return, so the parsed JSON must outlive
 * them.
 */
#include "server/Fields.h"

#include "engine/base/Parse.h"
#include "engine/base/Utf.h"

namespace server {

namespace {

[[noreturn]] void Refuse(std::string_view name) { throw Refused("a wrong " + std::string(name)); }

// A number above the signed range, such as 2^63, is stored unsigned and would wrap to a negative
// one in the conversion, so it is refused before the range is compared. Fractions are refused too,
// even 5.0.
std::int64_t Whole(const Json& field, std::string_view name, std::int64_t from, std::int64_t to) {
    const bool whole = field.is_number_unsigned() ? std::in_range<std::int64_t>(field.get<std::uint64_t>())
                                                  : field.is_number_integer();
    if (!whole || field.get<std::int64_t>() < from || field.get<std::int64_t>() > to) Refuse(name);
    return field.get<std::int64_t>();
}

}  // namespace

const Json& Fields::Field(std::string_view name) const {
    const auto found = _object.find(name);
    if (found == _object.end()) throw Refused("no " + std::string(name));
    return *found;
}

const Json& Fields::Array(std::string_view name) const {
    const Json& field = Field(name);
    if (!field.is_array()) Refuse(name);
    return field;
}

std::int64_t Fields::Whole(std::string_view name, std::int64_t from, std::int64_t to) const {
    return server::Whole(Field(name), name, from, to);
}

double Fields::Real(std::string_view name) const {
    const Json& field = Field(name);
    if (!field.is_number()) Refuse(name);
    return field;
}

bool Fields::Bool(std::string_view name) const {
    const Json& field = Field(name);
    if (!field.is_boolean()) Refuse(name);
    return field;
}

std::string Fields::Text(std::string_view name, int shortest, int longest) const {
    const auto* text = Field(name).get_ptr<const std::string*>();
    // A field that isn't a string gets the length -1. That is below any shortest from 0 up, so the
    // null pointer isn't read as long as shortest isn't negative.
    const int length = text ? engine::Length16(*text) : -1;
    if (length < shortest || length > longest) Refuse(name);
    return *text;
}

Fields Fields::Object(std::string_view name) const {
    const Json& field = Field(name);
    if (!field.is_object()) Refuse(name);
    return Fields(field);
}

std::vector<Fields> Fields::Objects(std::string_view name) const {
    std::vector<Fields> objects;
    for (const Json& one : Array(name)) {
        if (!one.is_object()) Refuse(name);
        objects.emplace_back(one);
    }
    return objects;
}

std::vector<int> Fields::Ints(std::string_view name, std::size_t most, int from) const {
    const Json& array = Array(name);
    if (array.size() > most) Refuse(name);
    std::vector<int> numbers;
    for (const Json& one : array)
        numbers.push_back(static_cast<int>(server::Whole(one, name, from, std::numeric_limits<int>::max())));
    return numbers;
}

Json Fields::Grid(std::string_view name, std::size_t rows, std::size_t columns, int to) const {
    const Json& grid = Array(name);
    if (grid.size() != rows) Refuse(name);
    for (const Json& row : grid) {
        if (!row.is_array() || row.size() != columns) Refuse(name);
        for (const Json& one : row) server::Whole(one, name, -1, to);
    }
    return grid;
}

Json Fields::Numbers(std::string_view name, std::initializer_list<std::string_view> names) const {
    Json numbers = Json::object();
    const Fields object = Object(name);
    // Absent names are left out of the result, and a field that isn't asked for is dropped without
    // a refusal.
    for (const std::string_view key : names)
        if (object.Has(key)) numbers[std::string(key)] = object.Int(key);
    return numbers;
}

Json Fields::NumbersById(std::string_view name, std::size_t most) const {
    const Json& object = Object(name)._object;
    if (object.size() > most) Refuse(name);
    for (const auto& [key, value] : object.items()) {
        int id = 0;
        // The id must come back as the same text: "07" reads as 7 and is refused, so no two keys
        // can mean one id.
        if (!engine::ReadNumber(key, id) || std::to_string(id) != key || !value.is_number()) Refuse(name);
    }
    return object;
}

}  // namespace server
