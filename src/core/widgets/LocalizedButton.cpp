#include "core/widgets/LocalizedButton.h"

#include "engine/ui/text/Text.h"

namespace vexa {

static RegisterComponent<LocalizedButton> registered("LocalizedButton");

void LocalizedButton::OnCreated() {
    SkinnableButton::OnCreated();
    constexpr bool Instant = true;
    StateChanged = [this](ControlState state) { DoStateTransition(state, !Instant); };
    ForceNormalSelectionState(Instant);
}

void LocalizedButton::SetLocalizedText(std::string_view text) {
    if (inspTextField) inspTextField->Value = text;
}

void LocalizedButton::DoStateTransition(ControlState state, bool /*instant*/) {
    if (!inspTextField || state == ControlState::Highlighted) return;  // highlighted, it keeps its colour
    const UIButtonSkin& skin = Skin();
    inspTextField->Tint = state == ControlState::Pressed    ? skin.TextColorPressed
                          : state == ControlState::Disabled ? skin.TextColorDisabled
                                                            : skin.TextColorNormal;
}

}  // namespace vexa
