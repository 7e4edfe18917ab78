/*
 * Runs SQLite statements and groups them into transactions. Run() prepares a statement, binds its
 * values and takes the first step, so a statement without rows is done when it returns; Rows then
 * moves on with Next(). Work opens a transaction, or a savepoint inside one, and undoes it unless
 * Keep() was called. Errors of preparing and stepping end in Fail().
 */
#include "server/Database.h"

#include <sqlite3.h>

#include "server/Trouble.h"

namespace server {

namespace {

constexpr int lockPatience = 2000;  // milliseconds, while another program works with the file

[[noreturn]] void Fail(sqlite3* file, const std::string& path) {
    const std::string words = path + ": " + sqlite3_errmsg(file);
    switch (sqlite3_errcode(file)) {
        case SQLITE_CORRUPT:
        case SQLITE_NOTADB:
        case SQLITE_ERROR:  // a table or a column is missing
            throw Trouble(Trouble::damagedAccounts, words);
        case SQLITE_CANTOPEN:
        case SQLITE_PERM:
        case SQLITE_READONLY:
        case SQLITE_FULL:
        case SQLITE_IOERR:
            throw Trouble(Trouble::cannotWrite, words);
        // Among these is SQLITE_BUSY, when the lock wasn't free within lockPatience.
        default:
            throw std::runtime_error(words);
    }
}

[[noreturn]] void Fail(sqlite3* file) { Fail(file, sqlite3_db_filename(file, "main")); }

}  // namespace

Database::Database(const std::filesystem::path& file, bool waitsForDisk) : _file(nullptr, sqlite3_close) {
    sqlite3* opened = nullptr;
    const int result = sqlite3_open(file.empty() ? ":memory:" : file.c_str(), &opened);
    // SQLite hands out a handle even when opening fails. It is owned before the check, so that
    // Fail() can read its message and it still gets closed.
    _file.reset(opened);
    if (result != SQLITE_OK) Fail(opened, file);
    sqlite3_busy_timeout(opened, lockPatience);
    Run(waitsForDisk ? "PRAGMA synchronous = FULL" : "PRAGMA synchronous = OFF");
    Run("PRAGMA journal_mode = WAL");
}

std::string Database::Path() const { return sqlite3_db_filename(_file.get(), "main"); }

Database::Work::Work(Database& database) : _database(database), _alone(database._alone), _inner(database._works > 0) {
    // IMMEDIATE takes the write lock now, so that waiting for another program happens here and not
    // halfway through. If this raises, no destructor runs, which is why _works is counted up only
    // afterwards.
    _database.Run(_inner ? "SAVEPOINT inner_work" : "BEGIN IMMEDIATE");
    ++_database._works;
}

Database::Work::~Work() {
    --_database._works;
    // ROLLBACK TO leaves the savepoint standing, so it must be released too. Savepoints may share
    // a name: SQLite takes the innermost.
    const char* undo = _inner ? "ROLLBACK TO inner_work; RELEASE inner_work" : "ROLLBACK";
    if (!_kept) sqlite3_exec(_database._file.get(), undo, nullptr, nullptr, nullptr);
}

void Database::Work::Keep() {
    _database.Run(_inner ? "RELEASE inner_work" : "COMMIT");
    // Set last: when COMMIT fails, the destructor still rolls back.
    _kept = true;
}

Database::Rows Database::Prepare(const char* statement) {
    sqlite3_stmt* prepared = nullptr;
    if (sqlite3_prepare_v2(_file.get(), statement, -1, &prepared, nullptr) != SQLITE_OK) Fail(_file.get());
    Rows rows;
    rows._statement = {prepared, sqlite3_finalize};
    return rows;
}

void Database::Rows::Bind(int place, std::int64_t number) { sqlite3_bind_int64(_statement.get(), place, number); }

void Database::Rows::Bind(int place, const std::string& text) {
    // SQLITE_TRANSIENT makes SQLite copy the text, which may be gone before the statement is.
    sqlite3_bind_text(_statement.get(), place, text.data(), static_cast<int>(text.size()), SQLITE_TRANSIENT);
}

void Database::Rows::Next() {
    const int result = sqlite3_step(_statement.get());
    _there = result == SQLITE_ROW;
    if (!_there && result != SQLITE_DONE) Fail(sqlite3_db_handle(_statement.get()));
}

std::int64_t Database::Rows::Number(int column) const { return sqlite3_column_int64(_statement.get(), column); }

std::string Database::Rows::Text(int column) const {
    // Read as a blob with its length, so zero bytes inside survive; a NULL column gives an empty
    // string.
    const void* text = sqlite3_column_blob(_statement.get(), column);
    return {static_cast<const char*>(text), static_cast<std::size_t>(sqlite3_column_bytes(_statement.get(), column))};
}

}  // namespace server
