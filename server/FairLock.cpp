#include "server/FairLock.h"

#include <algorithm>

#include "server/Caller.h"

namespace server {

// Players call the server, and a thread does the work for each call. Caller knows the net address for which a
// thread works. When several threads wait for the lock, their addresses take turns. So a player with many calls at once
// holds up himself, and not the others.

void FairLock::lock() {
    std::unique_lock lock(_mutex);
    const std::thread::id self = std::this_thread::get_id();
    const bool isFree = _depth == 0, isMine = _holder == self;
    if (isFree || isMine) {
        ++_depth;
        _holder = self;
        return;
    }
    Waiting waiting{self, Caller::Address()};
    _waiting.push_back(&waiting);
    waiting.Called.wait(lock, [&] { return _holder == self; });
}

void FairLock::unlock() {
    const std::lock_guard lock(_mutex);
    --_depth;
    if (_depth > 0) return;  // the thread has locked it several times
    if (_waiting.empty()) {
        _lastTurns.clear();  // they only matter between threads that wait
        return;
    }
    // Next is the address whose last turn is the longest ago. An address without a turn comes first.
    const auto lastTurn = [this](const Waiting* waiting) { return _lastTurns[waiting->Address]; };
    const auto next = std::ranges::min_element(_waiting, {}, lastTurn);
    Waiting& waiting = **next;
    _waiting.erase(next);
    _lastTurns[waiting.Address] = ++_turn;
    // The lock is handed on without being free in between: so no other thread can take it first.
    _holder = waiting.Thread;
    _depth = 1;
    waiting.Called.notify_one();
}

bool FairLock::IsMine() {
    const std::lock_guard lock(_mutex);
    return _depth > 0 && _holder == std::this_thread::get_id();
}

}  // namespace server
