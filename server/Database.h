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
#include <string>
#include <vector>

#include "server/Allowance.h"
#include "server/DatabaseFailure.h"
#include "server/DatabaseFile.h"
#include "server/SqlConnection.h"

namespace server {

// One SQLite file. What a transaction wrote is safe on disk when it returns, whatever is killed after that.
class Database {
public:
    using Value = SqlConnection::Value;
    using Row = SqlConnection::Row;

    // Throws a DatabaseFailure, as every call here, with the reason that SQLite gives.
    explicit Database(const std::filesystem::path& file);
    Database(const Database&) = delete;

    // Runs one statement. A statement that changes rows belongs into a transaction. One that reads outside of a
    // transaction sees what is on disk, and waits for no writer.
    std::vector<Row> Run(const std::string& sql, const std::vector<Value>& values = {});

    // The statements of `work` happen together or not at all: an exception takes them back. Returns when they are on
    // disk, and throws when they can't get there. No other transaction may begin in `work`.
    template <class Work>
    auto Transaction(Work work) {
        if constexpr (std::is_void_v<decltype(work())>) {
            Write(work);
        } else {
            std::optional<decltype(work())> result;
            Write([&] { result.emplace(work()); });
            return *std::move(result);
        }
    }

    // A file of an earlier version may lack columns. AddColumn adds one if it is missing; `kind` is its type in SQL.
    bool HasColumn(const std::string& table, const std::string& column);
    void AddColumn(const std::string& table, const std::string& column, const std::string& kind);

    // Copies the file as it is on disk now. `mending` saves what an earlier copy there still has and the file has lost.
    void CopyTo(const std::filesystem::path& copy, const DatabaseFile::Mending& mending = {}) const {
        DatabaseFile::Copy(_file, copy, mending);
    }

private:
    // A connection for reading. Each address uses one at a time: an address that asks for long lists without end holds
    // up no other.
    struct Reader : SqlConnection {
        std::string Address;  // for which it reads; an address that finds no free reader shares another's
        int Users = 0;        // threads that read with it, or wait for it
    };
    std::vector<Row> Read(const std::string& sql, const std::vector<Value>& values);
    Reader& TakeReader(const std::string& address);

    // Transactions that come while another one is written go to disk together: one wait for the disk serves all.
    struct Batch {
        enum class Stage { Open, OnDisk, Lost };
        Stage Reached = Stage::Open;
        std::string Reason;  // why the batch was lost
        int Size = 0;        // transactions
        std::chrono::steady_clock::time_point Begun = std::chrono::steady_clock::now();
    };
    void Write(const std::function<void()>& work);
    // Does the work as a part of the batch. An exception takes back only that part.
    void Do(const std::function<void()>& work, Batch& batch);
    void TakeBackPart(Batch& batch);
    void Commit(Batch& batch);
    // Ends the batch. Its transactions return then, or throw when it is lost.
    void Close(Batch& batch, Batch::Stage reached, const std::string& reason = "");
    bool IsInTransaction() const;
    std::int64_t BytesInUse();  // by all tables, in the file
    // Brings what stands in SQLite's log, a file beside the database, into the database. `mode` is one of SQLite's
    // checkpoint modes.
    void EmptyLog(int mode);

    SqlConnection _writer;
    std::array<Reader, 4> _readers;
    std::mutex _choosing;           // held while a thread chooses its reader
    std::atomic<int> _coming = 0;   // transactions that wait for their turn
    std::shared_ptr<Batch> _batch;  // takes the next transaction; null until one comes
    std::condition_variable_any _closed;
    std::filesystem::path _file;
    Allowance _allowance;  // how much each address may still add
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
