#include "race/display/UIRacePositionItem.h"

#include <algorithm>

#include "core/values/FormattingExtensions.h"
#include "core/values/TextIcons.h"
#include "engine/base/Localization.h"
#include "engine/ui/motion/Tween.h"

namespace vexa {

static RegisterComponent<UIRacePositionItem> registered("UIRacePositionItem");

static constexpr float LongestGap = 99.9f;  // seconds

void UIRacePositionItem::Initialize(int place) { PositionText->Value = std::to_string(place) + "."; }

void UIRacePositionItem::Initialize(int place, Color color) {
    Initialize(place);
    PositionText->Tint = color;
}

void UIRacePositionItem::UpdateItem(const PositionData& entry) {
    if (CurrentData == &entry) return;  // each driver has one entry: he still holds this place
    if (CurrentData) PunchScale(Owner(), {0.08f, 0.08f, 0}, 0.25f, 1, 0);
    CurrentData = &entry;
    Nametext->Value = Text::EscapeLine(entry.CompetitorName) + (entry.VIP ? TextIcons::Vip : "");
    if (PlayerMarker) PlayerMarker->SetActive(entry.IsLocal);
    if (CountryFlagImage) CountryFlagImage->Sprite = entry.Flag;
    if (AvatarImage) AvatarImage->Sprite = entry.Avatar;
}

void UIRacePositionItem::UpdateGap(const PositionData& own, float gap) {
    const bool isOfHotLaps = AdditionalInfoText;
    const bool haveCars = CurrentData->CarBaseData;  // all entries of a list have one, or none has
    if (!GapText || isOfHotLaps || !haveCars) return;
    const PositionData& other = *CurrentData;
    const bool areOnTheWay = own.CarBaseData->drv()->canControl() && other.CarBaseData->drv()->canControl();
    if (&other == &own || !areOnTheWay) return GapText->Value.clear();
    const int tenths = static_cast<int>(10 * std::clamp(gap, 0.0f, LongestGap));
    GapText->Value = std::to_string(tenths / 10);
    GapText->Value += DecimalPoint();
    GapText->Value += static_cast<char>('0' + tenths % 10);
}

void UIRacePositionItem::UpdateHotLap(const PositionData& entry) {
    UpdateItem(entry);
    const bool hasTime = entry.Time != PositionData::NoTime;
    staticLapTime.SetTime(entry.Time, ':', DecimalPoint(), 2, 2, 3);  // as in "01:23.456"
    AdditionalInfoText->Value = hasTime ? staticLapTime.Value() : Localization::Translate("Race/Line Up/No Time");
    PositionText->Value = ToEventTierIcon(entry.Placement);  // his event tier; a place among these few says little
}

}  // namespace vexa
