#pragma once

#include "core/UseEngine.h"
#include "core/values/StaticString.h"
#include "engine/ui/Image.h"
#include "engine/ui/text/Text.h"
#include "race/rules/RacePositionTracker.h"

namespace vexa {

// A place in the race, with the driver who holds it.
class UIRacePositionItem : public Component {
public:
    Ref<Text> PositionText, Nametext;
    Ref<Text> AdditionalInfoText;  // the best lap; only rows of hot laps have it
    Ref<Text> GapText;
    Ref<Image> CountryFlagImage, AvatarImage;
    Ref<Object> PlayerMarker;

    void Initialize(int place);
    void Initialize(int place, Color color);  // `color` tints the number of the place
    void UpdateItem(const PositionData& entry);
    void UpdateHotLap(const PositionData& entry);
    // Shows `gap`: the seconds between this driver and the player, whose entry is `own`. Shows nothing in the player's
    // own row, or while one of the two isn't driving.
    void UpdateGap(const PositionData& own, float gap);

    static void Describe(auto& type) {
        using U = UIRacePositionItem;
        type.Field("PositionText", &U::PositionText);
        type.Field("Nametext", &U::Nametext);
        type.Field("AdditionalInfoText", &U::AdditionalInfoText);
        type.Field("GapText", &U::GapText);
        type.Field("CountryFlagImage", &U::CountryFlagImage);
        type.Field("AvatarImage", &U::AvatarImage);
        type.Field("PlayerMarker", &U::PlayerMarker);
    }

private:
    const PositionData* CurrentData = nullptr;
    StaticString staticLapTime{10};  // characters: a lap time like "01:23.456", and the blank that SetTime adds
};

}  // namespace vexa
