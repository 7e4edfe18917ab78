#pragma once

#include <cstdint>
#include <functional>
#include <initializer_list>
#include <list>
#include <string>
#include <string_view>
#include <type_traits>
#include <utility>
#include <vector>

#include "core/DataError.h"

// Values by key, walked in the order in which they were added:
//
//   for (const auto& [id, quest] : quests) ...
//
// A key is there once. Pointers to a value, and a walk that stands on it, hold until that very value is removed.
template <class K, class V>
class OrderedMap {
    using Entries = std::list<std::pair<const K, V>>;

public:
    using Key = std::conditional_t<std::is_same_v<K, std::string>, std::string_view, K>;  // what a look-up takes
    using key_type = K;
    using mapped_type = V;
    using value_type = std::pair<const K, V>;
    using iterator = typename Entries::iterator;
    using const_iterator = typename Entries::const_iterator;

    OrderedMap() = default;
    OrderedMap(std::initializer_list<value_type> entries) {
        for (const auto& [key, value] : entries) Add(key, value);
    }
    OrderedMap(const OrderedMap& other) : _entries(other._entries) { Arrange(other._slots.size()); }
    OrderedMap(OrderedMap&&) = default;
    OrderedMap& operator=(OrderedMap other) noexcept {
        _entries.swap(other._entries);
        _slots.swap(other._slots);
        return *this;
    }

    // Raises a DataError when the key is there already.
    V& Add(K key, V value) {
        if (Find(key)) throw DataError("repeated key " + Text(key));
        return Append(std::move(key), std::move(value));
    }
    // The value, or none.
    V* Find(Key key) { return const_cast<V*>(std::as_const(*this).Find(key)); }
    const V* Find(Key key) const {
        const Slot* slot = Locate(key);
        return slot ? &slot->entry->second : nullptr;
    }
    bool Has(Key key) const { return Locate(key) != nullptr; }
    // A copy of the value; an empty one when the key isn't there.
    V Get(Key key) const {
        const V* value = Find(key);
        return value ? *value : V{};
    }
    // The value, added empty when the key isn't there.
    V& operator[](Key key) {
        V* value = Find(key);
        return value ? *value : Append(K(key), V{});
    }

    bool Remove(Key key) {
        const Slot* slot = Locate(key);
        if (!slot) return false;
        _entries.erase(slot->entry);
        Free(static_cast<std::size_t>(slot - _slots.data()));
        return true;
    }
    void clear() { *this = {}; }

    std::size_t size() const { return _entries.size(); }
    bool empty() const { return _entries.empty(); }
    iterator begin() { return _entries.begin(); }
    iterator end() { return _entries.end(); }
    const_iterator begin() const { return _entries.begin(); }
    const_iterator end() const { return _entries.end(); }

    bool operator==(const OrderedMap& other) const { return _entries == other._entries; }

private:
    // An entry stands in the first free slot from the one that its hash names.
    struct Slot {
        std::uint64_t hash = 0;  // 0: free
        iterator entry;
    };

    static std::uint64_t Hash(Key key) {
        // Ids come in steps of ten or a million: the upper bits must reach the lower ones.
        const std::uint64_t mixed = std::hash<Key>{}(key)*0x9E3779B97F4A7C15u;
        return (mixed ^ mixed >> 32) | std::uint64_t{1} << 63;
    }
    static std::string Text(const K& key) {
        if constexpr (std::is_same_v<K, std::string>)
            return '"' + key + '"';
        else if constexpr (std::is_integral_v<K> || std::is_enum_v<K>)
            return std::to_string(static_cast<long long>(key));
        else
            return "";
    }

    std::size_t Next(std::size_t slot) const { return (slot + 1) & (_slots.size() - 1); }
    std::size_t Home(std::uint64_t hash) const { return hash & (_slots.size() - 1); }

    const Slot* Locate(Key key) const {
        if (_slots.empty()) return nullptr;
        const std::uint64_t hash = Hash(key);
        for (std::size_t i = Home(hash); _slots[i].hash; i = Next(i))
            if (_slots[i].hash == hash && _slots[i].entry->first == key) return &_slots[i];
        return nullptr;
    }
    V& Append(K&& key, V&& value) {
        _entries.emplace_back(std::move(key), std::move(value));
        if (_entries.size() * 2 > _slots.size())
            Arrange(_slots.empty() ? 8 : _slots.size() * 2);
        else
            Place(std::prev(_entries.end()));
        return _entries.back().second;
    }
    void Place(iterator entry) {
        const std::uint64_t hash = Hash(entry->first);
        std::size_t i = Home(hash);
        while (_slots[i].hash) i = Next(i);
        _slots[i] = {hash, entry};
    }
    void Arrange(std::size_t slots) {
        _slots.assign(slots, {});
        for (auto entry = _entries.begin(); entry != _entries.end(); ++entry) Place(entry);
    }
    // Closes the gap, so that a search never ends before its entry.
    void Free(std::size_t gap) {
        for (std::size_t i = Next(gap); _slots[i].hash; i = Next(i)) {
            const std::size_t home = Home(_slots[i].hash), mask = _slots.size() - 1;
            if (((i - home) & mask) < ((i - gap) & mask)) continue;
            _slots[gap] = _slots[i];
            gap = i;
        }
        _slots[gap] = {};
    }

    Entries _entries;
    std::vector<Slot> _slots;  // a power of two of them, at least half of them free
};
