#pragma once

#include <memory>
#include <string>
#include <string_view>

namespace engine {

// The values of one deployment: hosts, ports, keys, addresses of services. They stand in content/Settings.json, with
// HARROWFEN_SETTINGS naming a further file that goes before it; the code has no values of its own.
class Settings {
public:
    static Settings& Current();
    Settings();
    ~Settings();

    // Raises std::runtime_error naming the setting when it is missing; the value itself is never logged.
    std::string Text(std::string_view name) const;
    int Number(std::string_view name) const;
    bool Has(std::string_view name) const;
    void Set(std::string_view name, std::string value);  // for this run alone

private:
    struct Impl;
    std::unique_ptr<Impl> _impl;
};

}  // namespace engine
