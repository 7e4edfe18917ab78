/*
 * Parses JSON from outside without throwing and reads typed fields from it. The typed getters
 * share one lookup that checks the kind and logs a mismatch, then they fill in the value or a
 * default. Their result tells a field that was read from a default that happens to look the same.
 * Whole numbers must also fit the type that is asked for.
 */
#include "core/JsonHelper.h"

#include <nlohmann/json.hpp>
#include <utility>

#include "engine/base/Log.h"

namespace {

constexpr int DEEPEST = 200;

// Counts open brackets in the raw text, before any parsing: 200 levels pass, the 201st is refused.
// Brackets inside strings don't count.
bool IsDeep(std::string_view text) {
    int open = 0;
    bool quoted = false;
    for (std::size_t i = 0; i < text.size(); ++i) {
        const char c = text[i];
        if (c == '"') quoted = !quoted;
        if (quoted)
            i += c == '\\';
        else if ((c == '[' || c == '{') && ++open > DEEPEST)
            return true;
        else if (c == ']' || c == '}')
            --open;
    }
    return false;
}

template <class N>
bool IsWhole(const Json& node) {
    // Unsigned values are asked first, because is_number_integer is true for them too, and one
    // above the signed 64-bit range would be misread as signed. 3000000000 is no whole int, but it
    // is a whole std::int64_t.
    if (node.is_number_unsigned()) return std::in_range<N>(node.get<std::uint64_t>());
    return node.is_number_integer() && std::in_range<N>(node.get<std::int64_t>());
}

// The field when it is of that kind; none, and a line for the log, when it is of another.
template <class IsKind>
const Json* Field(const Json& object, std::string_view name, IsKind isKind, std::string_view kind) {
    const Json* node;
    if (!JsonHelper::GetField(object, name, node)) return nullptr;
    if (std::invoke(isKind, *node)) return node;
    // Works on a copy, so the caller's object keeps its number. Only an object gets this far, as
    // find gives end() for any other kind.
    Json shown = object;  // but for the number of a login: whoever knows it can play for others
    if (shown.contains("player_instance_id")) shown["player_instance_id"] = nullptr;
    // Invalid UTF-8 is replaced here; by default dump would throw on it, and logging an error
    // would raise another.
    const std::string text = shown.dump(-1, ' ', false, Json::error_handler_t::replace);
    engine::log::Error("[" + std::string(name) + "] isn't " + std::string(kind) + " in " + text);
    return nullptr;
}

}  // namespace

Json JsonHelper::Parse(std::string_view text) {
    // The last argument turns exceptions off, so broken text and text nested too deeply both come
    // back as a discarded value, in which the getters find no field.
    return IsDeep(text) ? Json(Json::value_t::discarded) : Json::parse(text, nullptr, false);
}

bool JsonHelper::IsSuccess(const Json& reply) {
    bool success;
    // The getter sets the flag on every path, so it needs no initial value; a reply without the
    // field counts as failed.
    return GetBoolField(reply, "is_success", success) && success;
}

bool JsonHelper::GetBoolField(const Json& object, std::string_view name, bool& out) {
    const Json* node = Field(object, name, &Json::is_boolean, "Boolean");
    out = node && node->get<bool>();
    return node;
}

bool JsonHelper::GetIntField(const Json& object, std::string_view name, int& out, int fallback) {
    const Json* node = Field(object, name, IsWhole<int>, "Integer");
    out = node ? node->get<int>() : fallback;
    return node;
}

bool JsonHelper::GetLongField(const Json& object, std::string_view name, std::int64_t& out, std::int64_t fallback) {
    const Json* node = Field(object, name, IsWhole<std::int64_t>, "Long");
    out = node ? node->get<std::int64_t>() : fallback;
    return node;
}

bool JsonHelper::GetStringField(const Json& object, std::string_view name, std::string& out) {
    const Json* node = Field(object, name, &Json::is_string, "String");
    out = node ? node->get<std::string>() : "";
    return node;
}

bool JsonHelper::GetField(const Json& object, std::string_view name, const Json*& out) {
    // A field that holds null is found here, while the typed getters log it as the wrong kind.
    const auto found = object.find(name);
    out = found == object.end() ? nullptr : &*found;
    return out;
}

bool JsonHelper::GetArrayField(const Json& object, std::string_view name, const Json*& out) {
    out = Field(object, name, &Json::is_array, "Array");
    return out;
}

bool JsonHelper::GetObjectField(const Json& object, std::string_view name, const Json*& out) {
    // Done first because Field gives none for another kind, which the caller is still meant to
    // receive.
    GetField(object, name, out);
    return Field(object, name, &Json::is_object, "Object");
}

bool JsonHelper::GetIntArrayField(const Json& object, std::string_view name, std::vector<int>& out) {
    // Cleared before the lookup, so no old values remain on failure. [1, 2, "x", 4] leaves 1 and 2
    // and returns false; an empty array returns true.
    out.clear();
    const Json* array;
    if (!GetArrayField(object, name, array)) return false;
    for (const Json& element : *array) {
        if (!IsWhole<int>(element)) {
            engine::log::Error("!intObj.IsInt: False");
            return false;
        }
        out.push_back(element.get<int>());
    }
    return true;
}
