/*
 * Passes each event to the handlers kept under its type name, and lets them read its arguments by
 * key through a linear search.
 */
#include "core/EventManager.h"

#include <stdexcept>

#include "engine/Runtime.h"

const std::any* CustomEvent::Find(std::string_view key) const {
    for (const Argument& argument : _arguments)
        if (argument.key == key) return &argument.value;
    return nullptr;
}

void CustomEvent::WrongKind(std::string_view key) const {
    throw std::invalid_argument(_type + ": \"" + std::string(key) + "\" holds a value of another kind");
}

EventManager& EventManager::Instance() { return engine::Runtime::Current().Single<EventManager>(); }

// An empty handler is refused before the lookup, which would otherwise create an entry for the
// type.
bool EventManager::AddEventListener(std::string_view type, EventHandler handler) {
    return handler && _handlers[type].Add(std::move(handler));
}

bool EventManager::RemoveEventListener(std::string_view type, const EventHandler& handler) {
    auto* listeners = _handlers.Find(type);
    return listeners && listeners->Remove(handler);
}

bool EventManager::DispatchEvent(CustomEvent& event) {
    const auto* listeners = _handlers.Find(event.Type());
    if (!listeners) return false;
    (*listeners)(event);
    // Still true after the last listener has left, as removing a handler keeps the type's entry.
    return true;
}
