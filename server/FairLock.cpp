#include "server/FairLock.h"

#include <algorithm>

#include "server/Caller.h"

namespace server {

void FairLock::lock() {
    std::unique_lock lock(_mutex);
    const std::thread::id self = std::this_thread::get_id();
    if (_depth == 0 || _holder == self) {
        ++_depth;
        _holder = self;
        return;
    }
    Waiting waiting{self, Caller::Address()};
    _waiting.push_back(&waiting);
    waiting.Called.wait(lock, [&] { return _holder == self; });
}

// Hands the lock on without opening it, so that no other thread gets in between. Next is the address whose last turn is
// the longest ago: with many calls at once, a caller holds up himself and not the others.
void FairLock::unlock() {
    const std::lock_guard lock(_mutex);
    if (--_depth > 0) return;
    if (_waiting.empty()) return _lastTurns.clear();  // turns matter only between threads that wait
    const auto next =
        std::ranges::min_element(_waiting, {}, [this](const Waiting* waiting) { return _lastTurns[waiting->Address]; });
    Waiting& waiting = **next;
    _waiting.erase(next);
    _lastTurns[waiting.Address] = ++_turn;
    _holder = waiting.Thread;
    _depth = 1;
    waiting.Called.notify_one();
}

bool FairLock::IsMine() {
    const std::lock_guard lock(_mutex);
    return _depth > 0 && _holder == std::this_thread::get_id();
}

}  // namespace server
