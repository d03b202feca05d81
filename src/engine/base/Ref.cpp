#include "engine/base/Ref.h"

#include <map>
#include <stdexcept>
#include <thread>
#include <vector>

#include "engine/base/Log.h"
#include "engine/base/Require.h"

namespace engine {

std::vector<Entity::Slot>& Entity::Slots() {
    static auto& slots = *new std::vector<Slot>(1);  // slot 0 is what an empty Ref names
    return slots;
}

// The slot that an empty Ref finds before AddSlot is first called.
const Entity::Slot Entity::_nothing;
const Entity::Slot* Entity::_firstSlot = &_nothing;

std::uint32_t Entity::AddSlot() {
    Slots().emplace_back();
    _firstSlot = Slots().data();
    return static_cast<std::uint32_t>(Slots().size() - 1);
}

namespace {

std::vector<std::uint32_t>& FreeSlots() {
    static auto& free = *new std::vector<std::uint32_t>;
    return free;
}
// A Ref that couldn't be set leads to a slot that always stays empty. Each reason has one such slot, so that
// ThrowNothing can tell why the Ref leads nowhere.
std::map<std::string, std::uint32_t>& Reasons() {
    static auto& reasons = *new std::map<std::string, std::uint32_t>;
    return reasons;
}

}  // namespace

Entity::Entity() {
    static const std::thread::id home = std::this_thread::get_id();
    Require(std::this_thread::get_id() == home, "objects and components belong to the main thread");
    if (FreeSlots().empty()) FreeSlots().push_back(AddSlot());
    _slot = FreeSlots().back();
    FreeSlots().pop_back();
    Slots()[_slot].Target = this;
    _generation = Slots()[_slot].Generation;
}

Entity::~Entity() {
    Forget();
    FreeSlots().push_back(_slot);
}

void Entity::Forget() {
    Slot& slot = Slots()[_slot];
    if (slot.Target != this) return;  // forgotten already
    slot.Target = nullptr;
    ++slot.Generation;
}

std::uint32_t Entity::EmptySlot(const std::string& reason) {
    const auto [entry, isNew] = Reasons().try_emplace(reason, 0);
    if (isNew) entry->second = AddSlot();
    return entry->second;
}

void Entity::ThrowNothing(const std::type_info& wanted, std::uint32_t slot) {
    std::string why = slot == 0 ? "it was never set" : "it was destroyed";
    for (const auto& [reason, empty] : Reasons())
        if (empty == slot) why = reason;
    throw std::logic_error("there is no " + TypeName(wanted) + " here: " + why);
}

}  // namespace engine
