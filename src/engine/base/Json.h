#pragma once

#include <nlohmann/json_fwd.hpp>

// The JSON tree of the game: objects keep the order in which their fields were set.
// Headers include this; code that reads or builds a tree includes <nlohmann/json.hpp>.
using Json = nlohmann::ordered_json;
