/*
 * Gathers the values of up to two JSON files in one map of strings and hands them out as text or
 * whole numbers. The constructor reads the file of the content folder first, then the further one,
 * whose values replace those of the same name. Each is guarded by itself, so that a broken one
 * doesn't keep the other away.
 */
#include "engine/files/Settings.h"

#include <cstdlib>
#include <nlohmann/json.hpp>
#include <stdexcept>

#include "engine/Runtime.h"
#include "engine/base/Json.h"
#include "engine/base/Log.h"
#include "engine/base/Parse.h"
#include "engine/files/Resources.h"

namespace engine {

struct Settings::Impl {
    std::map<std::string, std::string, std::less<>> values;

    // Errors name the file and the setting, never what stands there: it may be a key.
    void Read(const std::filesystem::path& file) {
        // With exceptions off, a bad text gives a discarded value, which is no object either: one
        // message serves both cases and quotes nothing.
        const Json all = Json::parse(ReadFile(file), nullptr, false);
        if (!all.is_object()) throw std::runtime_error(file.string() + " is no JSON object");
        // What was stored before a wrong entry stays.
        for (const auto& [name, value] : all.items()) {
            if (!value.is_string() && !value.is_number())
                throw std::runtime_error(file.string() + ": " + name + " is no text or number");
            // A number is kept as JSON spells it: 8080 becomes the text 8080, which Number reads
            // back.
            values[name] = value.is_string() ? value.get<std::string>() : value.dump();
        }
    }
};

Settings& Settings::Current() { return Runtime::Current().Single<Settings>(); }

Settings::Settings() : _impl(std::make_unique<Impl>()) {
    // After a file that can't be read, whoever asks for one of its settings is told that it is missing.
    log::Guarded("settings", [&] { _impl->Read(Runtime::Current().Settings().content / "Settings.json"); });
    const char* further = std::getenv("HARROWFEN_SETTINGS");
    if (further && *further) log::Guarded("settings", [&] { _impl->Read(further); });
}

// Stands here because the unique_ptr needs the whole Impl to delete it.
Settings::~Settings() = default;

std::string Settings::Text(std::string_view name) const {
    const auto known = _impl->values.find(name);
    if (known == _impl->values.end()) throw std::runtime_error("no setting " + std::string(name));
    return known->second;
}

int Settings::Number(std::string_view name) const {
    int value = 0;
    if (!ReadNumber(Text(name), value))
        throw std::runtime_error("the setting " + std::string(name) + " is no whole number");
    return value;
}

bool Settings::Has(std::string_view name) const { return _impl->values.find(name) != _impl->values.end(); }

void Settings::Set(std::string_view name, std::string value) { _impl->values[std::string(name)] = std::move(value); }

}  // namespace engine
