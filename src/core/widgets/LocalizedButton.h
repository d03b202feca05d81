#pragma once

#include "core/widgets/skins/SkinnableButton.h"

namespace engine {
class Text;
}

namespace vexa {

// A skinned button with a caption. The caption's colour follows the button's state.
class LocalizedButton : public SkinnableButton {
public:
    Ref<Text> inspTextField;

    void OnCreated() override;
    // Takes a text that is already translated.
    void SetLocalizedText(std::string_view text);
    // Gives the caption its colour for that state. `instant` has no effect: the colour always changes at once.
    virtual void DoStateTransition(ControlState state, bool instant);
    void ForceNormalSelectionState(bool instant = false) { DoStateTransition(ControlState::Normal, instant); }

    static void Describe(auto& type) {
        SkinnableButton::Describe(type);
        type.Field("inspTextField", &LocalizedButton::inspTextField);
    }
};

}  // namespace vexa
