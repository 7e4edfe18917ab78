#pragma once

#include <cstdint>
#include <filesystem>
#include <memory>
#include <mutex>
#include <string>

struct sqlite3;
struct sqlite3_stmt;

namespace server {

// One file of SQLite. Values are bound to a statement, never written into it.
class Database {
public:
    // No file: in memory. Whatever is wrong with the file, now or later, raises a Trouble.
    explicit Database(const std::filesystem::path& file, bool waitsForDisk = true);
    std::string Path() const;

    // Whoever reads or writes holds one of these. What is done meanwhile stays if it is kept, all of it; others wait.
    // One inside another stays only if the outer one does, and only that waits for the disk.
    class Work {
    public:
        explicit Work(Database& database);
        ~Work();
        Work(const Work&) = delete;
        void Keep();

    private:
        Database& _database;
        std::lock_guard<std::recursive_mutex> _alone;
        const bool _inner;
        bool _kept = false;
    };

    class Rows {
    public:
        explicit operator bool() const { return _there; }  // whether there is one more
        void Next();
        std::int64_t Number(int column) const;
        std::string Text(int column) const;

    private:
        friend class Database;
        void Bind(int place, std::int64_t number);
        void Bind(int place, const std::string& text);

        std::unique_ptr<sqlite3_stmt, int (*)(sqlite3_stmt*)> _statement{nullptr, nullptr};
        bool _there = false;
    };
    template <class... Values>
    Rows Run(const char* statement, const Values&... values) {
        Rows rows = Prepare(statement);
        [[maybe_unused]] int place = 0;
        (rows.Bind(++place, values), ...);
        rows.Next();
        return rows;
    }

private:
    Rows Prepare(const char* statement);

    std::unique_ptr<sqlite3, int (*)(sqlite3*)> _file;
    std::recursive_mutex _alone;
    int _works = 0;  // one inside the other
};

}  // namespace server
