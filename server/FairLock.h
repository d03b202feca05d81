#pragma once

#include <condition_variable>
#include <cstdint>
#include <list>
#include <mutex>
#include <string>
#include <thread>
#include <unordered_map>

namespace server {

// A recursive lock that is fair between the addresses for which threads work (see Caller): however many
// threads wait for one address, another's comes next.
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
    std::uint64_t _turn = 0;                                    // the number of the last turn
    std::unordered_map<std::string, std::uint64_t> _lastTurns;  // the last turn of each address
};

}  // namespace server
