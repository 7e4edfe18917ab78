#pragma once

#include <cstdint>
#include <filesystem>
#include <fstream>
#include <vector>

#include "core/Singleton.h"

// Prepares the recording of a scenario, for the console's "/recordrequests": one file for requests and one for
// responses, open until the game ends. Nobody writes into them yet.
class RequestRecorder final : public Singleton<RequestRecorder> {
public:
    RequestRecorder();

    std::filesystem::path folder;  // Temp/Request, beside the game's content

    bool isRecording() const { return _fs.is_open(); }
    bool CanContinue() const;  // an earlier recording has left its file
    // Begins with empty files, or goes on at their ends. Raises when they can't be opened: nothing is recorded then.
    void Setup(bool isNew);
    const std::vector<std::int64_t>& NewItemIds() const { return _newItemIds; }  // of items made while it recorded

private:
    std::ofstream _fs, _fsResponse;
    std::vector<std::int64_t> _newItemIds;
};
