#pragma once

#include <deque>
#include <future>
#include <memory>
#include <mutex>
#include <string>

#include "core/UseEngine.h"
#include "engine/base/Random.h"
#include "protocol/relay/SteadyTime.h"

namespace vexa::relay {

struct RelayServerClientNetUtils {
    static double TimestampSeconds() { return SteadyTime(); }
    static engine::Random& Random() { return engine::Random::Shared(); }

    // An address that is being looked up, again and again until it is found or nobody keeps `Wanted`.
    struct Lookup {
        std::future<std::string> Address;
        std::shared_ptr<void> Wanted;
    };
    static Lookup GetIp(const std::string& host);
};

// The newest items, up to a limit.
template <class T>
class FixedSizedQueue {
public:
    explicit FixedSizedQueue(std::size_t limit) : Limit(limit) {}

    const std::size_t Limit;

    void Enqueue(T item) {
        const std::lock_guard lock(_lock);
        _items.push_back(std::move(item));
        while (_items.size() > Limit) _items.pop_front();
    }
    void Clear() {
        const std::lock_guard lock(_lock);
        _items.clear();
    }
    std::deque<T> Items() const {
        const std::lock_guard lock(_lock);
        return _items;
    }

private:
    mutable std::mutex _lock;
    std::deque<T> _items;
};

}  // namespace vexa::relay
