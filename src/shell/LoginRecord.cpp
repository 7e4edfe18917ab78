/*
 * Keeps the last sign-in as one small JSON text in the device's preferences: Store writes it, Read
 * rebuilds it and Forget deletes the key.
 */
#include "shell/LoginRecord.h"

#include <nlohmann/json.hpp>

#include "core/JsonHelper.h"
#include "core/StringHelper.h"
#include "engine/files/Preferences.h"

using engine::Preferences;

namespace {

constexpr const char* LAST_LOGIN_KEY = "lastLogin";  // {"type": "GUEST", "id": "…"}

}  // namespace

std::optional<LoginRecord> LoginRecord::Read() {
    // The last argument turns exceptions off: malformed text gives a discarded value, and the
    // check for "type" decides.
    const Json stored = Json::parse(Preferences::Current().GetString(LAST_LOGIN_KEY), nullptr, false);
    std::string type;
    if (!JsonHelper::GetStringField(stored, "type", type)) return {};
    LoginRecord record;
    StringHelper::StringToEnum(type, record.type);
    // The id isn't checked, so a record without one still counts.
    JsonHelper::GetStringField(stored, "id", record.id);
    return record;
}

void LoginRecord::Store() const {
    Preferences::Current().SetString(LAST_LOGIN_KEY, Json{{"type", EnumName(type)}, {"id", id}}.dump());
}

void LoginRecord::Forget() { Preferences::Current().Delete(LAST_LOGIN_KEY); }
