#pragma once

#include <array>
#include <atomic>
#include <charconv>
#include <chrono>
#include <condition_variable>
#include <cstdint>
#include <filesystem>
#include <functional>
#include <limits>
#include <memory>
#include <mutex>
#include <optional>
#include <stdexcept>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "server/Allowance.h"
#include "server/FairLock.h"

struct sqlite3;
struct sqlite3_stmt;

namespace server {

// A call that the database couldn't do. The text is SQLite's own, for the log and not for players.
struct DatabaseFailure : std::runtime_error {
    using std::runtime_error::runtime_error;
};

// The database takes nothing now, mostly because its disk is full or may not be written. The same call may succeed
// later.
struct NotWritten : DatabaseFailure {
    using DatabaseFailure::DatabaseFailure;
};

// The address for which this was to be written has used up its Allowance.
struct TooMuchLeft : NotWritten {
    using NotWritten::NotWritten;
};

// One SQLite file. What a transaction wrote is safe on disk when it returns, whatever is killed after that.
class Database {
public:
    // Throws a DatabaseFailure, as every call here, with the reason that SQLite gives.
    explicit Database(const std::filesystem::path& file);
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

    // Runs one statement. A statement that writes belongs into a transaction. One that reads outside of a transaction
    // sees what is on disk, and waits for no writer.
    std::vector<Row> Run(const std::string& sql, const std::vector<Value>& values = {});

    // A file of an earlier version may lack columns.
    bool HasColumn(const std::string& table, const std::string& column);
    void AddColumn(const std::string& table, const std::string& column, const std::string& kind);

    // A statement to run on a new copy. In it, "before" is the earlier copy, and Mended(now, before) calls the
    // function.
    struct Mending {
        const char* Sql;
        std::string (*Mended)(const std::string& now, const std::string& before);
    };
    // Replaces `file` with a copy of the database as it is on disk now. Readers and writers go on meanwhile.
    void CopyTo(const std::filesystem::path& file, const Mending& mending = {}) const;
    // True when SQLite can make nothing of the file; a file that is missing, empty, busy or on a full disk isn't
    // damaged.
    static bool IsDamaged(const std::filesystem::path& file);
    // Moves a file that no Database has open out of the way, with its log. It stays beside its old place, under the
    // name that this returns; what was kept there earlier stays, too.
    static std::filesystem::path SetAside(const std::filesystem::path& file);
    // The first value of a query's answer from a file that no Database has open. Empty when the answer has no rows, or
    // the file lacks the table or is empty. Missing when the file can't be read now.
    static std::optional<std::string> Look(const std::filesystem::path& file, const std::string& sql,
                                           const std::string& value = "");

    // The statements of `work` happen together or not at all: an exception takes them back. Returns when they are on
    // disk, and throws when they can't get there.
    template <class Work>
    auto Transaction(Work work) {
        std::optional<decltype(work())> result;
        Write([&] { result.emplace(work()); });
        return *std::move(result);
    }

private:
    // A connection with the statements that it has prepared.
    struct Line {
        FairLock Mutex;
        sqlite3* Connection = nullptr;
        std::unordered_map<std::string, sqlite3_stmt*> Statements;

        ~Line();
        void Open(const std::filesystem::path& file);
        std::vector<Row> Run(const std::string& sql, const std::vector<Value>& values);
    };
    // A connection for reading. Each address uses one at a time: an address that asks for long lists without end holds
    // up no other.
    struct Reader : Line {
        std::string Home;
        int Users = 0;  // threads that read with it, or wait for it
    };
    std::vector<Row> Read(const std::string& sql, const std::vector<Value>& values);
    // Transactions that come while another one is written go to disk together: one wait for the disk serves all.
    struct Batch {
        enum class Fate { Open, OnDisk, Lost };
        Fate End = Fate::Open;
        std::string Reason;  // why the batch was lost
        int Size = 0;
        std::chrono::steady_clock::time_point Begun = std::chrono::steady_clock::now();
    };
    void Write(const std::function<void()>& work);
    void Do(const std::function<void()>& work, Batch& batch);
    std::int64_t Size();  // bytes in use
    void TakeBackTurn(Batch& batch);
    void Commit(Batch& batch);
    void Close(Batch& batch, Batch::Fate end, const std::string& reason = "");
    bool IsInTransaction() const;
    // Brings what stands in the log into the file. `how` is a checkpoint mode of SQLite.
    void EmptyLog(int how);

    Line _writer;
    std::array<Reader, 4> _readers;
    std::mutex _choosing;           // held while a thread chooses its reader
    std::atomic<int> _coming = 0;   // transactions that wait for their turn
    std::shared_ptr<Batch> _batch;  // the batch that takes the next transaction; each waiting thread holds its own
    std::condition_variable_any _closed;
    std::filesystem::path _file;
    Allowance _allowance;
};

// The number in a column. A text that is no number counts as 0, and a number that is too large as the largest: a single
// wrong row must not end an answer for everybody.
template <class T>
T NumberIn(const std::string& text) {
    T number{};
    const auto read = std::from_chars(text.data(), text.data() + text.size(), number);
    if (read.ec != std::errc::result_out_of_range) return number;
    return text.starts_with('-') ? std::numeric_limits<T>::lowest() : std::numeric_limits<T>::max();
}

}  // namespace server
