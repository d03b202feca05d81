#pragma once

#include <string>

namespace server {

// The net address for which a thread works. As long as a Caller lives, all that its thread writes to the database
// counts for that address, and each address may write only so much (see Allowance). A thread without a Caller works for
// the server itself: its address is an empty text, and nothing bounds what it writes.
class Caller {
public:
    explicit Caller(const std::string& address) { _address = &address; }  // `address` must live as long
    ~Caller() { _address = nullptr; }
    Caller(const Caller&) = delete;

    static const std::string& Address();
    // A hash of the address. The database keeps only this hash, so that nobody can read the address there. Empty
    // without an address.
    static std::string AddressHash();

    // How many players of one address are counted where their number matters to others, as in the ranking of an event.
    // Without this limit, one person could log in under many names and push all others down.
    static constexpr int MostCounted = 2;

private:
    static inline thread_local const std::string* _address = nullptr;
};

}  // namespace server
