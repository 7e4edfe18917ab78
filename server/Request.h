#pragma once

#include <string_view>

#include "engine/base/Json.h"

namespace server {

// The JSON object of a request, which anybody may have sent. Raises a DataError when the text is none, or when reading
// it would keep the other players waiting.
Json ReadRequest(std::string_view text);

}  // namespace server
