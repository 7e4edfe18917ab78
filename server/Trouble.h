#pragma once

#include <stdexcept>
#include <string>

namespace server {

// What is wrong with the server's own files, and won't pass by asking again. The words are for the log, and name the
// path; whoever plays alone reads the game's text of the reason.
class Trouble : public std::runtime_error {
public:
    static constexpr const char* damagedAccounts = "SERVER_ACCOUNTS_DAMAGED";
    static constexpr const char* damagedTable = "SERVER_TABLE_DAMAGED";
    static constexpr const char* cannotWrite = "SERVER_CANNOT_WRITE";

    Trouble(const char* reason, const std::string& words) : runtime_error(words), reason(reason) {}
    const char* reason;
};

}  // namespace server
