#include "server/Database.h"

#include <sqlite3.h>
#include <unistd.h>

#include <algorithm>

#include "engine/base/Log.h"
#include "server/Caller.h"
#include "server/Clock.h"

namespace server {

// Several transactions are written to the disk together, as a batch. For SQLite, the whole batch is one transaction,
// and each transaction in it is a savepoint with the name "part".
//
// The first transaction of a batch has to wait for the last. So a batch ends, at the latest, with MostTogether
// transactions or after LongestTogether.
static constexpr int MostTogether = 50;  // transactions
static constexpr std::chrono::milliseconds LongestTogether(50);

// SQLite keeps two helper files beside the database. If the database is read-only when SQLite creates them, they become
// read-only, too. They stay so when the database is made writable again, and then SQLite still can't write. So this
// makes them writable.
static void UnlockHelpers(const std::filesystem::path& file) {
    if (access(file.c_str(), W_OK) != 0) return;
    for (const char* kind : {"-wal", "-shm"}) {
        std::error_code ignored;  // the helper files may not exist yet
        std::filesystem::permissions(file.string() + kind, std::filesystem::perms::owner_write,
                                     std::filesystem::perm_options::add, ignored);
    }
}

// Other users of the machine may not read the records. SQLite gives the helper files that it makes later the same
// permissions as the database.
static void HideFromOthers(const std::filesystem::path& file) {
    using std::filesystem::perms;
    std::error_code ignored;  // the file may belong to another user, and the helper files may not exist yet
    for (const char* kind : {"", "-wal", "-shm"})
        std::filesystem::permissions(file.string() + kind, perms::group_all | perms::others_all,
                                     std::filesystem::perm_options::remove, ignored);
}

Database::Database(const std::filesystem::path& file) : _file(file) {
    std::error_code ignored;
    std::filesystem::create_directories(file.parent_path(), ignored);
    UnlockHelpers(file);
    _writer.Open(file);
    HideFromOthers(file);
    Run("PRAGMA journal_mode = WAL");
    Run("PRAGMA synchronous = FULL");
    for (Reader& reader : _readers) reader.Open(file);
    // What is written goes into a log first. The log is moved into the database file before it gets long: on a small
    // disk it could take all the space, and then there would be no space left to move it.
    const auto onWritten = [](void* self, sqlite3*, const char*, int pages) {
        constexpr int Most = 250;  // pages of 4 KB
        if (pages >= Most) static_cast<Database*>(self)->EmptyLog(SQLITE_CHECKPOINT_PASSIVE);
        return SQLITE_OK;
    };
    sqlite3_wal_hook(_writer.Handle, onWritten, this);
}

// Moves the log into the database in two steps. The first step moves most of the log. That may take a second on a slow
// disk, but readers go on meanwhile. The second step moves the rest, for which the readers must pause. With the
// `mode` SQLITE_CHECKPOINT_TRUNCATE, the log's file is empty afterwards, and its space on the disk is free again.
void Database::EmptyLog(int mode) {
    sqlite3_wal_checkpoint_v2(_writer.Handle, nullptr, SQLITE_CHECKPOINT_PASSIVE, nullptr, nullptr);
    for (Reader& reader : _readers) reader.Mutex.lock();
    sqlite3_wal_checkpoint_v2(_writer.Handle, nullptr, mode, nullptr, nullptr);
    for (Reader& reader : _readers) reader.Mutex.unlock();
}

std::vector<Database::Row> Database::Run(const std::string& sql, const std::vector<Value>& values) {
    const bool onlyReads = sql.starts_with("SELECT") || sql.starts_with("WITH");
    const bool isWriting = _writer.Mutex.IsMine();  // in a transaction, this thread must see what it has written
    return onlyReads && !isWriting ? Read(sql, values) : _writer.Run(sql, values);
}

// The reader that this address uses already, so that nobody keeps several busy; else the one with the fewest users.
Database::Reader& Database::TakeReader(const std::string& address) {
    const std::lock_guard lock(_choosing);
    auto* taken = std::ranges::find_if(
        _readers, [&](const Reader& reader) { return reader.Users > 0 && reader.Address == address; });
    if (taken == _readers.end()) taken = std::ranges::min_element(_readers, {}, &Reader::Users);
    if (taken->Users++ == 0) taken->Address = address;
    return *taken;
}

std::vector<Database::Row> Database::Read(const std::string& sql, const std::vector<Value>& values) {
    const auto giveBack = [this](Reader* reader) {
        const std::lock_guard lock(_choosing);
        --reader->Users;
    };
    const std::unique_ptr<Reader, decltype(giveBack)> reader(&TakeReader(Caller::Address()), giveBack);
    return reader->Run(sql, values);
}

bool Database::HasColumn(const std::string& table, const std::string& column) {
    return !Run("SELECT 1 FROM pragma_table_info(?) WHERE name = ?", {table, column}).empty();
}

void Database::AddColumn(const std::string& table, const std::string& column, const std::string& kind) {
    if (!HasColumn(table, column)) Run("ALTER TABLE " + table + " ADD COLUMN " + column + " " + kind);
}

bool Database::IsInTransaction() const { return !sqlite3_get_autocommit(_writer.Handle); }

void Database::Write(const std::function<void()>& work) {
    ++_waiting;
    std::unique_lock lock(_writer.Mutex);
    --_waiting;
    if (!_batch) _batch = std::make_shared<Batch>();
    const std::shared_ptr<Batch> batch = _batch;
    std::exception_ptr failure;
    try {
        Do(work, *batch);
    } catch (...) {
        failure = std::current_exception();
    }
    // The last thread of a batch commits for all. This thread is the last one when no other waits to add a transaction,
    // or when the batch may not grow any more. It commits even when its own work has failed.
    const bool mustCommit = _waiting == 0 || batch->Size >= MostTogether ||
                            std::chrono::steady_clock::now() - batch->Begun > LongestTogether;
    if (batch->Reached == Batch::Stage::Open && mustCommit) Commit(*batch);
    if (failure) std::rethrow_exception(failure);
    _closed.wait(lock, [&] { return batch->Reached != Batch::Stage::Open; });
    if (batch->Reached == Batch::Stage::Lost) throw NotWritten("not written: " + batch->Reason);
}

std::int64_t Database::BytesInUse() {
    constexpr std::int64_t pageSize = 4096;
    const auto count = [this](const char* pragma) { return NumberIn<std::int64_t>(Run(pragma)[0][0]); };
    return (count("PRAGMA page_count") - count("PRAGMA freelist_count")) * pageSize;
}

void Database::Do(const std::function<void()>& work, Batch& batch) {
    try {
        if (!IsInTransaction()) Run("BEGIN IMMEDIATE");
        Run("SAVEPOINT part");
        const std::string& address = Caller::Address();
        const bool isBounded = !address.empty();  // the server's own work has no address, and may write without limit
        const std::int64_t before = isBounded ? BytesInUse() : 0;
        work();
        if (isBounded) {
            const std::int64_t added = BytesInUse() - before;
            std::error_code unknown;  // when the free space can't be found out, it counts as unlimited
            const std::uintmax_t freeSpace = std::filesystem::space(_file.parent_path(), unknown).available;
            if (!_allowance.Take(address, added, Clock::Now(), freeSpace))
                throw AllowanceUsedUp("too much comes from " + address);
        }
        Run("RELEASE part");
        ++batch.Size;
    } catch (...) {
        TakeBackPart(batch);
        throw;
    }
}

// Takes back what a failed transaction has written. The other transactions of its batch stay, if that is possible.
void Database::TakeBackPart(Batch& batch) {
    try {
        // On a full disk, SQLite may already have taken back the whole batch by itself.
        const bool isBatchLeft = IsInTransaction();
        if (isBatchLeft) {
            Run("ROLLBACK TO part");
            Run("RELEASE part");
            return;
        }
    } catch (const std::exception& failure) {
        engine::LogError(std::string("Database: ") + failure.what());
    }
    // The failed transaction couldn't be taken back alone: the batch is lost.
    Close(batch, Batch::Stage::Lost, "another transaction failed with it");
}

void Database::Commit(Batch& batch) {
    try {
        Run("COMMIT");
        Close(batch, Batch::Stage::OnDisk);
    } catch (const std::exception& failure) {
        Close(batch, Batch::Stage::Lost, failure.what());
    }
}

void Database::Close(Batch& batch, Batch::Stage reached, const std::string& reason) {
    try {
        if (IsInTransaction()) Run("ROLLBACK");  // after a COMMIT that failed, SQLite's transaction is still open
    } catch (const std::exception& failure) {
        engine::LogError(std::string("Database: ") + failure.what());
    }
    // The batch may be lost because the disk is full. An empty log gives back some space.
    if (reached == Batch::Stage::Lost) EmptyLog(SQLITE_CHECKPOINT_TRUNCATE);
    batch.Reached = reached;
    batch.Reason = reason;
    _batch.reset();
    _closed.notify_all();
}

}  // namespace server
