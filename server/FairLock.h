#pragma once

#include <condition_variable>
#include <cstdint>
#include <list>
#include <mutex>
#include <string>
#include <thread>
#include <unordered_map>

namespace server {

// A recursive lock for which addresses take turns. Each thread works for the net address of a player (see Caller).
// However many threads of one address wait, the threads of other addresses get the lock in between.
class FairLock {
public:
    void lock();
    void unlock();
    bool IsMine();  // true when this thread holds the lock

private:
    struct Waiting {
        std::thread::id Thread;
        std::string Address;
        std::condition_variable Called = {};
    };

    std::mutex _mutex;
    std::thread::id _holder;                                    // the thread that has the lock, or had it last
    int _depth = 0;                                             // how often the holder has locked it; 0: it is free
    std::list<Waiting*> _waiting;                               // threads, in the order in which they came
    std::uint64_t _turn = 0;                                    // how often a waiting thread has got the lock
    std::unordered_map<std::string, std::uint64_t> _lastTurns;  // _turn when a thread of the address last got the lock
};

}  // namespace server
