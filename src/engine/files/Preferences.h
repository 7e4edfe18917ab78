#pragma once

#include <cstdint>
#include <filesystem>
#include <map>
#include <string>
#include <string_view>
#include <variant>
#include <vector>

namespace engine {

// What the game remembers on the device from run to run. Reads come from memory; the file is written shortly after a
// change and at the end. A damaged file is put aside, never overwritten; one that can't be read stays where it is.
class Preferences {
public:
    static Preferences& Current();
    Preferences();
    ~Preferences();

    bool AreKept() const { return !_file.empty(); }  // else all is forgotten at the end
    bool Has(std::string_view key) const;
    void Delete(std::string_view key);
    std::vector<std::string> Keys(std::string_view start) const;  // all that begin with it

    // The stored value when it is of this kind, else the default.
    int GetInt(std::string_view key, int fallback = 0) const;
    std::int64_t GetLong(std::string_view key, std::int64_t fallback = 0) const;
    float GetFloat(std::string_view key, float fallback = 0) const;
    bool GetBool(std::string_view key, bool fallback = false) const;
    std::string GetString(std::string_view key, std::string_view fallback = "") const;

    void SetInt(std::string_view key, int value) { Set(key, std::int64_t{value}); }
    void SetLong(std::string_view key, std::int64_t value) { Set(key, value); }
    void SetFloat(std::string_view key, float value) { Set(key, value); }
    void SetBool(std::string_view key, bool value) { Set(key, value); }
    void SetString(std::string_view key, std::string_view value) { Set(key, std::string(value)); }

    void WriteWhenDue();  // once a frame
    void Write();

private:
    using Value = std::variant<std::int64_t, float, bool, std::string>;
    void Read(const std::string& text);
    template <class V>
    const V* Find(std::string_view key) const;
    void Set(std::string_view key, Value value);
    void Changed();

    std::filesystem::path _file;
    std::map<std::string, Value, std::less<>> _values;
    bool _changed = false;
    double _writeAt = 0;  // real time
};

}  // namespace engine
