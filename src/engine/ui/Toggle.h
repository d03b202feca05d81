#pragma once

#include <string>
#include <vector>

#include "engine/scene/Signal.h"
#include "engine/ui/Selectable.h"

namespace engine {

class Toggle;

// Toggles of one group: switching one on switches the others off. A click on the one that is on changes nothing.
class ToggleGroup : public Component {
public:
    // Tells which toggle was switched on. Tells null when a toggle was switched off and none is on any more.
    Signal<Toggle*> Changed;

    Toggle* Current() const;
    // Switches on the toggle with that Id; false when there is none.
    bool Select(std::string_view id);
    const std::vector<Ref<Toggle>>& Toggles() const { return _toggles; }

private:
    friend class Toggle;
    std::vector<Ref<Toggle>> _toggles;
};

class Toggle : public Selectable {
public:
    // Read it at any time; change it through Set.
    bool IsOn = false;
    // The toggle's name inside its group.
    std::string Id;
    // When a template gives no group, the toggle joins the nearest one above it in the tree, if there is any.
    Ref<ToggleGroup> Group;
    // Shown only while on.
    Ref<Graphic> Mark;
    Signal<bool> Changed;

    // When `tell` is false, `Changed` isn't signalled.
    void Set(bool on, bool tell = true);

    void OnPointerClick(const PointerEvent&) override;
    void OnCreated() override;
    void OnDestroyed() override;

    static void Describe(auto& type) {
        Selectable::Describe(type);
        type.Field("IsOn", &Toggle::IsOn);
        type.Field("Id", &Toggle::Id);
        type.Field("Group", &Toggle::Group);
        type.Field("Mark", &Toggle::Mark);
    }

private:
    void ShowMark();
};

}  // namespace engine
