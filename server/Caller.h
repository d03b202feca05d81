#pragma once

#include <string>

namespace server {

// For whom a thread works. As long as a Caller lives, all that its thread writes to the database counts for the
// caller's address, which may write only so much (see Allowance). An empty address is the host's: he has no bound.
class Caller {
public:
    explicit Caller(const std::string& address) { _address = &address; }  // `address` must live as long
    ~Caller() { _address = nullptr; }
    Caller(const Caller&) = delete;

    // Empty for the host.
    static const std::string& Address();
    // A text that stands for the address in the database; empty for the host.
    static std::string Home();
    // Anybody can make up more players. So in an event, and for a team's goals, only this many of one address count.
    // All count at the host's address, at that of the player whose place is asked for, and where the team was founded.
    static constexpr int MostCounted = 2;

private:
    static inline thread_local const std::string* _address = nullptr;
};

}  // namespace server
