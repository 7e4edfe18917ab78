#pragma once

#include <nlohmann/json.hpp>

#include "engine/base/Json.h"

// What the server tells of a player at the login, with all that it has to tell. The changes replace or add fields.
inline Json PlayerInfo(const Json& changes = Json::object()) {
    Json info = {{"player_id", 7},
                 {"name", "Al"},
                 {"crystal", 0},
                 {"rp", 0},
                 {"level", 1},
                 {"exp", 0},
                 {"decompose_count", 3},
                 {"last_decompose_tick", 0},
                 {"chain_slot", 1},
                 {"gold", 0},
                 {"inven_slot_count", 15},
                 {"recipe_ids", Json::array()},
                 {"shop_levels", Json::object()}};
    info.update(changes);
    return info;
}
