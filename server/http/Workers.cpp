#include "server/http/Workers.h"

#include <algorithm>
#include <chrono>
#include <ctime>
#include <tuple>
#include <utility>

namespace server {

// Many more threads than processors: most wait for the disk, and transactions that wait together are written together.
static constexpr std::size_t Threads = 32;
// Bytes a second that one address may have written. Some hundred players need a tenth of that.
static constexpr double DiskShare = 4 << 20;
static constexpr std::chrono::milliseconds Rest(20);  // until the next look at addresses that have taken too much

static double Now() {
    return std::chrono::duration<double>(std::chrono::steady_clock::now().time_since_epoch()).count();
}

// Seconds of a processor that this thread has used.
static double SecondsWorked() {
    timespec time{};
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
    return static_cast<double>(time.tv_sec) + static_cast<double>(time.tv_nsec) / 1e9;
}

// A home is an address from which work comes. It rests when it has taken more than half of the processors, or more than
// its share of the disk.
bool Workers::Home::MustRest(double now) const {
    static const double half = std::max(std::thread::hardware_concurrency(), 1U) / 2.0;
    constexpr double wholeShare = 1;  // of what DiskShare allows
    return IsGreedy(now, half) || Disk.IsGreedy(now, wholeShare);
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
    const auto order = [=](const auto& entry) {
        const Home& home = entry.second;
        // A home takes no more threads than it leaves free, so that the next one finds some.
        const bool mustWait = home.Waiting.empty() || home.Running >= free || home.MustRest(now);
        return std::tuple(mustWait, home.Running, home.LastTurn);
    };
    const auto first = std::ranges::min_element(_homes, {}, order);
    const bool mustAllWait = first == _homes.end() || std::get<0>(order(*first));
    return mustAllWait ? _homes.end() : first;
}

Workers::Homes::iterator Workers::Await(std::unique_lock<std::mutex>& lock) {
    while (!_ending) {
        const double now = Now();  // one moment for both looks: an address whose rest ends between them would be missed
        if (const auto next = Next(now); next != _homes.end()) return next;
        // Nothing tells this thread that an address has rested enough, so it looks again soon. An address that waits
        // for its own threads needs no look: each of those looks when it is done.
        const auto isResting = [now](const auto& entry) {
            return !entry.second.Waiting.empty() && entry.second.MustRest(now);
        };
        if (std::ranges::any_of(_homes, isResting))
            _news.wait_for(lock, Rest);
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
        const std::size_t writtenBefore = Written;  // bytes, counted by the code that writes them
        work();
        work = nullptr;  // what it holds is freed here, where nobody waits for the lock
        const double worked = SecondsWorked() - before;
        lock.lock();
        --home.Running;
        home.Spend(worked, Now());
        home.Disk.Spend(static_cast<double>(Written - writtenBefore) / DiskShare, Now());
        std::erase_if(_homes, [now = Now()](const auto& entry) { return entry.second.IsForgotten(now); });
    }
}

}  // namespace server
