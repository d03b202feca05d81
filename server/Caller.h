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
    // Of each address only so many players count in an event or for a team's goals: anybody can make up more. At the
    // address of the player who is to be placed, and at that where the team was founded, all count.
    static constexpr int MostCounted = 2;

private:
    static inline thread_local const std::string* _address = nullptr;
};

}  // namespace server
