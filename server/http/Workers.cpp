#include "server/http/Workers.h"

#include <algorithm>
#include <chrono>
#include <ctime>
#include <utility>

namespace server {

// A home is an address from which work comes. Homes take turns. A home that has lately taken more than its share of
// the processors or of the disk rests for a moment.

// Many more threads than processors: most wait for the disk, and transactions that wait together are written together.
static constexpr std::size_t Threads = 32;
// Bytes a second that the work of one home may write. A hundred players need at most a tenth of that.
static constexpr double DiskShare = 4 << 20;
// While a home must rest, a thread looks again and again whether it has rested enough, each time after this pause.
static constexpr std::chrono::milliseconds LookAgainAfter(20);

static double Now() {
    return std::chrono::duration<double>(std::chrono::steady_clock::now().time_since_epoch()).count();
}

// Seconds of a processor that this thread has used.
static double SecondsWorked() {
    timespec time{};
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
    return static_cast<double>(time.tv_sec) + static_cast<double>(time.tv_nsec) / 1e9;
}

bool Workers::Home::MustRest(double now) const {
    static const double halfOfProcessors = std::max(std::thread::hardware_concurrency(), 1U) / 2.0;
    // In `Disk`, writing DiskShare bytes counts as one second of work. So a home that writes DiskShare bytes in each
    // second counts as busy all the time, and one that writes more must rest.
    constexpr double allTheTime = 1;
    return IsGreedy(now, halfOfProcessors) || Disk.IsGreedy(now, allTheTime);
}

Workers::Workers() {
    for (std::size_t i = 0; i < Threads; ++i) _threads.emplace_back([this] { Run(); });
}

void Workers::End() {
    {
        const std::lock_guard lock(_mutex);
        _ending = true;
    }
    _news.notify_all();
    for (std::thread& thread : _threads) thread.join();
    _threads.clear();
}

void Workers::Add(const std::string& home, Work work) {
    {
        const std::lock_guard lock(_mutex);
        _homes[home].Waiting.push_back(std::move(work));
    }
    _news.notify_one();
}

Workers::Homes::iterator Workers::Next(double now) {
    std::size_t free = Threads;
    for (const auto& [name, home] : _homes) free -= home.Running;
    // The home with the fewest running threads is next; among equals, the one whose last turn is longest ago.
    const auto order = [](const Home& home) { return std::pair(home.Running, home.LastTurn); };
    auto next = _homes.end();
    for (auto each = _homes.begin(); each != _homes.end(); ++each) {
        const Home& home = each->second;
        // A home may take another thread only while it has fewer threads than are free. So some stay free for others.
        const bool mayTakeThread = home.Running < free;
        if (home.Waiting.empty() || !mayTakeThread || home.MustRest(now)) continue;
        if (next == _homes.end() || order(home) < order(next->second)) next = each;
    }
    return next;
}

Workers::Homes::iterator Workers::Await(std::unique_lock<std::mutex>& lock) {
    while (!_ending) {
        // Next and the check for resting homes must use the same moment. Otherwise a home's rest could end between the
        // two: Next would still leave the home out, the check would find that no home rests, and its work would wait
        // for long.
        const double now = Now();
        if (const auto next = Next(now); next != _homes.end()) return next;
        const bool isAnyResting = std::ranges::any_of(
            _homes, [now](const auto& entry) { return !entry.second.Waiting.empty() && entry.second.MustRest(now); });
        // Added work wakes a thread, and a thread whose work is done looks for more. But nothing tells when a home has
        // rested enough, so this thread looks again soon.
        if (isAnyResting)
            _news.wait_for(lock, LookAgainAfter);
        else
            _news.wait(lock);
    }
    return _homes.end();
}

void Workers::Run() {
    std::unique_lock lock(_mutex);
    while (true) {
        const auto next = Await(lock);
        if (next == _homes.end()) return;
        Home& home = next->second;
        home.LastTurn = ++_turn;
        ++home.Running;
        Work work = std::move(home.Waiting.front());
        home.Waiting.pop_front();
        lock.unlock();
        const double before = SecondsWorked();
        const std::size_t writtenBefore = Written;  // bytes that this thread has written to the disk
        work();
        work = nullptr;  // what it holds is freed here, where nobody waits for the lock
        const double worked = SecondsWorked() - before;
        lock.lock();
        --home.Running;
        home.Spend(worked, Now());
        home.Disk.Spend(static_cast<double>(Written - writtenBefore) / DiskShare, Now());
        std::erase_if(_homes, [now = Now()](const auto& entry) { return entry.second.CanBeForgotten(now); });
    }
}

}  // namespace server
