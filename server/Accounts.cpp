/*
 * Keeps the accounts, their replies and their scores in an SQL database. A login turns the secret
 * into a hash, finds or creates the account by it, starts a new session and fits the state to the
 * tables. Otherwise an account comes in two parts: Find reads the columns, Load the state. Save
 * writes both, along with the forms of name and outfits that are looked up without reading the
 * state. Names are compared by what can be seen of them.
 */
#include "server/Accounts.h"

#include <openssl/evp.h>
#include <openssl/rand.h>

#include <algorithm>
#include <iterator>
#include <limits>

#include "engine/base/Utf.h"
#include "server/Account.h"
#include "server/Fields.h"

namespace server {

namespace {

// How the file came to be what it is: a later version of the game adds a line, never changes one.
constexpr const char* steps[] = {
    "CREATE TABLE accounts(id INTEGER PRIMARY KEY, login TEXT UNIQUE, session INTEGER, name TEXT UNIQUE)",
    "CREATE TABLE replies(account INTEGER, number INTEGER, reply TEXT, PRIMARY KEY(account, number)) WITHOUT ROWID",
    "ALTER TABLE accounts ADD COLUMN state TEXT NOT NULL DEFAULT ''",
    "CREATE TABLE scores(board INTEGER, week INTEGER, account INTEGER, score INTEGER, PRIMARY KEY(board, week, "
    "account))"
    " WITHOUT ROWID",
    "CREATE TABLE server AS SELECT (ABS(RANDOM() / 2) >> 32 | 1) << 32 AS number",
    "ALTER TABLE accounts ADD COLUMN last_session INTEGER",
    "ALTER TABLE accounts ADD COLUMN outfits TEXT",
    "ALTER TABLE accounts ADD COLUMN address TEXT",
    "UPDATE accounts SET address = JSON_EXTRACT(state, '$.own.address') WHERE JSON_VALID(state)",
    "CREATE INDEX best ON scores(board, week, score DESC, account)",
    "DELETE FROM replies WHERE number < (SELECT MAX(number) FROM replies AS one WHERE one.account = replies.account)",
    "ALTER TABLE accounts ADD COLUMN look TEXT",
    "UPDATE accounts SET look = name",
    "CREATE INDEX looks ON accounts(look)",
    "UPDATE accounts SET look = NULL",  // some had what can't be seen for a part of it
    "CREATE TABLE ended_sessions(session INTEGER PRIMARY KEY)",
    "INSERT OR IGNORE INTO ended_sessions SELECT last_session FROM accounts WHERE last_session IS NOT NULL",
};

// The fullest bags take a sixth, or nearly half if only rare things are in them, with a gem in each socket. As much may
// wait until the tables have it again.
constexpr std::size_t largestAccount = 1 << 20;
constexpr int keptReplies = 4;  // the game asks for the last one alone

// Gives two hexadecimal digits for each byte, the high half first: 0xAF becomes "af". Logins are
// stored and compared in this form alone, so a change here would lock out everyone.
std::string Hash(const std::string& secret) {
    unsigned char bytes[EVP_MAX_MD_SIZE];
    unsigned size = 0;
    if (!EVP_Digest(secret.data(), secret.size(), bytes, &size, EVP_sha256(), nullptr))
        throw std::runtime_error("there is no SHA-256");
    std::string text;
    for (unsigned i = 0; i < size; ++i)
        for (const int digit : {bytes[i] >> 4, bytes[i] & 15}) text += "0123456789abcdef"[digit];
    return text;
}

std::int64_t NewSession() {
    std::int64_t session = 0;
    while (session == 0) {
        if (RAND_bytes(reinterpret_cast<unsigned char*>(&session), sizeof session) != 1)
            throw std::runtime_error("no random numbers");
        // Clears the sign, so a session is positive. Zero is drawn again, as it is what an Account
        // has without a login.
        session &= std::numeric_limits<std::int64_t>::max();
    }
    return session;
}

// What can be seen of a name: no blanks, marks of direction, joiners, fillers and the like.
std::string LookOf(std::string_view name) {
    constexpr std::pair<char32_t, char32_t> unseen[] = {
        {0x00, 0x20},     {0x7F, 0xA0},       {0xAD, 0xAD},       {0x34F, 0x34F},    {0x61C, 0x61C},   {0x115F, 0x1160},
        {0x1680, 0x1680}, {0x17B4, 0x17B5},   {0x180B, 0x180F},   {0x2000, 0x200F},  {0x2028, 0x202F}, {0x205F, 0x206F},
        {0x2800, 0x2800}, {0x3000, 0x3000},   {0x3164, 0x3164},   {0xFE00, 0xFE0F},  {0xFEFF, 0xFEFF}, {0xFFA0, 0xFFA0},
        {0xFFF0, 0xFFFB}, {0x1BCA0, 0x1BCA3}, {0x1D173, 0x1D17A}, {0xE0000, 0xE0FFF}};
    // "A B" and "AB" look the same after this, so only one of them can be had. Capitals and small
    // letters stay different. A name of nothing but unseen characters gives an empty text.
    std::string look;
    while (!name.empty()) {
        const char32_t sign = engine::TakeCharacter(name);
        const auto hides = [sign](const auto& range) { return range.first <= sign && sign <= range.second; };
        if (std::ranges::none_of(unseen, hides)) engine::AppendCharacter(look, sign);
    }
    return look;
}

std::filesystem::path FileIn(const std::filesystem::path& folder) {
    // Without a folder there is no file name either, and nothing is created.
    if (folder.empty()) return {};
    std::error_code error;
    create_directories(folder, error);
    if (error) throw Trouble(Trouble::cannotWrite, folder.string() + ": " + error.message());
    return folder / "accounts.db";
}

}  // namespace

Accounts::Accounts(const Options& options, const TableManager& tables)
    : _tables(tables), _all(FileIn(options.data), options.waitsForDisk) {
    Database::Work work(_all);
    // The file itself counts the steps that it has been through: at 0 it gets them all, at 3 it
    // goes on with steps[3]. So new ones may only be added at the end.
    for (auto done = _all.Run("PRAGMA user_version").Number(0); done < std::ssize(steps);) {
        _all.Run(steps[done]);
        _all.Run(("PRAGMA user_version = " + std::to_string(++done)).c_str());
    }
    // Looks can't be computed in SQL. Accounts that have a name but no look, as after the step
    // that empties them, get theirs here.
    for (auto named = _all.Run("SELECT id, name FROM accounts WHERE look IS NULL AND name IS NOT NULL ORDER BY id");
         named; named.Next())
        _all.Run("UPDATE accounts SET look = ? WHERE id = ?", LookOf(named.Text(1)), named.Number(0));
    work.Keep();
}

Account Accounts::LogIn(const std::string& secret, const std::string& address, bool& created) {
    const std::string login = Hash(secret);
    // The login is unique, so for a known one the insertion is ignored. The first account gets
    // 1001, later ones one more than the highest id.
    _all.Run("INSERT OR IGNORE INTO accounts(id, login) SELECT COALESCE(MAX(id), 1000) + 1, ? FROM accounts", login);
    // Speaks of the latest insertion, so no other change may come between.
    created = _all.Run("SELECT changes()").Number(0) > 0;
    // Has to happen before the next statement overwrites the old session. A new account has none
    // and adds nothing.
    _all.Run("INSERT INTO ended_sessions SELECT session FROM accounts WHERE login = ? AND session IS NOT NULL", login);
    _all.Run("UPDATE accounts SET session = ?, address = ? WHERE login = ?", NewSession(), address, login);
    const auto id = _all.Run("SELECT id FROM accounts WHERE login = ?", login).Number(0);
    // Reply refuses numbers below one that is kept. With a reply 30 left over, a session that
    // counts from 1 again would be refused.
    _all.Run("DELETE FROM replies WHERE account = ?", id);
    Account account = *Find(id);
    TakeTurn(account);
    Load(account, true);
    account.stored = std::numeric_limits<std::size_t>::max();  // what waits takes more room, and nobody is kept out
    account.ForgetNames();
    Save(account);
    return account;
}

// Leaves the state unread: until Load is called, the JSON trees and the bags are empty.
std::optional<Account> Accounts::Find(std::int64_t id) {
    const auto found = _all.Run("SELECT session, name, address FROM accounts WHERE id = ?", id);
    if (!found) return {};
    Account account;
    account.id = static_cast<int>(id);
    account.session = found.Number(0);
    account.name = found.Text(1);
    account.address = found.Text(2);
    return account;
}

bool Accounts::HasEnded(std::int64_t session) {
    return bool(_all.Run("SELECT 1 FROM ended_sessions WHERE session = ?", session));
}

void Accounts::TakeTurn(const Account& account) {
    // An id can be in `_heard` only once, so a second turn fails for as long as it is there.
    if (!_heard.insert(account.id).second)
        throw std::runtime_error("player " + std::to_string(account.id) + " asks too much at once");
}

void Accounts::Load(Account& account, bool atLogin) {
    const std::string state = _all.Run("SELECT state FROM accounts WHERE id = ?", account.id).Text(0);
    account.stored = state.size();
    try {
        account.Load(state, _tables);
        // Only now, since the game learns at its start what the account has, and mustn't find it
        // changed in the middle of a session.
        if (atLogin) account.FitTo(_tables);
    } catch (const std::exception&) {  // what it says may quote the account
        throw Trouble(Trouble::damagedAccounts,
                      _all.Path() + ": account " + std::to_string(account.id) + " can't be read");
    }
}

// The server's number has its lower 32 bits clear and isn't zero, so adding an id never disturbs
// it. If it is 3 << 32, player 1001 is 12884902889.
std::int64_t Accounts::LongId(int id) { return _all.Run("SELECT number FROM server").Number(0) + id; }
std::optional<Account> Accounts::FindLong(std::int64_t id) {
    const std::int64_t first = LongId(0);
    // Takes both forms: what isn't above the server's number is looked up as a plain id.
    return Find(id > first ? id - first : id);
}

bool Accounts::IsNameTaken(const Account& account, const std::string& name) {
    const std::string look = LookOf(name);
    // A name of which nothing can be seen counts as taken. The account's own doesn't, so a player
    // may keep it or vary it by unseen characters.
    return look.empty() || _all.Run("SELECT id FROM accounts WHERE look = ? AND id <> ?", look, account.id);
}

void Accounts::Save(const Account& account) {
    const std::string state = account.State();
    // One that is already above the limit may still be saved, as long as it doesn't grow beyond
    // what it took on the disk.
    if (state.size() > std::max(largestAccount, account.stored)) throw Refused("the account is too large");
    // The column is unique, but any number of NULLs may stand in it; with empty texts only one
    // player could be without a name.
    _all.Run("UPDATE accounts SET name = NULLIF(?, ''), look = ?, address = ?, outfits = ?, state = ? WHERE id = ?",
             account.name, LookOf(account.name), account.address, account.Outfits().dump(), state, account.id);
}

bool Accounts::Knows(const std::string& secret) {
    return bool(_all.Run("SELECT id FROM accounts WHERE login = ?", Hash(secret)));
}

void Accounts::ChangeLogin(const Account& account, const std::string& old, const std::string& secret) {
    // The old secret must belong to this very account, not just to some account.
    if (!_all.Run("SELECT id FROM accounts WHERE id = ? AND login = ?", account.id, Hash(old)))
        throw Refused("somebody else's login");
    // Another account that had the new secret is left without a login. It must let go first, as
    // two can't have the same.
    _all.Run("UPDATE accounts SET login = NULL WHERE login = ?", Hash(secret));
    _all.Run("UPDATE accounts SET login = ? WHERE id = ?", Hash(secret), account.id);
}

Json Accounts::Outfits(int player) {
    const auto found = _all.Run("SELECT outfits FROM accounts WHERE id = ?", player);
    if (!found) throw Refused("no such player");
    if (const std::string outfits = found.Text(0); !outfits.empty()) return Json::parse(outfits);
    Account account{.id = player};  // earlier versions didn't keep them
    Load(account);
    return account.Outfits();
}

void Accounts::KeepScore(const Account& account, int board, int week, int score) {
    // A lower score than the one that is kept changes nothing.
    _all.Run("INSERT INTO scores VALUES(?, ?, ?, ?) ON CONFLICT DO UPDATE SET score = MAX(score, excluded.score)",
             board, week, account.id, score);
}

std::optional<Accounts::Score> Accounts::ScoreOf(const Account& account, int board, int week) {
    const auto own =
        _all.Run("SELECT score FROM scores WHERE board = ? AND week = ? AND account = ?", board, week, account.id);
    if (!own) return {};
    // Among equals the lower id is ahead, as in Best. With 90 for 1002 and 80 for both 1001 and
    // 1005, two are before 1005, which makes it third. The first condition on the score follows
    // from the others, but gives the index a range to search.
    const auto before = _all.Run(
        "SELECT COUNT(*) FROM scores WHERE board = ?1 AND week = ?2 AND score >= ?3 AND (score > ?3 OR account < ?4)",
        board, week, own.Number(0), account.id);
    return Score{account.id, account.name, static_cast<int>(own.Number(0)), static_cast<int>(before.Number(0)) + 1};
}

std::vector<Accounts::Score> Accounts::Best(int board, int week, int from, int count) {
    std::vector<Score> best;
    for (auto rows = _all.Run("SELECT account, (SELECT name FROM accounts WHERE id = account), score FROM scores"
                              " WHERE board = ? AND week = ? ORDER BY score DESC, account LIMIT ? OFFSET ?",
                              board, week, count, from);
         rows; rows.Next())
        best.push_back({static_cast<int>(rows.Number(0)), rows.Text(1), static_cast<int>(rows.Number(2)), ++from});
    return best;
}

// There are three outcomes: the kept reply for a request that is repeated, a refusal if a later
// one has been answered, and an empty text for one that is still to be done.
std::string Accounts::Reply(const Account& account, int number) {
    const auto found = _all.Run("SELECT reply FROM replies WHERE account = ? AND number = ?", account.id, number);
    if (!found && _all.Run("SELECT 1 FROM replies WHERE account = ? AND number > ?", account.id, number))
        throw Refused("a newer request is done");
    return found ? found.Text(0) : "";
}

void Accounts::KeepReply(const Account& account, int number, const std::string& reply) {
    // With 10 about to be added, those up to 6 go, and 7 to 10 remain.
    _all.Run("DELETE FROM replies WHERE account = ? AND number <= ?", account.id, number - keptReplies);
    _all.Run("INSERT INTO replies VALUES(?, ?, ?)", account.id, number, reply);
}

}  // namespace server
