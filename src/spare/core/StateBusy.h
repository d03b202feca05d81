#pragma once

#include "core/flow/StateWithView.h"

namespace engine {
class Text;
}

namespace vexa {

// Covers the screen with a word on what the player is waiting for.
class StateBusy : public StateWithView {
public:
    Ref<Text> BusyText;

    void SetText(std::string_view busyText);

    static void Describe(auto& type) {
        StateWithView::Describe(type);
        type.Field("BusyText", &StateBusy::BusyText);
    }
};

}  // namespace vexa
