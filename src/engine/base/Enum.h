#pragma once

#include <algorithm>
#include <charconv>
#include <string>
#include <string_view>
#include <type_traits>
#include <vector>

// Enums whose members know their names: XML values, packed records, state machines and localization keys use them.
//
//   ENUM(ActorTeam, int, NONE = 0, PLAYER, ENEMY)              at namespace level
//   class Actor { MEMBER_ENUM(Direction, int, TOP, RIGHT) };   inside a class
//
// Values are decimal numbers, or one more than the member before.
#define ENUM(Name, Underlying, ...)          \
    enum class Name : Underlying { __VA_ARGS__ }; \
    constexpr std::string_view EnumMembersText(Name) { return #__VA_ARGS__; }

#define MEMBER_ENUM(Name, Underlying, ...)   \
    enum class Name : Underlying { __VA_ARGS__ }; \
    friend constexpr std::string_view EnumMembersText(Name) { return #__VA_ARGS__; }

template <class E>
concept NamedEnum = std::is_enum_v<E> && requires(E e) {
    { EnumMembersText(e) } -> std::convertible_to<std::string_view>;
};

template <NamedEnum E>
struct EnumMember {
    E value;
    std::string name;
};

// The members in the order of their values; two names of one value in the order in which they were written.
template <NamedEnum E>
const std::vector<EnumMember<E>>& EnumMembers() {
    static const std::vector<EnumMember<E>> members = [] {
        std::vector<EnumMember<E>> list;
        const auto trim = [](std::string_view s) {
            const auto from = s.find_first_not_of(" \t\n"), to = s.find_last_not_of(" \t\n");
            return from == s.npos ? std::string_view{} : s.substr(from, to - from + 1);
        };
        std::string_view text = EnumMembersText(E{});
        long long next = 0;
        while (!text.empty()) {
            const std::string_view entry = text.substr(0, text.find(','));
            text.remove_prefix(std::min(text.size(), entry.size() + 1));
            const auto equals = entry.find('=');
            if (equals != entry.npos) {
                const std::string_view number = trim(entry.substr(equals + 1));
                std::from_chars(number.data(), number.data() + number.size(), next);
            }
            const std::string_view name = trim(entry.substr(0, equals));
            if (!name.empty()) list.push_back({static_cast<E>(next++), std::string(name)});
        }
        std::stable_sort(list.begin(), list.end(), [](const auto& a, const auto& b) { return a.value < b.value; });
        return list;
    }();
    return members;
}

// The name of a value; the number itself as text when no member has it.
template <NamedEnum E>
std::string EnumName(E value) {
    for (const auto& member : EnumMembers<E>())
        if (member.value == value) return member.name;
    return std::to_string(static_cast<long long>(value));
}

// Whether a member is called exactly so; `out` changes only then.
template <NamedEnum E>
bool EnumFromName(std::string_view name, E& out) {
    for (const auto& member : EnumMembers<E>())
        if (member.name == name) {
            out = member.value;
            return true;
        }
    return false;
}
