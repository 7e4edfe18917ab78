#pragma once

#include <any>
#include <cstdint>
#include <initializer_list>
#include <string>
#include <string_view>
#include <type_traits>
#include <vector>

#include "core/OrderedMap.h"
#include "engine/base/Handler.h"

// One message on the bus: a type name and named values of any kind.
//
//   EventManager::Instance().DispatchEvent({"ROOM_PHASE_CHANGED", {{"blockId", 12}, {"on", true}}});
//   void RoomPlay::OnRoomPhaseChanged(CustomEvent& event) { … event.Get<int>("blockId") … event.Get<bool>("on") … }
class CustomEvent {
public:
    struct Argument {
        template <class T>
        Argument(std::string name, T held) : key(std::move(name)), value(Box(std::move(held))) {}
        std::string key;
        std::any value;
    };

    CustomEvent(std::string type = {}, std::initializer_list<Argument> arguments = {})
        : _type(std::move(type)), _arguments(arguments) {}

    const std::string& Type() const { return _type; }

    // Numbers, flags and enum values may be read as one another, and a component as any of its classes (none when it is
    // of another). Everything else is read as the type that was set; asking for another raises std::invalid_argument.
    template <class T>
    T Get(std::string_view key, T otherwise = {}) const;
    bool Has(std::string_view key) const { return Find(key) != nullptr; }
    template <class T>
    void Set(std::string key, T value);

private:
    template <class T>
    static std::any Box(T value);
    const std::any* Find(std::string_view key) const;
    [[noreturn]] void WrongKind(std::string_view key) const;

    std::string _type;
    std::vector<Argument> _arguments;
};

// Tells everybody who listens for a type of event, at once and in the order in which they asked. Components add their
// listeners in OnEnable and remove them in OnDisable.
class EventManager {
public:
    using EventHandler = engine::Handler<void(CustomEvent&)>;  // engine::Bind(this, &Screen::OnSomething)

    static EventManager& Instance();

    // False when this method of this target listens for that type already.
    bool AddEventListener(std::string_view type, EventHandler handler);
    // False when it doesn't.
    bool RemoveEventListener(std::string_view type, const EventHandler& handler);
    // False when nobody has ever listened for the type. Who joins or leaves meanwhile counts from the next event on.
    bool DispatchEvent(CustomEvent& event);
    bool DispatchEvent(CustomEvent&& event) { return DispatchEvent(event); }

private:
    OrderedMap<std::string, engine::Handlers<CustomEvent&>> _handlers;
};

template <class T>
std::any CustomEvent::Box(T value) {
    if constexpr (std::is_null_pointer_v<T>) {
        return static_cast<engine::Target*>(nullptr);
    } else if constexpr (std::is_floating_point_v<T>) {
        return static_cast<double>(value);
    } else if constexpr (std::is_arithmetic_v<T> || std::is_enum_v<T>) {
        return static_cast<std::int64_t>(value);
    } else if constexpr (std::is_convertible_v<T, std::string_view>) {
        return std::string(std::string_view(value));
    } else {
        if constexpr (std::is_pointer_v<T>) static_assert(sizeof(*value) > 0, "include the class that is sent");
        if constexpr (std::is_convertible_v<T, engine::Target*>)
            return static_cast<engine::Target*>(value);
        else
            return value;
    }
}

template <class T>
void CustomEvent::Set(std::string key, T value) {
    for (Argument& argument : _arguments)
        if (argument.key == key) {
            argument.value = Box(std::move(value));
            return;
        }
    _arguments.emplace_back(std::move(key), std::move(value));
}

template <class T>
T CustomEvent::Get(std::string_view key, T otherwise) const {
    const std::any* value = Find(key);
    if (!value) return otherwise;
    if constexpr (std::is_arithmetic_v<T> || std::is_enum_v<T>) {
        if (const auto* number = std::any_cast<std::int64_t>(value)) return static_cast<T>(*number);
        if (const auto* number = std::any_cast<double>(value)) return static_cast<T>(*number);
    } else if constexpr (std::is_convertible_v<T, engine::Target*>) {
        if (const auto* target = std::any_cast<engine::Target*>(value)) return dynamic_cast<T>(*target);
    } else {
        if (const auto* held = std::any_cast<T>(value)) return *held;
    }
    WrongKind(key);
}
