#pragma once

#include <string>
#include <variant>

#include "engine/base/Math.h"

namespace engine {

class Object;

// What travels with a method that is called by name: nothing, or one argument.
using Value = std::variant<std::monostate, bool, int, float, std::string, Color, Object*>;

}  // namespace engine
