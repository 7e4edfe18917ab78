#pragma once

#include <stdexcept>

// A table, a text or a reply that isn't what it should be. The loader or reply handler that asked for it catches this
// and decides what the player sees.
class DataError : public std::runtime_error {
    using runtime_error::runtime_error;
};
