#pragma once

#include <filesystem>
#include <string>

namespace server {

struct Options {
    std::string host = "127.0.0.1";             // listened on, and told to the game
    int port = 0, pubPort = 0;                  // 0: a free one
    std::filesystem::path content = "content";  // the game's, for its tables
    std::filesystem::path data;                 // where the accounts are kept; none: forgotten at the end
    std::filesystem::path bundles;              // files that the game loads at its start
    bool test = false;                          // developers may write into their accounts
    std::string key, iv;                        // of all texts: the settings "rest_cipher_key" and "rest_cipher_iv"
};

}  // namespace server
