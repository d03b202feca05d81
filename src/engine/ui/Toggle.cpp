#include "engine/ui/Toggle.h"

#include "engine/scene/Object.h"
#include "engine/scene/Template.h"

namespace engine {

static RegisterComponent<Toggle> registeredToggle("Toggle");
static RegisterComponent<ToggleGroup> registeredToggleGroup("ToggleGroup");

Toggle* ToggleGroup::Current() const {
    for (const Ref<Toggle>& toggle : _toggles)
        if (toggle && toggle->IsOn) return toggle;
    return nullptr;
}

bool ToggleGroup::Select(std::string_view id) {
    for (const Ref<Toggle>& toggle : _toggles)
        if (toggle && toggle->Id == id) {
            toggle->Set(true);
            return true;
        }
    return false;
}

void Toggle::OnCreated() {
    if (!Group) Group = Owner().GetInParents<ToggleGroup>();
    if (Group) Group->_toggles.emplace_back(this);
    ShowMark();
}

void Toggle::OnDestroyed() {
    if (Group) std::erase_if(Group->_toggles, [this](const Ref<Toggle>& toggle) { return toggle.Get() == this; });
}

void Toggle::OnPointerClick(const PointerEvent&) {
    const bool mustStayOn = IsOn && Group;  // in a group, a click only turns toggles on
    if (!IsInteractable() || mustStayOn) return;
    Set(!IsOn);
}

void Toggle::Set(bool on, bool tell) {
    if (on == IsOn) return;
    IsOn = on;
    ShowMark();
    // A listener to Changed may destroy this toggle or its group. The references are null then.
    const Ref<Toggle> self = this;
    const Ref<ToggleGroup> group = Group;
    if (on && group)
        for (const Ref<Toggle>& other : std::vector(group->_toggles))
            if (other && other.Get() != this) other->Set(false, tell);
    if (!tell || !self) return;
    Changed(on);
    // The group tells only which toggle is on now, or null when none is.
    if (group && self && (on || !group->Current())) group->Changed(on ? self.Get() : nullptr);
}

void Toggle::ShowMark() {
    if (Mark) Mark->SetEnabled(IsOn);
}

}  // namespace engine
