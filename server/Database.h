#pragma once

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

    // Its statements happen together or not at all: an exception takes them back. One runs at a time.
    template <class Work>
    auto Transaction(Work work) {
        const std::lock_guard lock(_mutex);
        Run("BEGIN IMMEDIATE");
        try {
            auto result = work();
            Run("COMMIT");
            return result;
        } catch (...) {
            Run("ROLLBACK");
            throw;
        }
    }

private:
    std::recursive_mutex _mutex;
    sqlite3* _connection = nullptr;
    std::unordered_map<std::string, sqlite3_stmt*> _statements;
};

}  // namespace server
