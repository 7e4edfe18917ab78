/*
 * Holds the mishaps that were ordered, guarded by a lock, and hands out the earliest one that fits
 * a request or a frame.
 */
#include "server/Mishaps.h"

#include <algorithm>

namespace server {

Mishap Mishap::From(const Json& fields) {
    Mishap mishap;
    // The field itself is the fallback, so one that is absent keeps its default.
    const auto read = [&](const char* name, auto& field) { field = fields.value(name, field); };
    read("message", mishap.message);
    read("frame", mishap.frame);
    read("times", mishap.times);
    read("status", mishap.status);
    read("refused", mishap.refused);
    read("change", mishap.change);
    read("garbled", mishap.garbled);
    read("cut", mishap.cut);
    mishap.late = std::chrono::milliseconds(fields.value("late", 0));
    return mishap;
}

void Mishaps::Add(Mishap mishap) {
    const std::lock_guard guard(_lock);
    _all.push_back(std::move(mishap));
}

std::optional<Mishap> Mishaps::Take(const std::string& message, int frame) {
    const std::lock_guard guard(_lock);
    const auto found = std::find_if(_all.begin(), _all.end(), [&](const Mishap& one) {
        // Requests ask with frame 0, so a mishap with another frame type passes them by.
        return one.frame == frame && (one.message.empty() || one.message == message);
    });
    if (found == _all.end()) return {};
    Mishap mishap = *found;
    // The copy is taken before this may erase the entry. With times 2 it is handed out twice.
    if (--found->times == 0) _all.erase(found);
    return mishap;
}

}  // namespace server
