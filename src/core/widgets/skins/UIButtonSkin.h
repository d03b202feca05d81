/*
 * Adds to the sprites of UISkinData what a button needs besides: colours for its states and for
 * its text. Describe lists the base's fields first and then its own, so one record fills both.
 */
#pragma once

#include "core/widgets/skins/UISkinData.h"
#include "engine/ui/Selectable.h"

namespace vexa {

// The look of a family of buttons.
struct UIButtonSkin : UISkinData {
    std::string ButtonSprite;  // not used yet
    ControlLook ButtonColorState;
    // The text has colours of its own for three states, apart from those in ButtonColorState.
    Color TextColorNormal, TextColorPressed, TextColorDisabled;
    std::string DefaultIcon, ConfirmIcon, DeclineIcon, WarningIcon;  // not used yet

    static void Describe(auto& type) {
        // Left out, the sprites for Dark to Purple would not be described.
        UISkinData::Describe(type);
        type.Field("ButtonSprite", &UIButtonSkin::ButtonSprite);
        type.Field("ButtonColorState", &UIButtonSkin::ButtonColorState);
        type.Field("TextColorNormal", &UIButtonSkin::TextColorNormal);
        type.Field("TextColorPressed", &UIButtonSkin::TextColorPressed);
        type.Field("TextColorDisabled", &UIButtonSkin::TextColorDisabled);
        type.Field("DefaultIcon", &UIButtonSkin::DefaultIcon);
        type.Field("ConfirmIcon", &UIButtonSkin::ConfirmIcon);
        type.Field("DeclineIcon", &UIButtonSkin::DeclineIcon);
        type.Field("WarningIcon", &UIButtonSkin::WarningIcon);
    }
};

// Nothing uses it yet.
struct UIGenericIconButtonSkin : UIButtonSkin {};

}  // namespace vexa
