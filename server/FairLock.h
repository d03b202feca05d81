#pragma once

#include <condition_variable>
#include <cstdint>
#include <list>
#include <mutex>
#include <string>
#include <thread>
#include <unordered_map>

namespace server {

// The thread that holds it may lock it again. The addresses for which threads wait take turns (see Guest): however many
// wait for one of them, another's comes next.
class FairLock {
public:
    void lock();
    void unlock();
    bool IsMine();  // this thread holds it

private:
    struct Waiting {
        std::thread::id Thread;
        std::string Address;
        std::condition_variable Called = {};
    };

    std::mutex _mutex;
    std::thread::id _holder;
    int _depth = 0;
    std::list<Waiting*> _waiting;  // the one that came first is first
    std::uint64_t _turn = 0;
    std::unordered_map<std::string, std::uint64_t> _lastTurns;  // of those addresses
};

}  // namespace server
