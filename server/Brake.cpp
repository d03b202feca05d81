#include "server/Brake.h"

#include <algorithm>

namespace server {

bool Brake::Take(const std::string& who, std::int64_t now) {
    const std::lock_guard lock(_mutex);
    // A clock that was set back makes nobody wait.
    const auto isPast = [&](std::int64_t time) { return time > now || time <= now - _seconds; };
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
