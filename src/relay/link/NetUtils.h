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

    // A search for the address of a host. When the search fails, it begins again after a second. It ends without an
    // answer when no copy of `Wanted` is left.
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
