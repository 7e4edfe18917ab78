#pragma once

#include <optional>

#include "server/Database.h"

namespace server {

// What the server knows of one player.
struct Account {
    int id = 0;
    std::int64_t session = 0;  // of the last login: an older one is another device
    std::string name;          // empty until the player has chosen one
};

// All players, in one file. Every use stands in a Database::Work on All().
class Accounts {
public:
    explicit Accounts(const std::filesystem::path& folder);  // none: forgotten at the end
    Database& All() { return _all; }

    // Whoever knows this text is the player: it is kept as a hash alone. The first login makes the account.
    Account LogIn(const std::string& secret, bool& created);
    std::optional<Account> Find(std::int64_t id);
    bool IsNameTaken(const std::string& name);
    void Save(const Account& account);

    // What was answered to the numbered requests of this session.
    std::string Reply(const Account& account, int number);  // none: empty
    void KeepReply(const Account& account, int number, const std::string& reply);

private:
    Database _all;
};

}  // namespace server
