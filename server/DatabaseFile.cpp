#include "server/DatabaseFile.h"

#include <sqlite3.h>

#include "engine/base/Files.h"
#include "engine/base/LastingFile.h"
#include "engine/base/Log.h"
#include "server/DatabaseFailure.h"

namespace server {

// SQLite writes changes into a log beside the file first. When the server is killed, the log stays, and only a
// connection that may write can read it. So a file is opened for writing even if it is only read.
static constexpr int ToRead = SQLITE_OPEN_READWRITE;
static constexpr const char* LogEnding = "-wal";  // behind the file's name

// Checks the tables and the indexes. An index that doesn't fit its table hides rows, or makes SQLite refuse to write.
static bool FindsDamage(sqlite3* connection) {
    std::string found = "ok";
    const auto take = [](void* text, int, char** row, char**) {
        *static_cast<std::string*>(text) = row[0] ? row[0] : "";
        return 0;
    };
    const int result = sqlite3_exec(connection, "PRAGMA integrity_check(1)", take, &found, nullptr);
    return result == SQLITE_CORRUPT || result == SQLITE_NOTADB || found != "ok";
}

bool DatabaseFile::RepairFails(const std::filesystem::path& file) {
    if (!std::filesystem::exists(file) || std::filesystem::file_size(file) == 0) return false;
    sqlite3* connection = nullptr;
    bool isDamaged = false;
    if (sqlite3_open(file.c_str(), &connection) == SQLITE_OK && FindsDamage(connection)) {
        const int result = sqlite3_exec(connection, "REINDEX", nullptr, nullptr, nullptr);
        const bool isPrevented = result == SQLITE_BUSY || result == SQLITE_FULL || result == SQLITE_READONLY;
        isDamaged = !isPrevented && FindsDamage(connection);
        if (result == SQLITE_OK && !isDamaged)
            engine::LogWarning("Indexes in " + file.string() + " were damaged and have been built anew");
    }
    sqlite3_close(connection);
    return isDamaged;
}

std::filesystem::path DatabaseFile::SetAside(const std::filesystem::path& file) {
    const std::string name = file.string() + ".damaged";
    std::string aside = name;
    for (int i = 2; std::filesystem::exists(aside) || std::filesystem::exists(aside + LogEnding); ++i)
        aside = name + "-" + std::to_string(i);
    std::filesystem::remove(file.string() + "-shm");  // only an index of the log
    for (const char* ending : {"", LogEnding}) {
        const std::string old = file.string() + ending;
        if (!std::filesystem::exists(old)) continue;
        if (std::filesystem::file_size(old) > 0)
            std::filesystem::rename(old, aside + ending);
        else
            std::filesystem::remove(old);
    }
    return aside;
}

std::optional<std::string> DatabaseFile::FirstValue(const std::filesystem::path& file, const std::string& sql,
                                                    const std::string& value) {
    std::error_code error;
    // An empty file isn't opened, because SQLite would delete the log that lies beside it.
    if (!std::filesystem::exists(file, error) || std::filesystem::file_size(file, error) == 0) return "";
    sqlite3* connection = nullptr;
    sqlite3_stmt* statement = nullptr;
    std::string found;
    int result = sqlite3_open_v2(file.c_str(), &connection, ToRead, nullptr);
    if (result == SQLITE_OK) result = sqlite3_prepare_v2(connection, sql.c_str(), -1, &statement, nullptr);
    const bool lacksTable = result == SQLITE_ERROR;  // SQLite's answer to a query for a missing table
    if (result == SQLITE_OK && sqlite3_bind_parameter_count(statement) > 0)
        result = sqlite3_bind_text(statement, 1, value.c_str(), -1, SQLITE_STATIC);
    if (result == SQLITE_OK) result = sqlite3_step(statement);
    if (result == SQLITE_ROW)
        if (const auto* text = reinterpret_cast<const char*>(sqlite3_column_text(statement, 0))) found = text;
    sqlite3_finalize(statement);
    sqlite3_close(connection);
    const bool isAnswered = result == SQLITE_ROW || result == SQLITE_DONE || lacksTable;
    return isAnswered ? std::optional(found) : std::nullopt;
}

// SQLite calls this where the statement of a Mending says "Mended(...)". It passes the call on to Mending::Mended.
static void CallMended(sqlite3_context* context, int, sqlite3_value** values) {
    const auto argument = [&](int index) {
        const auto* value = reinterpret_cast<const char*>(sqlite3_value_text(values[index]));
        return std::string(value ? value : "");
    };
    const auto* mending = static_cast<const DatabaseFile::Mending*>(sqlite3_user_data(context));
    const std::string mended = mending->Mended(argument(0), argument(1));
    sqlite3_result_text(context, mended.data(), static_cast<int>(mended.size()), SQLITE_TRANSIENT);
}

// Brings values back into `newCopy` that only `earlierCopy` still has: runs the statement of the Mending. If that
// fails, deletes the new copy and throws.
static void BringBack(const std::filesystem::path& newCopy, const std::filesystem::path& earlierCopy,
                      DatabaseFile::Mending mending) {
    sqlite3* connection = nullptr;
    int result = sqlite3_open_v2(newCopy.c_str(), &connection, SQLITE_OPEN_READWRITE, nullptr);
    if (result == SQLITE_OK)
        result = sqlite3_create_function(connection, "Mended", 2, SQLITE_UTF8, &mending, &CallMended, nullptr, nullptr);
    if (result == SQLITE_OK) {
        char* attach = sqlite3_mprintf("ATTACH %Q AS before", earlierCopy.c_str());
        result = sqlite3_exec(connection, attach, nullptr, nullptr, nullptr);
        sqlite3_free(attach);
    }
    if (result == SQLITE_OK) result = sqlite3_exec(connection, mending.Sql, nullptr, nullptr, nullptr);
    const std::string reason = sqlite3_errmsg(connection);
    sqlite3_close(connection);
    if (result == SQLITE_OK) return;
    std::filesystem::remove(newCopy);
    throw DatabaseFailure(reason);
}

void DatabaseFile::Copy(const std::filesystem::path& file, const std::filesystem::path& copy, const Mending& mending) {
    const std::string newCopy = copy.string() + ".new";  // replaces `copy` when it is complete
    constexpr bool onlyOwnerReads = true;
    engine::Files::Write(newCopy, "", onlyOwnerReads);  // SQLite fills an empty file, and leaves its permissions
    // This connection only reads the file. The server can go on writing through its own connection meanwhile.
    sqlite3* reader = nullptr;
    int result = sqlite3_open_v2(file.c_str(), &reader, ToRead, nullptr);
    if (result == SQLITE_OK) {
        sqlite3_busy_timeout(reader, 5000);  // milliseconds
        char* command = sqlite3_mprintf("VACUUM INTO %Q", newCopy.c_str());
        result = sqlite3_exec(reader, command, nullptr, nullptr, nullptr);
        sqlite3_free(command);
    }
    const std::string reason = sqlite3_errmsg(reader);
    sqlite3_close(reader);
    if (result != SQLITE_OK) {
        std::filesystem::remove(newCopy);  // half of a copy would fill the disk further
        throw DatabaseFailure(reason);
    }
    if (mending.Sql && std::filesystem::exists(copy) && !RepairFails(copy)) BringBack(newCopy, copy, mending);
    if (!engine::LastingFile::Replace(newCopy, copy)) throw DatabaseFailure(copy.string() + " can't be written");
}

}  // namespace server
