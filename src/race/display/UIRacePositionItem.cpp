#include "race/display/UIRacePositionItem.h"

#include <algorithm>

#include "core/values/FormattingExtensions.h"
#include "engine/base/Localization.h"
#include "engine/ui/motion/Tween.h"

namespace vexa {

static RegisterComponent<UIRacePositionItem> registered("UIRacePositionItem");

static constexpr float NoTime = 9999.9f;
static constexpr float LongestGap = 99.9f;

void UIRacePositionItem::Initialize(int paramPos) { PositionText->Value = std::to_string(paramPos) + "."; }

void UIRacePositionItem::Initialize(int paramPos, Color paramPositionColor) {
    Initialize(paramPos);
    PositionText->Tint = paramPositionColor;
}

void UIRacePositionItem::UpdateItem(const PositionData& paramData) {
    if (CurrentData == &paramData) return;
    if (CurrentData) PunchScale(Owner(), {0.08f, 0.08f, 0}, 0.25f, 1, 0);
    CurrentData = &paramData;
    Nametext->Value = Text::EscapeLine(paramData.CompetitorName) + (paramData.VIP ? "<sprite=20>" : "");
    if (PlayerMarker) PlayerMarker->SetActive(paramData.IsLocal);
    if (CountryFlagImage) CountryFlagImage->Sprite = paramData.Flag;
    if (AvatarImage) AvatarImage->Sprite = paramData.Avatar;
}

void UIRacePositionItem::UpdateGap(const PositionData& own, float gap) {
    if (!GapText || AdditionalInfoText || !CurrentData || !CurrentData->CarBaseData) return;
    const PositionData& other = *CurrentData;
    const bool areOnTheWay = own.CarBaseData->drv()->canControl() && other.CarBaseData->drv()->canControl();
    if (&other == &own || !areOnTheWay) return GapText->Value.clear();
    const int tenths = static_cast<int>(10 * std::clamp(gap, 0.0f, LongestGap));
    GapText->Value = std::to_string(tenths / 10);
    GapText->Value += DecimalPoint();
    GapText->Value += static_cast<char>('0' + tenths % 10);
}

void UIRacePositionItem::UpdateHotLap(const PositionData& paramData) {
    UpdateItem(paramData);
    const bool hasTime = paramData.Time != NoTime;
    staticLapTime.SetTime(paramData.Time, ':', DecimalPoint(), 2, 2, 3);
    if (AdditionalInfoText)
        AdditionalInfoText->Value = hasTime ? staticLapTime.Value() : Localization::Translate("Race/Line Up/No Time");
    PositionText->Value = ToEventTierIcon(paramData.Placement);  // the place among these few isn't that of the day
}

}  // namespace vexa
