#pragma once

#include <string>
#include <string_view>

#include "packer/Reading.h"

namespace packer {

// A table whose records the game loads in their packed form.
struct PackedTable {
    std::string_view name;
    // From the author's elements: neither compressed nor enciphered yet, and nothing at all when a field has no room.
    std::string (*pack)(Reading& reading);
    // Loads the game's asset, and packs it once more.
    std::string (*packAgain)(std::string_view asset);
};

// None for a table that stays text.
const PackedTable* FindPacked(std::string_view name);

}  // namespace packer
