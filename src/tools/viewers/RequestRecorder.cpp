/*
 * Opens the two files of a recording and brings the list of new item ids in line with them: a new
 * recording forgets the stored ids, a continued one reads them back.
 */
#include "tools/viewers/RequestRecorder.h"

#include <nlohmann/json.hpp>

#include "engine/base/Json.h"
#include "engine/files/Preferences.h"

namespace {

constexpr const char *REQUESTS = "scenario.txt", *RESPONSES = "scenario.resp";
constexpr const char* NEW_ITEM_IDS = "new_item_ids";  // in the preferences, as a JSON array

std::ofstream Open(const std::filesystem::path& file, bool isNew) {
    std::ofstream stream(file, isNew ? std::ios::trunc : std::ios::app);
    // A stream that fails to open only sets a flag, so it is turned into an exception here.
    if (!stream) throw std::runtime_error(file.string() + " can't be written");
    return stream;
}

}  // namespace

RequestRecorder::RequestRecorder()
    : folder((engine::Runtime::Current().Settings().content / "../Temp/Request").lexically_normal()) {}

bool RequestRecorder::CanContinue() const {
    // With an error code, a folder that can't be reached counts as no recording instead of
    // raising.
    std::error_code unreachable;
    return std::filesystem::exists(folder / REQUESTS, unreachable);
}

void RequestRecorder::Setup(bool isNew) {
    std::filesystem::create_directories(folder);
    // Held locally until the second file is open too; if that raises, _fs and isRecording() are
    // unchanged.
    std::ofstream requests = Open(folder / REQUESTS, isNew);
    _fsResponse = Open(folder / RESPONSES, isNew);
    _fs = std::move(requests);

    _newItemIds.clear();
    engine::Preferences& stored = engine::Preferences::Current();
    if (isNew) return stored.Delete(NEW_ITEM_IDS);
    // Parsed without exceptions: broken text gives no array, and the list stays empty.
    const Json ids = Json::parse(stored.GetString(NEW_ITEM_IDS), nullptr, false);
    if (!ids.is_array()) return;
    for (const Json& id : ids)
        if (id.is_number_integer()) _newItemIds.push_back(id);
}
