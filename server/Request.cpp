#include "server/Request.h"

#include <nlohmann/json.hpp>
#include <vector>

#include "core/DataError.h"

namespace server {

namespace {

constexpr std::size_t deepestRequest = 20;  // whoever walks a tree of thousands of levels falls off the stack
constexpr std::size_t stepsForValue = 10, mostSteps = 400'000;  // full bags take a third

// The size of a text says little about the time that its tree takes: for each new field, an object may search and copy
// all that it holds. So that is counted first, by the punctuation alone.
void Weigh(std::string_view text) {
    std::vector<std::size_t> open;  // how many values came before each list and object that is open
    std::size_t values = 0, steps = 0;
    bool quoted = false;
    for (std::size_t i = 0; i < text.size(); ++i) {
        const char c = text[i];
        if (c == '"') {
            quoted = !quoted;
        } else if (quoted) {
            i += c == '\\';
        } else if (c == '{' || c == '[') {
            open.push_back(values++);
        } else if (c == ',') {
            ++values;
        } else if (c == ':' && !open.empty()) {
            steps += values - open.back();
        } else if ((c == '}' || c == ']') && !open.empty()) {
            open.pop_back();
        }
        if (open.size() > deepestRequest) throw DataError("the request is too deep");
        if (steps + values * stepsForValue > mostSteps) throw DataError("the request holds too much");
    }
}

}  // namespace

Json ReadRequest(std::string_view text) {
    Weigh(text);
    Json object = Json::parse(text, nullptr, false);
    if (!object.is_object()) throw DataError("the request is no JSON object");
    return object;
}

}  // namespace server
