#include "engine/scene/Routine.h"

#include <algorithm>

#include "engine/Clock.h"
#include "engine/Runtime.h"
#include "engine/base/Log.h"
#include "engine/scene/Object.h"

namespace engine {

RoutineId Routines::Start(Component& owner, Routine routine) {
    const RoutineId id = ++_last;
    _entries.push_back(std::make_unique<Entry>(id, &owner, std::move(routine)));
    Resume(*_entries.back());
    return id;
}

void Routines::Stop(RoutineId id) {
    for (const auto& entry : _entries)
        if (entry->id == id) entry->stopped = true;
}

void Routines::StopAll(const Component& owner) {
    for (const auto& entry : _entries)
        if (entry->owner == &owner) entry->stopped = true;
}

void Routines::Tick() {
    const Clock& clock = Clock::Current();
    for (std::size_t i = 0, count = _entries.size(); i < count; ++i) {
        Entry& entry = *_entries[i];
        // A hair of tolerance, so that a wait of 0.1 s takes five frames of 0.02 s.
        if (!entry.stopped && entry.frame < clock.Frame() && entry.due <= clock.Now() + 1e-5) Resume(entry);
    }
}

void Routines::Sweep() {
    // What a routine holds may start and stop others as it goes: only then the list changes.
    for (std::size_t i = 0; i < _entries.size(); ++i)
        if (_entries[i]->stopped) Routine(std::move(_entries[i]->routine));
    std::erase_if(_entries, [](const auto& entry) { return !entry->routine._work; });
}

void Routines::Resume(Entry& entry) {
    if (entry.owner->Destroyed()) {
        entry.stopped = true;
        return;
    }
    const auto work = entry.routine._work;
    work.resume();  // may start, stop and end routines, this one among them
    if (work.promise().failure) {
        try {
            std::rethrow_exception(work.promise().failure);
        } catch (...) {
            log::Failure(entry.owner->Host().Path() + ": routine");
        }
    }
    if (work.done()) entry.stopped = true;
    const Clock& clock = Clock::Current();
    entry.frame = clock.Frame();
    entry.due = clock.Now() + work.promise().seconds;
}

}  // namespace engine
