/*
 * Holds typed values in a sorted map and mirrors them in one JSON file. The constructor fills the
 * map through Read; the setters and Delete go through Changed, which sets a time, and WriteWhenDue
 * or the destructor has Write put out the whole map. _file is also a switch: while it is empty
 * nothing is written, though all else works from memory. _changed stays true as long as the map
 * holds something the file may lack.
 */
#include "engine/files/Preferences.h"

#include <charconv>
#include <cmath>
#include <nlohmann/json.hpp>

#include "engine/Clock.h"
#include "engine/Runtime.h"
#include "engine/base/Json.h"
#include "engine/base/Log.h"
#include "engine/base/Parse.h"
#include "engine/files/Resources.h"

namespace engine {

namespace {

constexpr double secondsToWrite = 1;  // some values change every frame: they are written together
constexpr double secondsToRetry = 60;

// A whole float stays apart from an integer: JSON writes it as 2.0. The fewest digits that give it back are kept.
Json ToJson(float value) {
    // NaN and infinity have no form in JSON and become null, which Read passes over: in the next
    // run the fallback is given. 0.1f goes through the digits 0.1 to the double 0.1, where a plain
    // cast would write 0.10000000149011612.
    if (!std::isfinite(value)) return {};
    char digits[32];
    const auto end = std::to_chars(digits, digits + sizeof digits, value).ptr;
    double number = 0;
    std::from_chars(digits, end, number);
    return number;
}
template <class V>
Json ToJson(const V& value) {
    return value;
}

// A free name beside the file: preferences.json.damaged, preferences.json.damaged2, ...
std::filesystem::path NameForDamaged(const std::filesystem::path& file) {
    for (int number = 1;; ++number) {
        std::filesystem::path name = file;
        name += number == 1 ? ".damaged" : ".damaged" + std::to_string(number);
        if (!std::filesystem::exists(name)) return name;
    }
}

}  // namespace

Preferences& Preferences::Current() { return Runtime::Current().Single<Preferences>(); }

Preferences::Preferences() {
    const std::filesystem::path& folder = Runtime::Current().Settings().data;
    if (folder.empty()) return;
    _file = folder / "preferences.json";
    std::error_code error;
    // _file stays set here, so that the first write makes the file.
    if (!std::filesystem::exists(_file, error)) return;
    std::string text;
    if (!log::Guarded("preferences", [&] { text = ReadFile(_file); })) {
        _file.clear();  // it may be readable tomorrow: nothing is kept until then
        return;
    }
    try {
        Read(text);
    } catch (const std::exception&) {  // what it says may quote the file, which is private
        const std::filesystem::path aside = NameForDamaged(_file);
        std::filesystem::rename(_file, aside, error);
        log::Error(_file.string() + " can't be read, " +
                   (error ? "nor moved: nothing will be kept" : "and is put aside as " + aside.filename().string()));
        // The damaged file still has its name, and a write would replace it.
        if (error) _file.clear();
    }
}

Preferences::~Preferences() { Write(); }

void Preferences::Read(const std::string& text) {
    // The text is parsed whole before the first value is stored, so a damaged file leaves the map
    // empty. Null, lists and objects match none of the kinds and are gone from the file after the
    // next write.
    for (const auto& [key, value] : Json::parse(text).get<std::map<std::string, Json>>()) {
        if (value.is_boolean()) _values[key] = value.get<bool>();
        if (value.is_number_integer()) _values[key] = value.get<std::int64_t>();
        if (value.is_number_float()) _values[key] = value.get<float>();
        if (value.is_string()) _values[key] = value.get<std::string>();
    }
}

bool Preferences::Has(std::string_view key) const { return _values.find(key) != _values.end(); }

void Preferences::Delete(std::string_view key) {
    const auto known = _values.find(key);
    if (known == _values.end()) return;
    _values.erase(known);
    Changed();
}

std::vector<std::string> Preferences::Keys(std::string_view start) const {
    std::vector<std::string> keys;
    // In a sorted map the keys with one beginning stand together, so the walk ends at the first
    // that differs. An empty start gives all keys.
    for (auto known = _values.lower_bound(start); known != _values.end() && known->first.starts_with(start); ++known)
        keys.push_back(known->first);
    return keys;
}

template <class V>
const V* Preferences::Find(std::string_view key) const {
    const auto known = _values.find(key);
    return known == _values.end() ? nullptr : std::get_if<V>(&known->second);
}

int Preferences::GetInt(std::string_view key, int fallback) const {
    const std::int64_t value = GetLong(key, fallback);
    // A stored 5000000000 doesn't fit an int: the fallback is given, not a number cut short.
    return std::in_range<int>(value) ? static_cast<int>(value) : fallback;
}

std::int64_t Preferences::GetLong(std::string_view key, std::int64_t fallback) const {
    const auto* value = Find<std::int64_t>(key);
    return value ? *value : fallback;
}

float Preferences::GetFloat(std::string_view key, float fallback) const {
    const auto* value = Find<float>(key);
    return value ? *value : fallback;
}

bool Preferences::GetBool(std::string_view key, bool fallback) const {
    const auto* value = Find<bool>(key);
    return value ? *value : fallback;
}

std::string Preferences::GetString(std::string_view key, std::string_view fallback) const {
    const auto* value = Find<std::string>(key);
    return value ? *value : std::string(fallback);
}

void Preferences::Set(std::string_view key, Value value) {
    const auto known = _values.find(key);
    if (known == _values.end()) {
        _values.emplace(key, std::move(value));
    } else if (known->second == value) {
        // The same value again causes no write. Kinds are compared too: true in place of 1 is a
        // change.
        return;
    } else {
        known->second = std::move(value);
    }
    Changed();
}

void Preferences::Changed() {
    // Only the first change sets the time. If each one moved it, a value that changes every frame
    // would put the write off for ever. With changes at 10.0 and 10.5 the write is due at 11.0.
    if (!_changed) _writeAt = Clock::Current().RealNow() + secondsToWrite;
    _changed = true;
}

void Preferences::WriteWhenDue() {
    if (_changed && Clock::Current().RealNow() >= _writeAt) Write();
}

void Preferences::Write() {
    if (!_changed || _file.empty()) return;
    Json all = Json::object();
    for (const auto& [key, value] : _values)
        all[key] = std::visit([](const auto& held) { return ToJson(held); }, value);
    // Names of accounts are in there: nobody else on this device may read it.
    _changed = !WriteFile(_file, all.dump(2, ' ', false, Json::error_handler_t::replace), FileAccess::OwnerOnly);
    // After a failure _changed stays true, so Changed leaves the later time alone and new values
    // wait for it too.
    if (!_changed) return;
    log::Error("can't write " + _file.string());
    _writeAt = Clock::Current().RealNow() + secondsToRetry;
}

}  // namespace engine
