/*
 * Log puts a message into each listed instance whose Type matches, through a static register that
 * instances join on creation, and OnFrame draws what they have collected. A message that matches
 * no instance is dropped.
 */
#include "core/widgets/ScreenDebugMessages.h"

#include "core/values/NodeDebugHelpers.h"

namespace vexa {

static RegisterComponent<ScreenDebugMessages> registered("ScreenDebugMessages");
static constexpr std::size_t MostLines = 30;

std::vector<Ref<ScreenDebugMessages>> ScreenDebugMessages::_instances;

void ScreenDebugMessages::OnCreated() {
    std::erase_if(_instances, [](const auto& list) { return !list; });
    _instances.push_back(this);
}

void ScreenDebugMessages::Log(std::string_view message, std::string_view type) {
    for (const auto& list : _instances) {
        if (!list || list->Type != type) continue;
        list->_messages.emplace(list->_messages.begin(), message);
        // New lines go in at the front, so the 31st message pushes out the oldest.
        if (list->_messages.size() > MostLines) list->_messages.pop_back();
    }
}

void ScreenDebugMessages::OnFrame() {
    if (AreShown) NodeDebugHelpers::GuiDump(Position.X, Position.Y, _messages);
}

}  // namespace vexa
