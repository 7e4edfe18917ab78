#pragma once

#include <chrono>
#include <deque>
#include <mutex>
#include <nlohmann/json.hpp>
#include <optional>
#include <string>

#include "engine/base/Json.h"

namespace server {

// What goes wrong with an answer, for tests of a game that must bear it.
struct Mishap {
    std::string message;  // the name of a request or bundle; empty: whatever is asked next
    int frame = 0;        // a frame of this type from the pub instead
    int times = 1;

    int status = 200;                   // another one is all that is sent, and nothing is done
    bool refused = false;               // the reply is a no, and nothing is done
    std::chrono::milliseconds late{0};  // it is done at once, and only its answer waits
    Json change = Json::object();       // put into the reply, {"exiting": true}; null takes a field away
    bool garbled = false;               // not what anybody could read
    bool cut = false;                   // closed in the middle

    static Mishap From(const Json& fields);  // by the names above, "late" in milliseconds
};

class Mishaps {
public:
    void Add(Mishap mishap);
    std::optional<Mishap> Next(const std::string& message) { return Take(message, 0); }
    std::optional<Mishap> Next(int frame) { return Take("", frame); }

private:
    std::optional<Mishap> Take(const std::string& message, int frame);

    std::mutex _lock;
    std::deque<Mishap> _all;
};

}  // namespace server
