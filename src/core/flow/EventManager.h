#pragma once

#include <cstring>
#include <functional>
#include <memory>
#include <typeindex>
#include <utility>
#include <vector>

#include "core/UseEngine.h"
#include "core/flow/GameEvent.h"
#include "engine/base/Recycled.h"

namespace vexa {

// An event bus. What is queued in one frame is delivered in the next, in order, to the listeners of its
// exact type; an event that nobody listens to is dropped.
//
//     bus.AddListener(this, &CoinPanel::OnCoinsChanged);  // void OnCoinsChanged(const CoinsChanged&)
//     bus.QueueEvent(CoinsChanged{120});
//
// A component stops listening by itself when it is destroyed; any other listener must remove itself.
class EventManager : public Component {
public:
    template <class Event, class Owner>
    void AddListener(Owner* owner, void (Owner::*method)(const Event&)) {
        if (HasListener(owner, method)) return;
        Add({.Type = typeid(Event),
             .Id = IdOf(owner, method),
             .Life = LifetimeOf(owner),
             .Call = [owner, method](const GameEvent& event) { (owner->*method)(static_cast<const Event&>(event)); }});
    }
    // For functions that are no methods. `owner` only helps RemoveListener to find the function: even a component
    // must call RemoveListener itself.
    template <class Event>
    void AddListener(const void* owner, std::function<void(const Event&)> call) {
        Add({.Type = typeid(Event),
             .Id = {.Owner = owner},
             .Life = {},
             .Call = [call = std::move(call)](const GameEvent& event) { call(static_cast<const Event&>(event)); }});
    }

    template <class Event, class Owner>
    void RemoveListener(Owner* owner, void (Owner::*method)(const Event&)) {
        Remove(typeid(Event), IdOf(owner, method));
    }
    template <class Event>
    void RemoveListener(const void* owner) {
        Remove(typeid(Event), {.Owner = owner});
    }

    template <class Event, class Owner>
    bool HasListener(Owner* owner, void (Owner::*method)(const Event&)) const {
        return Has(typeid(Event), IdOf(owner, method));
    }
    template <class Event>
    bool HasListeners() const {
        return HasListeners(typeid(Event));
    }

    template <class Event>
    void QueueEvent(Event event) {
        Queue(MakeRecycled<Event>(std::move(event)));
    }
    void Queue(std::shared_ptr<GameEvent> event);

    // Forgets every listener of every type.
    void RemoveAll();

    void OnFrame() override;

private:
    struct ListenerId {
        const void* Owner = nullptr;
        std::array<std::byte, 2 * sizeof(void*)> Method{};  // the bytes of the method's pointer; zeros for a function
        bool operator==(const ListenerId&) const = default;
    };
    // How long a listener hears of events: a component until it is destroyed, any other one until it is removed.
    struct Lifetime {
        Ref<Component> Of;
        bool IsComponent = false;
        bool IsOver() const { return IsComponent && !Of.Get(); }
    };
    struct Listener {
        std::type_index Type;
        ListenerId Id;
        Lifetime Life;
        std::function<void(const GameEvent&)> Call;
        // A removed listener leaves `_listeners`, but an event that is just being delivered may still hold it. Then
        // this tells that it mustn't be called any more.
        bool Removed = false;
    };
    struct Queued {
        std::shared_ptr<GameEvent> Event;
        std::uint64_t Frame;  // the frame in which the event was queued
    };

    template <class Owner, class Method>
    static ListenerId IdOf(Owner* owner, Method method) {
        ListenerId id{owner, {}};
        static_assert(sizeof method <= sizeof id.Method);
        std::memcpy(id.Method.data(), &method, sizeof method);
        return id;
    }
    template <class Owner>
    static Lifetime LifetimeOf(Owner* owner) {
        if constexpr (std::is_base_of_v<Component, Owner>) return {Ref<Component>(owner), true};
        return {};
    }

    void Add(Listener listener);
    void Remove(std::type_index type, const ListenerId& id);
    bool Has(std::type_index type, const ListenerId& id) const;
    bool HasListeners(std::type_index type) const;
    void Deliver(const GameEvent& event);

    std::vector<std::shared_ptr<Listener>> _listeners;
    std::vector<Queued> _queue;
};

}  // namespace vexa
