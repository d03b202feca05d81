#include "server/Database.h"

#include <sqlite3.h>
#include <unistd.h>

#include <algorithm>

#include "engine/base/LastingFile.h"
#include "engine/base/Log.h"
#include "server/Clock.h"
#include "server/http/Workers.h"

namespace server {

// Transactions are written to disk in groups. A group has bounds, since its first transaction waits for the last.
static constexpr int MostTogether = 50;
static constexpr std::chrono::milliseconds LongestTogether(50);

[[noreturn]] static void Throw(int result, const std::string& reason) {
    switch (result & 0xff) {  // the higher bits only add detail
        case SQLITE_ERROR:
        case SQLITE_MISUSE:
        case SQLITE_RANGE:
        case SQLITE_TOOBIG:
        case SQLITE_MISMATCH:
            throw DatabaseFailure(reason);  // the same call would fail again
        default:
            throw NotWritten(reason);
    }
}

// SQLite gives its helper files the rights that the database has at that moment, and can't write while they are
// read-only: a database that was locked for a while would stay so for ever.
static void UnlockHelpers(const std::filesystem::path& file) {
    if (access(file.c_str(), W_OK) != 0) return;
    for (const char* kind : {"-wal", "-shm"}) {
        std::error_code ignored;  // the helper files may not exist yet
        std::filesystem::permissions(file.string() + kind, std::filesystem::perms::owner_write,
                                     std::filesystem::perm_options::add, ignored);
    }
}

Database::Database(const std::filesystem::path& file) : _file(file) {
    std::error_code ignored;
    std::filesystem::create_directories(file.parent_path(), ignored);
    UnlockHelpers(file);
    _writer.Open(file);
    Run("PRAGMA journal_mode = WAL");
    Run("PRAGMA synchronous = FULL");
    for (Reader& reader : _readers) reader.Open(file);
    // A long log could fill a small disk, and leave no room to bring it into the file.
    const auto onWritten = [](void* self, sqlite3*, const char*, int pages) {
        constexpr int Most = 250;  // pages of 4 KB
        if (pages >= Most) static_cast<Database*>(self)->EmptyLog(SQLITE_CHECKPOINT_PASSIVE);
        return SQLITE_OK;
    };
    sqlite3_wal_hook(_writer.Connection, onWritten, this);
}

void Database::Line::Open(const std::filesystem::path& file) {
    if (sqlite3_open(file.c_str(), &Connection) != SQLITE_OK)
        throw DatabaseFailure(file.string() + ": " + sqlite3_errmsg(Connection));
    sqlite3_busy_timeout(Connection, 5000);
}

Database::Line::~Line() {
    for (const auto& [sql, statement] : Statements) sqlite3_finalize(statement);
    sqlite3_close(Connection);
}

// Moves the log into the file in two steps. The first moves most of it, which may take a second on a slow disk, while
// readers go on. Readers pause only for the rest, which would never end while somebody reads.
void Database::EmptyLog(int how) {
    sqlite3_wal_checkpoint_v2(_writer.Connection, nullptr, SQLITE_CHECKPOINT_PASSIVE, nullptr, nullptr);
    for (Reader& reader : _readers) reader.Mutex.lock();
    sqlite3_wal_checkpoint_v2(_writer.Connection, nullptr, how, nullptr, nullptr);
    for (Reader& reader : _readers) reader.Mutex.unlock();
}

std::vector<Database::Row> Database::Run(const std::string& sql, const std::vector<Value>& values) {
    const bool onlyReads = sql.starts_with("SELECT") || sql.starts_with("WITH");
    return onlyReads && !_writer.Mutex.IsMine() ? Read(sql, values) : _writer.Run(sql, values);
}

std::vector<Database::Row> Database::Read(const std::string& sql, const std::vector<Value>& values) {
    const std::string home = Guest::Address() ? *Guest::Address() : "";
    const auto choose = [&]() -> Reader& {
        const std::lock_guard lock(_choosing);
        Reader& chosen = *std::ranges::min_element(
            _readers, {}, [&](const Reader& each) { return each.Users > 0 && each.Home == home ? -1 : each.Users; });
        if (chosen.Users++ == 0) chosen.Home = home;
        return chosen;
    };
    struct Use {
        Database& Base;
        Reader& Taken;
        ~Use() {
            const std::lock_guard lock(Base._choosing);
            --Taken.Users;
        }
    } use{*this, choose()};
    return use.Taken.Run(sql, values);
}

std::vector<Database::Row> Database::Line::Run(const std::string& sql, const std::vector<Value>& values) {
    const std::lock_guard lock(Mutex);
    const auto check = [&](int result) {
        if (result != SQLITE_OK && result != SQLITE_ROW && result != SQLITE_DONE)
            Throw(result, std::string(sqlite3_errmsg(Connection)) + " in: " + sql);
    };
    sqlite3_stmt*& statement = Statements[sql];
    if (!statement) check(sqlite3_prepare_v2(Connection, sql.c_str(), -1, &statement, nullptr));
    for (int i = 0; i < static_cast<int>(values.size()); ++i) {
        const Value& value = values[static_cast<std::size_t>(i)];
        check(value.IsNumber ? sqlite3_bind_int64(statement, i + 1, value.Number)
                             : sqlite3_bind_text(statement, i + 1, value.Text.data(),
                                                 static_cast<int>(value.Text.size()), SQLITE_STATIC));
    }
    if (!sqlite3_stmt_readonly(statement))
        for (const Value& value : values) Workers::Written += value.Text.size();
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

bool Database::HasColumn(const std::string& table, const std::string& column) {
    return !Run("SELECT 1 FROM pragma_table_info(?) WHERE name = ?", {table, column}).empty();
}

void Database::AddColumn(const std::string& table, const std::string& column, const std::string& kind) {
    if (!HasColumn(table, column)) Run("ALTER TABLE " + table + " ADD COLUMN " + column + " " + kind);
}

static void CallMended(sqlite3_context* context, int, sqlite3_value** values) {
    const auto text = [&](int index) {
        const auto* value = reinterpret_cast<const char*>(sqlite3_value_text(values[index]));
        return std::string(value ? value : "");
    };
    const auto* mending = static_cast<const Database::Mending*>(sqlite3_user_data(context));
    const std::string mended = mending->Mended(text(0), text(1));
    sqlite3_result_text(context, mended.data(), static_cast<int>(mended.size()), SQLITE_TRANSIENT);
}

static void Mend(const std::filesystem::path& copy, const std::filesystem::path& before, Database::Mending mending) {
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

void Database::CopyTo(const std::filesystem::path& file, const Mending& mending) const {
    const std::string beside = file.string() + ".new";
    std::filesystem::remove(beside);
    // A connection of its own reads what is on disk, while the writer goes on.
    sqlite3* reader = nullptr;
    int result = sqlite3_open_v2(_file.c_str(), &reader, SQLITE_OPEN_READWRITE, nullptr);
    if (result == SQLITE_OK) {
        sqlite3_busy_timeout(reader, 5000);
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
    if (mending.Sql && std::filesystem::exists(file) && !IsDamaged(file)) Mend(beside, file, mending);
    if (!engine::LastingFile::Replace(beside, file)) throw DatabaseFailure(file.string() + " can't be written");
}

bool Database::IsDamaged(const std::filesystem::path& file) {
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

std::filesystem::path Database::SetAside(const std::filesystem::path& file) {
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

std::optional<std::string> Database::Look(const std::filesystem::path& file, const std::string& sql,
                                          const std::string& value) {
    std::error_code error;
    // SQLite would throw away the log of an empty file.
    if (!std::filesystem::exists(file, error) || std::filesystem::file_size(file, error) == 0) return "";
    sqlite3* connection = nullptr;
    sqlite3_stmt* statement = nullptr;
    std::string found;
    int result = sqlite3_open_v2(file.c_str(), &connection, SQLITE_OPEN_READWRITE, nullptr);
    if (result == SQLITE_OK) result = sqlite3_prepare_v2(connection, sql.c_str(), -1, &statement, nullptr);
    const bool lacksTable = result == SQLITE_ERROR;
    if (result == SQLITE_OK && sqlite3_bind_parameter_count(statement) > 0)
        result = sqlite3_bind_text(statement, 1, value.c_str(), -1, SQLITE_STATIC);
    if (result == SQLITE_OK) result = sqlite3_step(statement);
    if (result == SQLITE_ROW)
        if (const auto* text = reinterpret_cast<const char*>(sqlite3_column_text(statement, 0))) found = text;
    sqlite3_finalize(statement);
    sqlite3_close(connection);
    if (result != SQLITE_ROW && result != SQLITE_DONE && !lacksTable) return std::nullopt;
    return found;
}

bool Database::IsInTransaction() const { return !sqlite3_get_autocommit(_writer.Connection); }

void Database::Write(const std::function<void()>& work) {
    ++_coming;
    std::unique_lock lock(_writer.Mutex);
    --_coming;
    if (!_batch) _batch = std::make_shared<Batch>();
    const std::shared_ptr<Batch> batch = _batch;
    std::exception_ptr failure;
    try {
        Do(work, *batch);
    } catch (...) {
        failure = std::current_exception();
    }
    // The next thread puts this one's work on disk with its own, or leaves that to a later one; so the last one always
    // writes.
    const bool isLast = _coming == 0 || batch->Size >= MostTogether ||
                        std::chrono::steady_clock::now() - batch->Begun > LongestTogether;
    if (batch->End == Batch::Fate::Open && isLast) Commit(*batch);
    if (failure) std::rethrow_exception(failure);
    _closed.wait(lock, [&] { return batch->End != Batch::Fate::Open; });
    if (batch->End == Batch::Fate::Lost) throw NotWritten("not written: " + batch->Reason);
}

std::int64_t Database::Size() {
    constexpr std::int64_t pageSize = 4096;
    const auto count = [this](const char* pragma) { return NumberIn<std::int64_t>(Run(pragma)[0][0]); };
    return (count("PRAGMA page_count") - count("PRAGMA freelist_count")) * pageSize;
}

void Database::Do(const std::function<void()>& work, Batch& batch) {
    try {
        if (batch.Size == 0 && !IsInTransaction()) Run("BEGIN IMMEDIATE");
        Run("SAVEPOINT turn");
        const std::string* guest = Guest::Address();
        const std::int64_t before = guest ? Size() : 0;
        work();
        std::error_code unknown;  // without an answer, the free space sets no bound
        if (guest && !_allowance.Take(*guest, Size() - before, Clock::Now(),
                                      std::filesystem::space(_file.parent_path(), unknown).available))
            throw TooMuchLeft("too much comes from " + *guest);
        Run("RELEASE turn");
        ++batch.Size;
    } catch (...) {
        TakeBackTurn(batch);
        throw;
    }
}

// On a full disk SQLite may already have taken back the whole transaction, with what others did in it.
void Database::TakeBackTurn(Batch& batch) {
    try {
        if (IsInTransaction()) {
            Run("ROLLBACK TO turn");
            Run("RELEASE turn");
            return;
        }
    } catch (const std::exception& failure) {
        engine::LogError(std::string("Database: ") + failure.what());
    }
    Close(batch, Batch::Fate::Lost, "another transaction failed with it");
}

void Database::Commit(Batch& batch) {
    try {
        Run("COMMIT");
        Close(batch, Batch::Fate::OnDisk);
    } catch (const std::exception& failure) {
        Close(batch, Batch::Fate::Lost, failure.what());
    }
}

void Database::Close(Batch& batch, Batch::Fate end, const std::string& reason) {
    if (IsInTransaction()) try {
            Run("ROLLBACK");
        } catch (const std::exception& failure) {
            engine::LogError(std::string("Database: ") + failure.what());
        }
    // What waits in the log may be all that fills the disk.
    if (end == Batch::Fate::Lost) EmptyLog(SQLITE_CHECKPOINT_TRUNCATE);
    batch.End = end;
    batch.Reason = reason;
    _batch.reset();
    _closed.notify_all();
}

}  // namespace server
