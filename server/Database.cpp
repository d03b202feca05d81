#include "server/Database.h"

#include <sqlite3.h>

#include <stdexcept>

#include "engine/base/Log.h"

namespace server {

static constexpr int MostTogether = 50;

Database::Database(const std::filesystem::path& file) {
    std::error_code ignored;
    std::filesystem::create_directories(file.parent_path(), ignored);
    if (sqlite3_open(file.c_str(), &_connection) != SQLITE_OK) {
        const std::string reason = sqlite3_errmsg(_connection);
        sqlite3_close(_connection);
        throw std::runtime_error(file.string() + ": " + reason);
    }
    sqlite3_busy_timeout(_connection, 5000);
    Run("PRAGMA journal_mode = WAL");
    Run("PRAGMA synchronous = FULL");
}

Database::~Database() {
    for (const auto& [sql, statement] : _statements) sqlite3_finalize(statement);
    sqlite3_close(_connection);
}

std::vector<Database::Row> Database::Run(const std::string& sql, const std::vector<Value>& values) {
    const std::lock_guard lock(_mutex);
    const auto check = [&](int result) {
        if (result != SQLITE_OK && result != SQLITE_ROW && result != SQLITE_DONE)
            throw std::runtime_error(std::string(sqlite3_errmsg(_connection)) + " in: " + sql);
    };
    sqlite3_stmt*& statement = _statements[sql];
    if (!statement) check(sqlite3_prepare_v2(_connection, sql.c_str(), -1, &statement, nullptr));
    for (int i = 0; i < static_cast<int>(values.size()); ++i) {
        const Value& value = values[static_cast<std::size_t>(i)];
        check(value.IsNumber ? sqlite3_bind_int64(statement, i + 1, value.Number)
                             : sqlite3_bind_text(statement, i + 1, value.Text.data(),
                                                 static_cast<int>(value.Text.size()), SQLITE_STATIC));
    }
    std::vector<Row> rows;
    int result = SQLITE_ROW;
    while ((result = sqlite3_step(statement)) == SQLITE_ROW) {
        Row& row = rows.emplace_back();
        for (int i = 0; i < sqlite3_column_count(statement); ++i) {
            const auto* text = reinterpret_cast<const char*>(sqlite3_column_text(statement, i));
            row.emplace_back(text ? text : "", static_cast<std::size_t>(sqlite3_column_bytes(statement, i)));
        }
    }
    sqlite3_reset(statement);
    sqlite3_clear_bindings(statement);
    check(result);
    return rows;
}

void Database::CopyTo(const std::filesystem::path& file) {
    const std::string beside = file.string() + ".new";
    std::filesystem::remove(beside);
    Run("VACUUM INTO ?", {beside});
    std::filesystem::rename(beside, file);
}

bool Database::IsDamaged(const std::filesystem::path& file) {
    if (!std::filesystem::exists(file)) return false;
    sqlite3* connection = nullptr;
    std::string found = "ok";
    int result = sqlite3_open(file.c_str(), &connection);
    const auto take = [](void* text, int, char** row, char**) {
        *static_cast<std::string*>(text) = row[0] ? row[0] : "";
        return 0;
    };
    if (result == SQLITE_OK) result = sqlite3_exec(connection, "PRAGMA quick_check(1)", take, &found, nullptr);
    sqlite3_close(connection);
    return result == SQLITE_CORRUPT || result == SQLITE_NOTADB || found != "ok";
}

Database::Turn::Turn(Database& database) : _database(database) {
    ++database._coming;
    _lock = std::unique_lock(database._mutex);
    --database._coming;
    if (database._done == database._onDisk) database.Run("BEGIN IMMEDIATE");
    database.Run("SAVEPOINT turn");
}

void Database::Turn::Finish() {
    _database.Run("RELEASE turn");
    _finished = true;
    _database.WriteWithOthers(_lock);
}

Database::Turn::~Turn() {
    if (_finished) return;
    try {
        _database.Run("ROLLBACK TO turn");
        Finish();
    } catch (const std::exception& failure) {
        engine::LogError(std::string("Database: ") + failure.what());
    }
}

void Database::WriteWithOthers(std::unique_lock<std::recursive_mutex>& lock) {
    const std::int64_t mine = ++_done;
    if (_coming > 0 && _done - _onDisk < MostTogether) {
        // The next one writes this one's work too, or leaves it to one after it.
        _written.wait(lock, [&] { return _onDisk >= mine; });
        if (mine > _lostFrom && mine <= _lostTo) throw std::runtime_error("the transaction couldn't be written");
        return;
    }
    try {
        Run("COMMIT");
    } catch (...) {
        _lostFrom = _onDisk;
        _lostTo = _onDisk = _done;
        _written.notify_all();
        if (!sqlite3_get_autocommit(_connection)) Run("ROLLBACK");  // a full disk has already taken it back
        throw;
    }
    _onDisk = _done;
    _written.notify_all();
}

}  // namespace server
