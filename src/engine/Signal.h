#pragma once

#include <functional>
#include <memory>
#include <utility>
#include <vector>

#include "engine/Ref.h"

namespace engine {

// A list of listeners that a component tells of something. Listeners may be added and removed while it tells.
template <class... Args>
class Signal {
public:
    using Listener = std::function<void(Args...)>;

    // Returns a number by which Remove finds the listener.
    int Add(Listener listener) { return Add(nullptr, std::move(listener)); }
    // The listener is left out from when its owner (an Object or Component) is destroyed.
    int Add(Entity* owner, Listener listener) {
        _listeners.push_back({++_last, owner != nullptr, owner, std::make_shared<Listener>(std::move(listener))});
        return _last;
    }
    void Remove(int number) {
        std::erase_if(_listeners, [=](const Entry& entry) { return entry.Number == number; });
    }
    void RemoveOwner(Entity* owner) {
        std::erase_if(_listeners, [=](const Entry& entry) { return entry.Owned && entry.Owner.Get() == owner; });
    }
    void Clear() { _listeners.clear(); }
    // The only listener from now on.
    void Replace(Listener listener) {
        Clear();
        Add(std::move(listener));
    }
    bool IsEmpty() const { return _listeners.empty(); }

    void operator()(Args... args) const {
        const std::vector<Entry> listeners = _listeners;
        for (const Entry& entry : listeners)
            if (!entry.Owned || entry.Owner) (*entry.Call)(args...);
    }

private:
    struct Entry {
        int Number;
        bool Owned;
        Ref<Entity> Owner;
        std::shared_ptr<Listener> Call;
    };
    std::vector<Entry> _listeners;
    int _last = 0;
};

}  // namespace engine
