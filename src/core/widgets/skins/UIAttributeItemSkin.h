/*
 * Holds the look of four values of a car: speed, acceleration, handling and boost. Each has a
 * label colour, an icon, a background for the icon and a bar colour, and Describe ties these to
 * their names value by value. Unlike the skins of panels and buttons it doesn't build on
 * UISkinData, so Describe has no base to call.
 */
#pragma once

#include "core/widgets/skins/UISkinData.h"

namespace vexa {

// How rows with a car's values look. Icons are sprites.
struct UIAttributeItemSkin {
    Color SpeedLabelColor, AccelerationLabelColor, HandlingLabelColor, BoostLabelColor;
    std::string SpeedIcon, AccelerationIcon, HandlingIcon, BoostIcon;
    std::string SpeedIconBackground, AccelerationIconBackground, HandlingIconBackground, BoostIconBackground;
    // A bar names a scheme, not a colour, so JSON gives it as one of UIColorSchemeNames, such as
    // "Blue".
    UIColorScheme SpeedBarColor, AccelerationBarColor, HandlingBarColor, BoostBarColor;

    static void Describe(auto& type) {
        using T = UIAttributeItemSkin;
        type.Field("SpeedLabelColor", &T::SpeedLabelColor);
        type.Field("SpeedIcon", &T::SpeedIcon);
        type.Field("SpeedIconBackground", &T::SpeedIconBackground);
        type.Field("SpeedBarColor", &T::SpeedBarColor);
        type.Field("AccelerationLabelColor", &T::AccelerationLabelColor);
        type.Field("AccelerationIcon", &T::AccelerationIcon);
        type.Field("AccelerationIconBackground", &T::AccelerationIconBackground);
        type.Field("AccelerationBarColor", &T::AccelerationBarColor);
        type.Field("HandlingLabelColor", &T::HandlingLabelColor);
        type.Field("HandlingIcon", &T::HandlingIcon);
        type.Field("HandlingIconBackground", &T::HandlingIconBackground);
        type.Field("HandlingBarColor", &T::HandlingBarColor);
        type.Field("BoostLabelColor", &T::BoostLabelColor);
        type.Field("BoostIcon", &T::BoostIcon);
        type.Field("BoostIconBackground", &T::BoostIconBackground);
        type.Field("BoostBarColor", &T::BoostBarColor);
    }
};

}  // namespace vexa
