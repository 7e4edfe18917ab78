#pragma once

#include <optional>
#include <set>
#include <string>
#include <vector>

#include "engine/base/Json.h"
#include "server/Database.h"
#include "server/Options.h"

class TableManager;

namespace server {

class Account;

// All players, in one file. Every use stands in a Database::Work on All().
class Accounts {
public:
    // The tables tell what a new account has.
    Accounts(const Options& options, const TableManager& tables);
    Database& All() { return _all; }

    // Whoever knows this text is the player: it is kept as a hash alone. The first login makes the account.
    Account LogIn(const std::string& secret, const std::string& address, bool& created);
    std::optional<Account> Find(std::int64_t id);  // who it is, without what it has
    bool HasEnded(std::int64_t session);           // since another login followed; false for one that is unknown
    // The rest, which takes its time. A game that is running keeps to the tables with which it has begun.
    void Load(Account& account, bool atLogin = false);
    // A game asks one request after another: whoever comes twice in a round is sent away.
    void TakeTurn(const Account& account);
    void BeginRound() { _heard.clear(); }
    // Every server counts its accounts from the same number. Their long ids are no other server's; the short ones do as
    // well.
    std::int64_t LongId(int id);
    std::optional<Account> FindLong(std::int64_t id);
    // By somebody else, or by one that looks the same. What can't be seen at all is no name.
    bool IsNameTaken(const Account& account, const std::string& name);
    void Save(const Account& account);  // refused when it has grown beyond what a game can fill

    // The same player, who will be known by another text from now on. An account that had it is lost.
    bool Knows(const std::string& secret);
    void ChangeLogin(const Account& account, const std::string& old, const std::string& secret);
    Json Outfits(int player);

    // Rankings, by board and week; 0 for all time.
    struct Score {
        int player = 0;
        std::string name;
        int score = 0, rank = 0;  // from 1 on
    };
    void KeepScore(const Account& account, int board, int week, int score);  // the best one stays
    std::optional<Score> ScoreOf(const Account& account, int board, int week);
    std::vector<Score> Best(int board, int week, int from = 0, int count = 10);

    // What was answered to the last numbered requests of this session. An older number is refused.
    std::string Reply(const Account& account, int number);  // none: empty
    void KeepReply(const Account& account, int number, const std::string& reply);

private:
    const TableManager& _tables;
    Database _all;
    std::set<int> _heard;
};

}  // namespace server
