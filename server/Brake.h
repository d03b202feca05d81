#pragma once

#include <cstdint>
#include <deque>
#include <mutex>
#include <string>
#include <unordered_map>

namespace server {

// Lets each `who` (a player or an address) do a thing at most `most` times within `seconds`.
class Brake {
public:
    Brake(std::size_t most, std::int64_t seconds) : _most(most), _seconds(seconds) {}

    // Counts the thing as done once more. False, and not counted, when that is too often.
    bool Take(const std::string& who, std::int64_t now);
    // True when the next Take would be refused.
    bool IsFull(const std::string& who, std::int64_t now);
    // The last Take doesn't count after all.
    void GiveBack(const std::string& who);

private:
    bool IsPast(std::int64_t time, std::int64_t now) const;

    const std::size_t _most;
    const std::int64_t _seconds;
    std::mutex _mutex;
    std::unordered_map<std::string, std::deque<std::int64_t>> _times;  // of each `who`
    // When `_times` has this many entries, Take drops each entry whose times all lie more than `_seconds` back.
    std::size_t _nextTidying = 1000;
};

}  // namespace server
