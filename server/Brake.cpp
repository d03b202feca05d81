#include "server/Brake.h"

#include <algorithm>

namespace server {

// A brake lets each player or address do a thing at most `_most` times within `_seconds`.

// True when a Take at `time` no longer counts.
bool Brake::IsPast(std::int64_t time, std::int64_t now) const {
    // If the clock was set back after a Take, the time of this Take lies in the future. Such a Take mustn't count: the
    // player would have to wait until the clock shows that time again.
    const bool wasClockSetBack = time > now;
    return wasClockSetBack || time <= now - _seconds;
}

bool Brake::IsFull(const std::string& who, std::int64_t now) {
    const std::lock_guard lock(_mutex);
    const auto found = _times.find(who);
    if (found == _times.end()) return false;
    const auto counts = [&](std::int64_t time) { return !IsPast(time, now); };
    return std::ranges::count_if(found->second, counts) >= static_cast<std::ptrdiff_t>(_most);
}

bool Brake::Take(const std::string& who, std::int64_t now) {
    const std::lock_guard lock(_mutex);
    const auto isPast = [&](std::int64_t time) { return IsPast(time, now); };
    if (_times.size() >= _nextTidying) {
        std::erase_if(_times, [&](const auto& entry) { return std::ranges::all_of(entry.second, isPast); });
        _nextTidying = 2 * _times.size() + 1000;
    }
    std::deque<std::int64_t>& times = _times[who];
    std::erase_if(times, isPast);
    if (times.size() >= _most) return false;
    times.push_back(now);
    return true;
}

void Brake::GiveBack(const std::string& who) {
    const std::lock_guard lock(_mutex);
    const auto found = _times.find(who);
    if (found == _times.end()) return;
    if (!found->second.empty()) found->second.pop_back();
    if (found->second.empty()) _times.erase(found);
}

}  // namespace server
