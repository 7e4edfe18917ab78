#include "server/Fields.h"

#include <nlohmann/json.hpp>

#include "engine/base/Utf.h"

namespace server {

const Json& Fields::Field(std::string_view name) const {
    const auto found = _object.find(name);
    if (found == _object.end()) throw Refused("no " + std::string(name));
    return *found;
}

std::int64_t Fields::Whole(std::string_view name, std::int64_t from, std::int64_t to) const {
    const Json& field = Field(name);
    const bool whole = field.is_number_unsigned() ? std::in_range<std::int64_t>(field.get<std::uint64_t>())
                                                  : field.is_number_integer();
    if (!whole || field.get<std::int64_t>() < from || field.get<std::int64_t>() > to)
        throw Refused("a wrong " + std::string(name));
    return field.get<std::int64_t>();
}

std::string Fields::Text(std::string_view name, int shortest, int longest) const {
    const auto* text = Field(name).get_ptr<const std::string*>();
    const int length = text ? engine::Length16(*text) : -1;
    if (length < shortest || length > longest) throw Refused("a wrong " + std::string(name));
    return *text;
}

}  // namespace server
