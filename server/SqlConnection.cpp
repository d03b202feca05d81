/*
 * Runs SQL on one SQLite handle and returns the rows as text. After Open, Run prepares each
 * distinct SQL text once, keeps the statement under that text, and binds, steps and resets it
 * while holding the mutex. Error codes in Run go to Throw, which separates lasting failures from
 * passing ones.
 */
#include "server/SqlConnection.h"

#include <sqlite3.h>

#include <mutex>

#include "server/DatabaseFailure.h"
#include "server/http/Workers.h"

namespace server {

[[noreturn]] static void Throw(int result, const std::string& reason) {
    switch (result & 0xff) {  // the higher bits only add detail
        case SQLITE_ERROR:
        case SQLITE_MISUSE:
        case SQLITE_RANGE:
        case SQLITE_TOOBIG:
        case SQLITE_MISMATCH:
            throw DatabaseFailure(reason);  // the same call would fail again
        default:
            throw NotWritten(reason);  // as when the disk is full: the same call may succeed later
    }
}

void SqlConnection::Open(const std::filesystem::path& file) {
    if (sqlite3_open(file.c_str(), &Handle) != SQLITE_OK)
        throw DatabaseFailure(file.string() + ": " + sqlite3_errmsg(Handle));
    // While another connection holds the file's lock, a call retries for up to five seconds. After
    // that it fails as busy, which Throw turns into NotWritten.
    sqlite3_busy_timeout(Handle, 5000);  // milliseconds
}

SqlConnection::~SqlConnection() {
    // Statements go first: sqlite3_close refuses to close a connection that still has some.
    for (const auto& [sql, statement] : _statements) sqlite3_finalize(statement);
    sqlite3_close(Handle);
}

static int Bind(sqlite3_stmt* statement, int place, const SqlConnection::Value& value) {
    // SQLITE_STATIC means that SQLite doesn't copy the text, so it must stay alive until Run has
    // read the last row.
    return value.IsNumber ? sqlite3_bind_int64(statement, place, value.Number)
                          : sqlite3_bind_text(statement, place, value.Text.data(), static_cast<int>(value.Text.size()),
                                              SQLITE_STATIC);
}

static SqlConnection::Row ReadRow(sqlite3_stmt* statement) {
    SqlConnection::Row row;
    for (int i = 0; i < sqlite3_column_count(statement); ++i) {
        // The text is fetched before its length, because fetching may convert a number to text.
        // NULL becomes an empty string.
        const auto* text = reinterpret_cast<const char*>(sqlite3_column_text(statement, i));
        row.emplace_back(text ? text : "", static_cast<std::size_t>(sqlite3_column_bytes(statement, i)));
    }
    return row;
}

std::vector<SqlConnection::Row> SqlConnection::Run(const std::string& sql, const std::vector<Value>& values) {
    const std::lock_guard lock(Mutex);
    const auto check = [&](int result) {
        if (result != SQLITE_OK && result != SQLITE_ROW && result != SQLITE_DONE)
            Throw(result, std::string(sqlite3_errmsg(Handle)) + " in: " + sql);
    };
    // A new entry starts as null and is filled through this reference. If preparing fails it stays
    // null, so the next call tries again.
    sqlite3_stmt*& statement = _statements[sql];
    if (!statement) check(sqlite3_prepare_v2(Handle, sql.c_str(), -1, &statement, nullptr));
    int place = 0;
    for (const Value& value : values) check(Bind(statement, ++place, value));
    // The workers need this count: they see to it that no client keeps the disk busy for itself.
    if (!sqlite3_stmt_readonly(statement))
        for (const Value& value : values) Workers::Written += value.Text.size();
    std::vector<Row> rows;
    int result = SQLITE_ROW;
    while ((result = sqlite3_step(statement)) == SQLITE_ROW) rows.push_back(ReadRow(statement));
    // Resetting comes before the check, so that the kept statement can be used again even when the
    // check throws.
    sqlite3_reset(statement);
    sqlite3_clear_bindings(statement);
    check(result);
    return rows;
}

}  // namespace server
