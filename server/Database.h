#pragma once

#include <atomic>
#include <condition_variable>
#include <cstdint>
#include <filesystem>
#include <mutex>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

struct sqlite3;
struct sqlite3_stmt;

namespace server {

// One SQLite file. What a transaction wrote is safe on disk when it returns, whatever is killed after that.
class Database {
public:
    // Throws std::runtime_error, as every call here, with the reason that SQLite gives.
    explicit Database(const std::filesystem::path& file);
    ~Database();
    Database(const Database&) = delete;

    // A value for a `?` of a statement.
    struct Value {
        Value(std::string_view text) : Text(text) {}
        Value(const std::string& text) : Text(text) {}
        Value(const char* text) : Text(text) {}
        Value(std::int64_t number) : Number(number), IsNumber(true) {}
        Value(int number) : Value(std::int64_t{number}) {}
        std::string_view Text;
        std::int64_t Number = 0;
        bool IsNumber = false;
    };
    using Row = std::vector<std::string>;

    std::vector<Row> Run(const std::string& sql, const std::vector<Value>& values = {});

    // Replaces that file with a copy of what is written now.
    void CopyTo(const std::filesystem::path& file);
    // True when SQLite can make nothing of the file; one that is missing, busy or on a full disk is not damaged.
    static bool IsDamaged(const std::filesystem::path& file);

    // Its statements happen together or not at all: an exception takes them back. Returns when they are on disk.
    template <class Work>
    auto Transaction(Work work) {
        Turn turn(*this);
        auto result = work();
        turn.Finish();
        return result;
    }

private:
    // Transactions that come while another one is written go to disk together: one wait for the disk serves all.
    class Turn {
    public:
        explicit Turn(Database& database);
        ~Turn();
        void Finish();

    private:
        Database& _database;
        std::unique_lock<std::recursive_mutex> _lock;
        bool _finished = false;
    };
    void WriteWithOthers(std::unique_lock<std::recursive_mutex>& lock);

    std::recursive_mutex _mutex;
    std::atomic<int> _coming = 0;                                     // transactions that wait for their turn
    std::int64_t _done = 0, _onDisk = 0, _lostFrom = 0, _lostTo = 0;  // transactions so far
    std::condition_variable_any _written;
    sqlite3* _connection = nullptr;
    std::unordered_map<std::string, sqlite3_stmt*> _statements;
};

}  // namespace server
