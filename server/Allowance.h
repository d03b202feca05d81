#pragma once

#include <atomic>
#include <cstdint>
#include <string>
#include <unordered_map>

namespace server {

// Bounds what each address may add to the database, so that nobody fills the disk: `Most` bytes at once, and as many
// again within a month. The bound falls with the free space: many addresses together don't fill the disk either, and
// newcomers still find space.
class Allowance {
public:
    static inline std::atomic<std::int64_t> Most = 64 << 20;  // bytes: enough for some hundred players
    static constexpr std::uintmax_t ShareOfRoom = 64;         // an address may take one such part of the free space

    // Counts `bytes` for the address, fewer than 0 when it has deleted something. False when that is too much for a
    // disk with `free` bytes left.
    bool Take(const std::string& address, std::int64_t bytes, std::int64_t now, std::uintmax_t free);

private:
    struct Left {
        std::int64_t Bytes = 0, Since = 0;
        std::int64_t Told = 0;  // when the log last told the host that this address is full
    };
    std::unordered_map<std::string, Left> _all;
};

// As long as a Guest lives, all that its thread writes to the database counts for his address. An empty address is the
// host's, who has no bound.
class Guest {
public:
    explicit Guest(const std::string& address) { _address = address.empty() ? nullptr : &address; }
    ~Guest() { _address = nullptr; }
    Guest(const Guest&) = delete;

    static const std::string* Address() { return _address; }
    // The text that stands for the thread's address in the database; empty for the host.
    static std::string Home();
    // In rankings, prizes and the goals of teams, only so many players of another address count: anybody can make up
    // more.
    static constexpr int MostCounted = 2;

private:
    static inline thread_local const std::string* _address = nullptr;
};

}  // namespace server
