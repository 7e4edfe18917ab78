#include "server/Database.h"

#include <sqlite3.h>

#include <stdexcept>

namespace server {

namespace {

constexpr int lockPatience = 2000;  // milliseconds, while another program works with the file

sqlite3* Open(const std::filesystem::path& file) {
    sqlite3* opened = nullptr;
    if (sqlite3_open(file.empty() ? ":memory:" : file.c_str(), &opened) != SQLITE_OK) {
        sqlite3_close(opened);
        throw std::runtime_error(file.string() + " can't be opened");
    }
    sqlite3_busy_timeout(opened, lockPatience);
    // What is done outlives the server, however it ends, without a wait for the disk each time.
    sqlite3_exec(opened, "PRAGMA journal_mode = WAL; PRAGMA synchronous = NORMAL", nullptr, nullptr, nullptr);
    return opened;
}

}  // namespace

Database::Database(const std::filesystem::path& file) : _file(Open(file), sqlite3_close) {}

Database::Work::Work(Database& database) : _database(database), _alone(database._alone) {
    _database.Run("BEGIN IMMEDIATE");
}

Database::Work::~Work() {
    if (!_kept) sqlite3_exec(_database._file.get(), "ROLLBACK", nullptr, nullptr, nullptr);
}

void Database::Work::Keep() {
    _database.Run("COMMIT");
    _kept = true;
}

Database::Rows Database::Prepare(const char* statement) {
    sqlite3_stmt* prepared = nullptr;
    if (sqlite3_prepare_v2(_file.get(), statement, -1, &prepared, nullptr) != SQLITE_OK)
        throw std::runtime_error(sqlite3_errmsg(_file.get()));
    Rows rows;
    rows._statement = {prepared, sqlite3_finalize};
    return rows;
}

void Database::Rows::Bind(int place, std::int64_t number) { sqlite3_bind_int64(_statement.get(), place, number); }

void Database::Rows::Bind(int place, const std::string& text) {
    sqlite3_bind_text(_statement.get(), place, text.data(), static_cast<int>(text.size()), SQLITE_TRANSIENT);
}

void Database::Rows::Next() {
    const int result = sqlite3_step(_statement.get());
    _there = result == SQLITE_ROW;
    if (!_there && result != SQLITE_DONE) throw std::runtime_error(sqlite3_errmsg(sqlite3_db_handle(_statement.get())));
}

std::int64_t Database::Rows::Number(int column) const { return sqlite3_column_int64(_statement.get(), column); }

std::string Database::Rows::Text(int column) const {
    const void* text = sqlite3_column_blob(_statement.get(), column);
    return {static_cast<const char*>(text), static_cast<std::size_t>(sqlite3_column_bytes(_statement.get(), column))};
}

}  // namespace server
