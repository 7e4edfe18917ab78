#pragma once

#include <string>

// The version of this game, as players see it and as the servers compare it.
inline const std::string ClientVersion = "1.6.13";
