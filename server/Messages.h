#pragma once

#include <span>
#include <string>

#include "engine/base/Json.h"
#include "server/Fields.h"
#include "server/Options.h"

class TableManager;

namespace server {

class Account;
class Accounts;

// What a player asks for: one small function each. All that it changes is kept when it returns; when it throws Refused,
// nothing has happened.
struct Call {
    const Fields& asked;
    Account& account;
    Accounts& accounts;  // for what concerns other players
    const TableManager& tables;
    bool test;                          // the server is one for tests
    Json& reply;                        // "is_success" stands there already
    std::vector<std::string>& leftOut;  // why each odd part of the request was; the log names the first

    // The game names its price, and counts with that one: any but the server's own is refused.
    void Pay(const char* field, const char* money, std::int64_t price) const;
    // The same in gold, for what may be asked before the game has told of all that it won: the rest is owed.
    void Owe(const char* field, std::int64_t price) const;
};
struct AccountMessage {
    std::string_view name;
    void (*answer)(const Call& call);
    bool testOnly = false;  // with these, a game writes its own account
};

constexpr int longestLogin = 200;
constexpr int adventureBoard = 10;  // the ranking of adventure levels

// By topic, each in a file of its own.
extern const std::span<const AccountMessage> playerMessages, journalMessages, itemMessages, storageMessages,
    gemMessages, heroMessages, shopMessages, marketMessages, dungeonMessages, questMessages, rankingMessages,
    mailMessages, developerMessages;

// Answers the requests of the game.
class Messages {
public:
    Messages(const Options& options, const TableManager& tables, Accounts& accounts)
        : _options(options), _tables(tables), _accounts(accounts) {}

    static std::string NameOf(const Json& request);
    // It came from this address, and was sent to this host.
    Json Answer(const Json& request, const std::string& address, const std::string& host);

private:
    Json Version(const std::string& host) const;
    Json LogIn(const Fields& asked, const std::string& address);
    Json ShowPlayer(const Fields& asked);
    const AccountMessage* Find(std::string_view name) const;  // none: unknown
    // A request that comes again, because its reply was lost, gets that reply and is not done again.
    Json Answer(const AccountMessage& message, const Fields& asked, const std::string& address);

    const Options& _options;
    const TableManager& _tables;
    Accounts& _accounts;
};

}  // namespace server
