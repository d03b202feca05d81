#include "engine/scene/Signal.h"

namespace engine {

int Listeners::AddEntry(Entity* owner, std::shared_ptr<const void> call) {
    std::vector<Entry>& entries = Change();
    std::erase_if(entries, [](const Entry& entry) { return entry.IsAlone(); });  // their owners are destroyed
    entries.push_back({++_last, owner != nullptr, owner, std::move(call)});
    return _last;
}

void Listeners::Remove(int number) {
    std::erase_if(Change(), [=](const Entry& entry) { return entry.Number == number; });
}

void Listeners::RemoveOwner(Entity* owner) {
    std::erase_if(Change(), [=](const Entry& entry) { return entry.Owned && entry.Owner.Get() == owner; });
}

std::vector<Listeners::Entry>& Listeners::Change() {
    if (!_entries)
        _entries = std::make_shared<std::vector<Entry>>();
    else if (_entries.use_count() > 1)  // the signal is being sent, and goes on with the old list
        _entries = std::make_shared<std::vector<Entry>>(*_entries);
    return *_entries;
}

}  // namespace engine
