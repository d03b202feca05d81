/*
 * Changes the list of listeners by copy on write: additions and removals here go through
 * ListToChange, so a sending that holds the old list walks on undisturbed.
 */
#include "engine/scene/Signal.h"

namespace engine {

int Listeners::AddEntry(Entity* owner, std::shared_ptr<const void> call) {
    std::vector<Entry>& entries = ListToChange();
    // Sending merely skips listeners with a lost owner; their entries leave the list here.
    std::erase_if(entries, [](const Entry& entry) { return entry.HasLostOwner(); });
    entries.push_back({++_lastNumber, owner != nullptr, owner, std::move(call)});
    return _lastNumber;
}

void Listeners::Remove(int number) {
    std::erase_if(ListToChange(), [=](const Entry& entry) { return entry.Number == number; });
}

void Listeners::RemoveOwner(Entity* owner) {
    // Owned keeps a null `owner` from matching listeners added without one.
    std::erase_if(ListToChange(), [=](const Entry& entry) { return entry.Owned && entry.Owner.Get() == owner; });
}

std::vector<Listeners::Entry>& Listeners::ListToChange() {
    if (!_entries)
        _entries = std::make_shared<std::vector<Entry>>();
    else if (_entries.use_count() > 1)  // the signal is being sent, and goes on with the old list
        _entries = std::make_shared<std::vector<Entry>>(*_entries);
    return *_entries;
}

}  // namespace engine
