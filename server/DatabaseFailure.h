#pragma once

#include <stdexcept>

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

// The call came from an address that has used up its Allowance, and so may add nothing more to the database now.
struct AllowanceUsedUp : NotWritten {
    using NotWritten::NotWritten;
};

}  // namespace server
