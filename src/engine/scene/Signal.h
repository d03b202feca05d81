#pragma once

#include <functional>
#include <memory>
#include <utility>
#include <vector>

#include "engine/scene/Guarded.h"

namespace engine {

// A list of listeners that a component tells of something. Listeners may be added and removed while it tells, and
// one that fails keeps the news from nobody else.
template <class... Args>
class Signal {
public:
    using Listener = std::function<void(Args...)>;

    // Returns a number by which Remove finds the listener.
    int Add(Listener listener) { return Add(nullptr, std::move(listener)); }
    // The listener is left out from when its owner (an Object or Component) is destroyed.
    int Add(Entity* owner, Listener listener) {
        std::vector<Entry>& entries = Change();
        std::erase_if(entries, [](const Entry& entry) { return entry.Owned && !entry.Owner; });
        entries.push_back({++_last, owner != nullptr, owner, std::make_shared<Listener>(std::move(listener))});
        return _last;
    }
    void Remove(int number) {
        std::erase_if(Change(), [=](const Entry& entry) { return entry.Number == number; });
    }
    void RemoveOwner(Entity* owner) {
        std::erase_if(Change(), [=](const Entry& entry) { return entry.Owned && entry.Owner.Get() == owner; });
    }
    void Clear() { _listeners.reset(); }
    // The only listener from now on.
    void Replace(Listener listener) {
        Clear();
        Add(std::move(listener));
    }
    bool IsEmpty() const { return !_listeners || _listeners->empty(); }

    void operator()(Args... args) const {
        const std::shared_ptr<const std::vector<Entry>> told = _listeners;
        if (!told) return;
        for (const Entry& entry : *told) {
            if (entry.Owned && !entry.Owner) continue;
            try {
                (*entry.Call)(args...);
            } catch (const std::exception& failure) {
                LogFailure(entry.Owner, failure);
            }
        }
    }

private:
    struct Entry {
        int Number;
        bool Owned;
        Ref<Entity> Owner;
        std::shared_ptr<Listener> Call;
    };

    // A list that is being told stays as it is: changes go to a copy.
    std::vector<Entry>& Change() {
        if (!_listeners)
            _listeners = std::make_shared<std::vector<Entry>>();
        else if (_listeners.use_count() > 1)
            _listeners = std::make_shared<std::vector<Entry>>(*_listeners);
        return *_listeners;
    }

    std::shared_ptr<std::vector<Entry>> _listeners;
    int _last = 0;
};

}  // namespace engine
