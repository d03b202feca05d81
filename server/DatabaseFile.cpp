#include "server/DatabaseFile.h"

#include <sqlite3.h>

#include "engine/base/LastingFile.h"
#include "server/DatabaseFailure.h"

namespace server {

// The log that a killed server has left can only be read by a connection that may write.
static constexpr int ToRead = SQLITE_OPEN_READWRITE;

bool DatabaseFile::IsDamaged(const std::filesystem::path& file) {
    if (!std::filesystem::exists(file) || std::filesystem::file_size(file) == 0) return false;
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

std::filesystem::path DatabaseFile::SetAside(const std::filesystem::path& file) {
    static constexpr const char* log = "-wal";
    const std::string name = file.string() + ".damaged";
    std::string aside = name;
    for (int i = 2; std::filesystem::exists(aside) || std::filesystem::exists(aside + log); ++i)
        aside = name + "-" + std::to_string(i);
    std::filesystem::remove(file.string() + "-shm");  // only an index of the log
    for (const char* part : {"", log}) {
        const std::string left = file.string() + part;
        if (!std::filesystem::exists(left)) continue;
        if (std::filesystem::file_size(left) > 0)
            std::filesystem::rename(left, aside + part);
        else
            std::filesystem::remove(left);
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
    const bool lacksTable = result == SQLITE_ERROR;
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

// Lets a statement call the function of a Mending.
static void CallMended(sqlite3_context* context, int, sqlite3_value** values) {
    const auto text = [&](int index) {
        const auto* value = reinterpret_cast<const char*>(sqlite3_value_text(values[index]));
        return std::string(value ? value : "");
    };
    const auto* mending = static_cast<const DatabaseFile::Mending*>(sqlite3_user_data(context));
    const std::string mended = mending->Mended(text(0), text(1));
    sqlite3_result_text(context, mended.data(), static_cast<int>(mended.size()), SQLITE_TRANSIENT);
}

// Puts back into a new copy what only the earlier one, `before`, still has.
static void Mend(const std::filesystem::path& copy, const std::filesystem::path& before,
                 DatabaseFile::Mending mending) {
    sqlite3* connection = nullptr;
    int result = sqlite3_open_v2(copy.c_str(), &connection, SQLITE_OPEN_READWRITE, nullptr);
    if (result == SQLITE_OK)
        result = sqlite3_create_function(connection, "Mended", 2, SQLITE_UTF8, &mending, &CallMended, nullptr, nullptr);
    if (result == SQLITE_OK) {
        char* attach = sqlite3_mprintf("ATTACH %Q AS before", before.c_str());
        result = sqlite3_exec(connection, attach, nullptr, nullptr, nullptr);
        sqlite3_free(attach);
    }
    if (result == SQLITE_OK) result = sqlite3_exec(connection, mending.Sql, nullptr, nullptr, nullptr);
    const std::string reason = sqlite3_errmsg(connection);
    sqlite3_close(connection);
    if (result == SQLITE_OK) return;
    std::filesystem::remove(copy);
    throw DatabaseFailure(reason);
}

void DatabaseFile::Copy(const std::filesystem::path& file, const std::filesystem::path& copy, const Mending& mending) {
    const std::string beside = copy.string() + ".new";
    std::filesystem::remove(beside);
    // A connection of its own reads what is on disk, while the writer goes on.
    sqlite3* reader = nullptr;
    int result = sqlite3_open_v2(file.c_str(), &reader, ToRead, nullptr);
    if (result == SQLITE_OK) {
        sqlite3_busy_timeout(reader, 5000);  // milliseconds
        char* command = sqlite3_mprintf("VACUUM INTO %Q", beside.c_str());
        result = sqlite3_exec(reader, command, nullptr, nullptr, nullptr);
        sqlite3_free(command);
    }
    const std::string reason = sqlite3_errmsg(reader);
    sqlite3_close(reader);
    if (result != SQLITE_OK) {
        std::filesystem::remove(beside);  // half of a copy would fill the disk further
        throw DatabaseFailure(reason);
    }
    if (mending.Sql && std::filesystem::exists(copy) && !IsDamaged(copy)) Mend(beside, copy, mending);
    if (!engine::LastingFile::Replace(beside, copy)) throw DatabaseFailure(copy.string() + " can't be written");
}

}  // namespace server
