/*
 * Applies updates to statistics and passes them on to listeners. Each kind of statistic changes
 * its own values first and then calls Raise, so listeners see the new total beside the update. Car
 * and league statistics share AddCounters, which can also hand the update to an overall statistic.
 */
#include "player/record/Stat.h"

#include <algorithm>

#include "engine/base/Recycled.h"

namespace vexa {

void Stat::RegisterListener(GameEventListener* listener) { _listeners.push_back(listener); }

void Stat::UnRegisterListener(GameEventListener* listener) {
    // Only the first match goes: a listener that registered twice is still told once.
    const auto found = std::ranges::find_if(_listeners, [&](const auto& each) { return each.Get() == listener; });
    if (found != _listeners.end()) _listeners.erase(found);
}

void Stat::Raise(const Stat& update) {
    // A copy: a listener may register or remove listeners.
    const std::pmr::vector<Ref<GameEventListener>> listeners(_listeners.begin(), _listeners.end(), RecycledMemory());
    // A listener removed during this loop is still in the copy and still gets this update.
    for (const Ref<GameEventListener>& listener : listeners)
        if (listener.Get()) listener->Response(update, *this);
}

void CumulativeStat::UpdateStat(Stat& update) {
    Amount += update.Amount;
    Raise(update);
}

void MaxStat::UpdateStat(Stat& update) {
    if (update.Amount <= Amount) return;
    Amount = update.Amount;
    Raise(update);
}

void MinStat::UpdateStat(Stat& update) {
    // With updates 12, 15 and 9, Amount becomes 12, stays 12, then becomes 9.
    const bool hasValue = Amount != 0;
    if (hasValue && update.Amount >= Amount) return;
    Amount = update.Amount;
    Raise(update);
}

void CompletableStat::UpdateStat(Stat& update) {
    if (Completed) return;
    Completed = true;
    Raise(update);
}

// Adds each counter of one statistic to the same counter of another. DescribeCounters calls Field for each.
template <class T>
struct CounterSum {
    T& To;
    const T& From;

    // Owner is deduced apart from T, because the counters inherited from DrivingStat have that
    // base as their owner.
    template <class Owner, class Member>
    void Field(const char*, Member Owner::* counter) {
        To.*counter += From.*counter;
    }
};

template <class T>
static void AddCounters(T& stat, Stat& update) {
    const T* counters = dynamic_cast<T*>(&update);
    if (!counters) return LogError("Statistic " + stat.Id + " got an update of another kind");
    CounterSum<T> sum{stat, *counters};
    T::DescribeCounters(sum);
    // Listeners come first, because the action set by StatsManager overwrites the update's Id with
    // that of the total.
    stat.Raise(update);
    if (stat.OverallUpdateAction) stat.OverallUpdateAction(update);  // counts it for all cars or leagues together
}

void CarStat::UpdateStat(Stat& update) { AddCounters(*this, update); }
void LeagueStat::UpdateStat(Stat& update) { AddCounters(*this, update); }

void GameEventListener::RegisterListeners() {
    for (Stat* stat : Stats) stat->RegisterListener(this);
}

void GameEventListener::UnRegisterListeners() {
    for (Stat* stat : Stats) stat->UnRegisterListener(this);
}

}  // namespace vexa
