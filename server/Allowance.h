#pragma once

#include <atomic>
#include <cstdint>
#include <string>
#include <unordered_map>

namespace server {

// What each address adds to a file has a bound, so that nobody fills the disk: so much at once, and as much again
// within a month. The bound falls with the room that is left there: many addresses together don't fill the disk either,
// and somebody with little of his own is still let in when strangers have left much.
class Allowance {
public:
    static inline std::atomic<std::int64_t> Most = 64 << 20;  // bytes: enough for some hundred players
    static constexpr std::uintmax_t ShareOfRoom = 64;  // of what is free on the disk, each may take one such part

    // False when it would be too much, with so many bytes free on the disk. Taking something away makes room again.
    bool Take(const std::string& address, std::int64_t bytes, std::int64_t now, std::uintmax_t free);

private:
    struct Left {
        std::int64_t Bytes = 0, Since = 0;
        std::int64_t Told = 0;  // when the host last read of it
    };
    std::unordered_map<std::string, Left> _all;
};

// While it lives, all that its thread writes counts for that address; for the host when it is empty.
class Guest {
public:
    explicit Guest(const std::string& address) { _address = address.empty() ? nullptr : &address; }
    ~Guest() { _address = nullptr; }
    Guest(const Guest&) = delete;

    static const std::string* Address() { return _address; }
    // A text that stands for that address in the database; empty for the host.
    static std::string Home();
    // In rankings, prizes and the goals of teams at most so many players of each other address count: anybody can make
    // up more.
    static constexpr int MostCounted = 2;

private:
    static inline thread_local const std::string* _address = nullptr;
};

}  // namespace server
