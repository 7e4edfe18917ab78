#pragma once

#include <chrono>
#include <filesystem>
#include <functional>
#include <string>

#include "engine/base/Log.h"
#include "server/Trouble.h"

namespace server {

struct Options {
    std::string host = "127.0.0.1";             // where it listens
    int port = 0, pubPort = 0;                  // 0: a free one
    std::filesystem::path content = "content";  // the game's, for its tables
    std::filesystem::path data;                 // where the accounts are kept; none: forgotten at the end
    std::filesystem::path bundles;              // files that the game loads at its start
    bool test = false;                          // developers may write into their accounts
    std::string key, iv;                        // of all texts: the settings "rest_cipher_key" and "rest_cipher_iv"

    bool waitsForDisk = true;                    // before it confirms anything; else a power cut may lose that
    std::chrono::milliseconds patience{10'000};  // with a connection that hasn't said what it wants
    // Is called in the server's thread.
    std::function<void(const Trouble&)> troubled = [](const Trouble& trouble) { engine::log::Error(trouble.what()); };
};

}  // namespace server
