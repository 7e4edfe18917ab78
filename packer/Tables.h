#pragma once

#include <span>
#include <string_view>

namespace packer {

// The tables that the game loads, in its order.
std::span<const std::string_view> TableNames();
bool IsTable(std::string_view name);

}  // namespace packer
