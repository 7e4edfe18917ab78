/*
 * Log lines go to spdlog, or to the innermost Capture alive on the calling thread. A thread-local
 * pointer names that Capture, and each one keeps the one it replaced, so they nest and have to end
 * in the reverse order of their making.
 */
#include "engine/base/Log.h"

#include <fcntl.h>
#include <spdlog/spdlog.h>
#include <unistd.h>

#include <algorithm>
#include <exception>

namespace engine::log {

namespace {

thread_local Capture* current = nullptr;

// A program may be started without any output. Its first connection would take that place, and the log go there.
[[maybe_unused]] const bool hasOutput = [] {
    int file;
    // open hands out the lowest free descriptor, so each pass fills a gap among 0, 1 and 2. Those
    // stay open; the first one above them is closed again.
    do file = open("/dev/null", O_RDWR);
    while (file >= 0 && file <= STDERR_FILENO);
    return close(file) == 0;
}();

}  // namespace

void Write(Level level, std::string_view text) {
    if (current) {
        current->Take({level, std::string(text)});
        return;
    }
    constexpr spdlog::level::level_enum levels[] = {spdlog::level::info, spdlog::level::warn, spdlog::level::err};
    spdlog::log(levels[static_cast<int>(level)], "{}", text);
}

void Failure(std::string_view where) {
    std::string what = "unknown failure";
    try {
        // Throws the current exception again to learn its type, so this may only be called while
        // one is being handled.
        throw;
    } catch (const std::exception& e) {
        what = e.what();
    } catch (...) {
    }
    Error(std::string(where) + ": " + what);
}

Capture::Capture() : _outer(current) { current = this; }
Capture::~Capture() { current = _outer; }

bool Capture::Has(Level level, std::string_view text) const {
    return std::any_of(_lines.begin(), _lines.end(),
                       [&](const Line& line) { return line.level == level && line.text == text; });
}

int Capture::Count(Level level) const {
    return static_cast<int>(
        std::count_if(_lines.begin(), _lines.end(), [&](const Line& line) { return line.level == level; }));
}

}  // namespace engine::log
