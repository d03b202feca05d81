#pragma once

#include <condition_variable>
#include <deque>
#include <functional>
#include <map>
#include <mutex>
#include <string>
#include <thread>
#include <vector>

#include "server/http/HomeTime.h"

namespace server {

// Threads that work for everybody. The addresses from which work comes are called homes, and take turns. However much a
// home wants, it doesn't get all threads. Nor does it get more than half of the processors' time, or all that a slow
// disk can write. So the others hardly wait.
class Workers {
public:
    using Work = std::function<void()>;
    // Bytes that this thread has written to the disk. The code that writes them adds them here.
    static inline thread_local std::size_t Written = 0;

    Workers();
    ~Workers() { End(); }

    void Add(const std::string& home, Work work);
    // Waits for the work that has begun. The rest is never done, nor is any that is added later.
    void End();

private:
    // A Home is a HomeTime, which counts the processor time that the home's work has taken.
    struct Home : HomeTime {
        HomeTime Disk;  // the time that a slow disk takes to write what this home has brought
        std::deque<Work> Waiting;
        std::size_t Running = 0;
        std::uint64_t LastTurn = 0;

        bool MustRest(double now) const;
        bool CanBeForgotten(double now) const { return Running == 0 && Waiting.empty() && !MustRest(now); }
    };
    using Homes = std::map<std::string, Home>;
    // The home whose turn it is; `_homes.end()` when none may have work done now.
    Homes::iterator Next(double now);
    // Waits until a home has its turn; `_homes.end()` when the workers shall stop.
    Homes::iterator Await(std::unique_lock<std::mutex>& lock);
    void Run();

    std::mutex _mutex;
    std::condition_variable _news;
    Homes _homes;  // homes whose work waits or runs, or did of late
    std::uint64_t _turn = 0;
    bool _ending = false;
    std::vector<std::thread> _threads;
};

}  // namespace server
