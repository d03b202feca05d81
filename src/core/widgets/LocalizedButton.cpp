/*
 * Tints the caption to match the button's state, first as Normal on creation and then whenever
 * StateChanged is called. Without a caption, texts and colours are ignored.
 */
#include "core/widgets/LocalizedButton.h"

#include "engine/ui/text/Text.h"

namespace vexa {

static RegisterComponent<LocalizedButton> registered("LocalizedButton");

void LocalizedButton::OnCreated() {
    SkinnableButton::OnCreated();
    // DoStateTransition is virtual, so a derived class that overrides it also gets these calls.
    StateChanged = [this](ControlState state) { DoStateTransition(state, /*instant=*/false); };
    // Gives the caption its skin colour without waiting for a first change of state.
    ForceNormalSelectionState();
}

void LocalizedButton::SetLocalizedText(std::string_view text) {
    if (inspTextField) inspTextField->Value = text;
}

// `instant` isn't read: the colour always changes at once.
void LocalizedButton::DoStateTransition(ControlState state, bool /*instant*/) {
    if (!inspTextField) return;
    const UIButtonSkin& skin = Skin();
    switch (state) {
        case ControlState::Normal:
            inspTextField->Tint = skin.TextColorNormal;
            break;
        case ControlState::Pressed:
            inspTextField->Tint = skin.TextColorPressed;
            break;
        case ControlState::Disabled:
            inspTextField->Tint = skin.TextColorDisabled;
            break;
        case ControlState::Highlighted:  // the caption keeps its colour
            break;
    }
}

}  // namespace vexa
