#include "core/flow/EventManager.h"

#include <algorithm>

namespace vexa {

static RegisterComponent<EventManager> registered("EventManager");

void EventManager::Add(Listener listener) {
    std::erase_if(_listeners, [](const auto& known) { return known->Life.IsOver(); });
    _listeners.push_back(std::make_shared<Listener>(std::move(listener)));
}

void EventManager::Remove(std::type_index type, const ListenerId& id) {
    std::erase_if(_listeners, [&](const auto& listener) {
        const bool match = listener->Type == type && listener->Id == id;
        listener->Removed |= match;
        return match;
    });
}

bool EventManager::Has(std::type_index type, const ListenerId& id) const {
    return std::ranges::any_of(_listeners, [&](const auto& listener) {
        return listener->Type == type && listener->Id == id && !listener->Life.IsOver();
    });
}

bool EventManager::HasListeners(std::type_index type) const {
    return std::ranges::any_of(
        _listeners, [&](const auto& listener) { return listener->Type == type && !listener->Life.IsOver(); });
}

void EventManager::RemoveAll() {
    for (const auto& listener : _listeners) listener->Removed = true;
    _listeners.clear();
}

void EventManager::Queue(std::shared_ptr<GameEvent> event) {
    if (!event) return;
    const GameEvent& queued = *event;
    if (!HasListeners(typeid(queued))) return;
    _queue.push_back({std::move(event), Time::FrameCount()});
}

void EventManager::OnFrame() {
    std::size_t told = 0;
    for (; told < _queue.size() && _queue[told].Frame < Time::FrameCount(); ++told) {
        // The event is taken out before it is delivered. If a listener throws, the next frame doesn't deliver it again.
        const auto event = std::exchange(_queue[told].Event, nullptr);
        if (event) Deliver(*event);
    }
    _queue.erase(_queue.begin(), _queue.begin() + static_cast<std::ptrdiff_t>(told));
}

// A listener that is told of an event may add and remove listeners, also itself. Removed listeners aren't told any
// more, and new ones hear only of later events.
void EventManager::Deliver(const GameEvent& event) {
    const std::type_index type = typeid(event);
    std::pmr::vector<std::shared_ptr<Listener>> due(RecycledMemory());
    due.reserve(_listeners.size());
    std::ranges::copy_if(_listeners, std::back_inserter(due), [&](const auto& l) { return l->Type == type; });
    for (const auto& listener : due)
        if (!listener->Removed && !listener->Life.IsOver()) listener->Call(event);
}

}  // namespace vexa
