#pragma once

#include <string>

namespace server {

// For whom a thread works. As long as a Caller lives, all that its thread writes to the database counts for the
// caller's address. An empty address is the host's, who has no bound.
class Caller {
public:
    explicit Caller(const std::string& address) { _address = &address; }
    ~Caller() { _address = nullptr; }
    Caller(const Caller&) = delete;

    // Empty for the host.
    static const std::string& Address();
    // A text that stands for the address in the database; empty for the host.
    static std::string Home();
    // The most players of one address that count for players elsewhere, in rankings, prizes and the goals of teams:
    // anybody can make up more.
    static constexpr int MostCounted = 2;

private:
    static inline thread_local const std::string* _address = nullptr;
};

}  // namespace server
