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

// One SQLite file, for all threads of the server. Except while the server starts, statements that change rows must be
// run in a Transaction: they happen together or not at all. What a Transaction wrote is safe on disk when it returns,
// whatever is killed after that.
class Database {
public:
    using Value = SqlConnection::Value;
    using Row = SqlConnection::Row;

    // When SQLite fails, this and all other functions throw a DatabaseFailure with SQLite's reason.
    explicit Database(const std::filesystem::path& file);
    Database(const Database&) = delete;

    // Runs one statement, and returns the rows of its answer. Each `?` in it stands for one of the `values`. Outside of
    // a transaction, a SELECT reads what is on disk, and waits for no writer.
    std::vector<Row> Run(const std::string& sql, const std::vector<Value>& values = {});

    // Runs `work` as one transaction, and returns its result. If `work` throws or the disk fails, Transaction throws,
    // and nothing is written. `work` mustn't begin another transaction.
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

    // Copies the file as it is on disk now, and replaces the earlier copy. If the file is damaged, `mending` takes lost
    // values over from the earlier copy.
    void CopyTo(const std::filesystem::path& copy, const DatabaseFile::Mending& mending = {}) const {
        DatabaseFile::Copy(_file, copy, mending);
    }

private:
    // A connection for reading. There are several, so that several threads can read at the same time.
    struct Reader : SqlConnection {
        int Users = 0;        // threads that read with this reader, or wait for it
        std::string Address;  // the net address of the request that took this reader when it was free
    };
    // An address that already has a reader gets the same one again: so nobody can keep all readers busy.
    Reader& TakeReader(const std::string& address);
    std::vector<Row> Read(const std::string& sql, const std::vector<Value>& values);

    // Transactions that are written to the disk together, because each writing takes long.
    struct Batch {
        enum class Stage { Open, OnDisk, Lost };  // Open: it takes further transactions
        Stage Reached = Stage::Open;
        std::string Reason;  // why the batch was lost
        int Size = 0;        // transactions
        std::chrono::steady_clock::time_point Begun = std::chrono::steady_clock::now();
    };
    // Runs a transaction as a part of the open batch, and returns when the batch is on disk.
    void Write(const std::function<void()>& work);
    // Runs the transaction `work` as a part of the batch. When `work` throws, only this part is taken back.
    void Do(const std::function<void()>& work, Batch& batch);
    void TakeBackPart(Batch& batch);
    void Commit(Batch& batch);
    // Ends the batch. Its transactions return then, or throw when it is lost.
    void Close(Batch& batch, Batch::Stage reached, const std::string& reason = "");
    bool IsInTransaction() const;
    std::int64_t BytesInUse();  // bytes that the tables take in the file
    // SQLite first writes into a log, a file beside the database. EmptyLog moves the content of the log into the
    // database. `mode` is one of SQLite's checkpoint modes.
    void EmptyLog(int mode);

    std::filesystem::path _file;
    SqlConnection _writer;
    std::array<Reader, 4> _readers;
    std::mutex _choosing;                 // held while a thread chooses its reader
    std::atomic<int> _waiting = 0;        // threads that wait for _writer, to add a transaction to the batch
    std::shared_ptr<Batch> _batch;        // takes the next transaction; null until one comes
    std::condition_variable_any _closed;  // wakes the threads whose batch has ended; goes with the mutex of _writer
    // Bounds how many bytes the requests from one address may add to the file, so that nobody fills the disk.
    Allowance _allowance;
};

// The number in a column, which Database::Run returns as a text. A text without a number gives 0, and a number too
// large for T gives the largest T: a single wrong row must not end an answer for everybody.
template <class T>
T NumberIn(const std::string& text) {
    T number{};
    const auto read = std::from_chars(text.data(), text.data() + text.size(), number);
    if (read.ec != std::errc::result_out_of_range) return number;
    return text.starts_with('-') ? std::numeric_limits<T>::lowest() : std::numeric_limits<T>::max();
}

}  // namespace server
