#pragma once

#include <atomic>
#include <cstdint>
#include <string>
#include <unordered_map>

namespace server {

// Keeps any one address from filling the disk. Each address may add `Most` bytes to the database, and as many again in
// each month. On a nearly full disk the bound is lower, so that even a great many addresses don't fill it, and
// newcomers still find space.
class Allowance {
public:
    static inline std::atomic<std::int64_t> Most = 64 << 20;  // bytes: enough for some hundred players; tests lower it
    static constexpr std::uintmax_t PartsOfRoom = 64;         // an address may take a 64th of the free space

    // Counts the `bytes` that an address adds; below 0 when it deletes something. When they would go beyond its bound,
    // counts nothing and returns false. `now` is in unix seconds. `free` is the space left on the disk, in bytes.
    bool Take(const std::string& address, std::int64_t bytes, std::int64_t now, std::uintmax_t free);

private:
    // What an address has added. The bytes are forgotten little by little.
    struct Added {
        std::int64_t Bytes = 0;    // those that weren't forgotten yet at the moment `Since`
        std::int64_t Since = 0;    // when it last added or deleted something
        std::int64_t Refused = 0;  // when it was last refused something: not each refusal is logged
    };
    std::unordered_map<std::string, Added> _added;  // by address
};

}  // namespace server
