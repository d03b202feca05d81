#pragma once

#include <functional>
#include <memory>
#include <utility>
#include <vector>

#include "engine/scene/Guarded.h"

namespace engine {

// Keeps the listeners of a Signal. This part is the same for all signals, whatever values they send.
class Listeners {
public:
    void Remove(int number);          // the listener for which Add returned this number
    void RemoveOwner(Entity* owner);  // all listeners that were added with this owner
    void Clear() { _entries.reset(); }
    bool IsEmpty() const { return !_entries || _entries->empty(); }

protected:
    struct Entry {
        int Number;
        bool Owned;  // false when the listener was added without an owner
        Ref<Entity> Owner;
        std::shared_ptr<const void> Call;
        bool HasLostOwner() const { return Owned && !Owner; }  // such a listener isn't called any more
    };

    int AddEntry(Entity* owner, std::shared_ptr<const void> call);
    std::shared_ptr<const std::vector<Entry>> Entries() const { return _entries; }

private:
    // Returns the list of listeners, so that it can be changed. If the signal is being sent right now, the list is
    // copied first. The sending then goes on with the old list, and the copy takes the change.
    std::vector<Entry>& ListToChange();

    std::shared_ptr<std::vector<Entry>> _entries;
    int _lastNumber = 0;
};

// Tells its listeners that something has happened. When one listener fails, the others are still told. A listener may
// add and remove listeners while it is told: this counts from the next sending on.
template <class... Args>
class Signal : public Listeners {
public:
    using Listener = std::function<void(Args...)>;

    // Returns a number by which Remove finds the listener.
    int Add(Listener listener) { return Add(nullptr, std::move(listener)); }
    // The listener isn't called any more once its owner (an Object or Component) is destroyed.
    int Add(Entity* owner, Listener listener) {
        return AddEntry(owner, std::make_shared<const Listener>(std::move(listener)));
    }
    // Removes all listeners, and adds this one.
    void Replace(Listener listener) {
        Clear();
        Add(std::move(listener));
    }

    void operator()(Args... args) const {
        const auto told = Entries();
        if (!told) return;
        for (const Entry& entry : *told) {
            if (entry.HasLostOwner()) continue;
            try {
                (*static_cast<const Listener*>(entry.Call.get()))(args...);
            } catch (const std::exception& failure) {
                LogFailure(entry.Owner, failure);
            }
        }
    }
};

}  // namespace engine
