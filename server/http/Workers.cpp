#include "server/http/Workers.h"

#include <algorithm>
#include <tuple>
#include <utility>

namespace server {

// A transaction waits for the disk, and those that wait together are written together.
static constexpr std::size_t Threads = 20, MostOfHome = 16;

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

Workers::Homes::iterator Workers::Next() {
    const auto order = [](const auto& entry) {
        const Home& home = entry.second;
        return std::tuple(home.Waiting.empty() || home.Running >= MostOfHome, home.Running, home.LastTurn);
    };
    const auto first = std::ranges::min_element(_homes, {}, order);
    return first == _homes.end() || std::get<0>(order(*first)) ? _homes.end() : first;
}

void Workers::Run() {
    std::unique_lock lock(_mutex);
    while (true) {
        auto next = _homes.end();
        _news.wait(lock, [&] { return _ending || (next = Next()) != _homes.end(); });
        if (_ending) return;
        Home& home = next->second;
        home.LastTurn = ++_turn;
        ++home.Running;
        Work work = std::move(home.Waiting.front());
        home.Waiting.pop_front();
        lock.unlock();
        work();
        work = nullptr;
        lock.lock();
        // Who waited because his home had enough threads needs no news: this one looks again.
        if (--home.Running == 0 && home.Waiting.empty()) _homes.erase(next);
    }
}

}  // namespace server
