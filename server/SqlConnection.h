#pragma once

#include <cstdint>
#include <filesystem>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "server/FairLock.h"

struct sqlite3;
struct sqlite3_stmt;

namespace server {

// A connection to an SQLite file, with the statements that it has prepared.
class SqlConnection {
public:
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

    SqlConnection() = default;
    SqlConnection(const SqlConnection&) = delete;
    ~SqlConnection();

    // Throws a DatabaseFailure, as Run does.
    void Open(const std::filesystem::path& file);
    // Runs one statement. Waits until no other thread uses the connection.
    std::vector<Row> Run(const std::string& sql, const std::vector<Value>& values);

    FairLock Mutex;  // recursive: Run locks it, and a caller may lock it around several statements
    sqlite3* Handle = nullptr;

private:
    std::unordered_map<std::string, sqlite3_stmt*> _statements;
};

}  // namespace server
