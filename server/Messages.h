#pragma once

#include <string>

#include "engine/base/Json.h"
#include "server/Fields.h"
#include "server/Options.h"

class TableManager;

namespace server {

class Account;
class Accounts;

// What a player asks for: one small function each, in AccountMessages.cpp. All that it changes is kept when it returns;
// when it throws Refused, nothing has happened.
struct Call {
    const Fields& asked;
    Account& account;
    Accounts& accounts;  // for what concerns other players
    const TableManager& tables;
    Json& reply;  // "is_success" stands there already
};
using AccountMessage = void (*)(Call);
AccountMessage FindAccountMessage(std::string_view name);  // none: unknown

// Answers the requests of the game.
class Messages {
public:
    Messages(const Options& options, const TableManager& tables, Accounts& accounts)
        : _options(options), _tables(tables), _accounts(accounts) {}

    static std::string NameOf(const Json& request);
    Json Answer(const Json& request);

private:
    Json Version() const;
    Json LogIn(const Fields& asked);
    // A request that comes again, because its reply was lost, gets that reply and is not done again.
    Json Answer(AccountMessage message, const Fields& asked);

    const Options& _options;
    const TableManager& _tables;
    Accounts& _accounts;
};

}  // namespace server
