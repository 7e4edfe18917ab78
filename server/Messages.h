#pragma once

#include <string>

#include "engine/base/Json.h"
#include "server/Options.h"

namespace server {

// The messages of the game and their replies.
class Messages {
public:
    explicit Messages(const Options& options) : _options(options) {}

    static std::string NameOf(const Json& request);
    Json Answer(const Json& request);

private:
    Json Version() const;

    const Options& _options;
};

}  // namespace server
