/*
 * Declares the dialog for a risen player level: its content carries the new and the old level, its
 * animation calls back at the moment the number changes, and the continue button closes it.
 */
#pragma once

#include "core/popups/PopUpManager.h"

namespace engine {
class Image;
}

namespace vexa {

struct PopupLevelUpContent : PopupBaseContent {
    int NewLvl = 0;
    int OldLvl = 0;
};

// Celebrates a new player level.
class PopupLevelUp : public PopupBase {
public:
    Ref<Object> inspContinueButton;
    Ref<Image> Driver;
    Ref<Text> inspPlayerLvl;
    Ref<Text> inspLevelUpLabel;
    std::vector<Ref<Object>> inspLevelRewards;

    void Initialize(PopupBaseContent& content) override;
    void OnOpenPopup(PopUpManager& manager) override;
    // Called by the dialog's animation, when the number changes.
    void OnChangeLevelAnimationEvent();
    void OnContinueButtonClicked() { Deactivate(); }

    static void Describe(auto& type) {
        PopupBase::Describe(type);
        type.Field("inspContinueButton", &PopupLevelUp::inspContinueButton);
        type.Field("Driver", &PopupLevelUp::Driver);
        type.Field("inspPlayerLvl", &PopupLevelUp::inspPlayerLvl);
        type.Field("inspLevelUpLabel", &PopupLevelUp::inspLevelUpLabel);
        type.Field("inspLevelRewards", &PopupLevelUp::inspLevelRewards);
    }

private:
    // Held by value, so both levels stay at hand for as long as the dialog exists; the animation
    // event gets no arguments that could bring them.
    PopupLevelUpContent _content;
};

}  // namespace vexa
