#pragma once

#include <optional>

#include "server/Database.h"

class TableManager;

namespace server {

class Account;

// All players, in one file. Every use stands in a Database::Work on All().
class Accounts {
public:
    // No folder: forgotten at the end. The tables tell what a new account has.
    Accounts(const std::filesystem::path& folder, const TableManager& tables);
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
    const TableManager& _tables;
    Database _all;
};

}  // namespace server
