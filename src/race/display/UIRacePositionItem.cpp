#include "race/display/UIRacePositionItem.h"

#include <algorithm>

#include "core/values/FormattingExtensions.h"
#include "core/values/TextIcons.h"
#include "engine/base/Localization.h"
#include "engine/ui/motion/Tween.h"

namespace vexa {

static RegisterComponent<UIRacePositionItem> registered("UIRacePositionItem");

void UIRacePositionItem::Initialize(int place) { PositionText->Value = std::to_string(place) + "."; }

void UIRacePositionItem::Initialize(int place, Color color) {
    Initialize(place);
    PositionText->Tint = color;
}

void UIRacePositionItem::UpdateItem(const PositionData& entry) {
    // A driver's entry always has the same address. So if `entry` is what the row showed last, nothing has changed.
    if (CurrentData == &entry) return;
    if (CurrentData) PunchScale(Owner(), {0.08f, 0.08f, 0}, 0.25f, 1, 0);  // the row swells for a moment
    CurrentData = &entry;
    Nametext->Value = Text::EscapeLine(entry.CompetitorName) + (entry.VIP ? TextIcons::Vip : "");
    if (PlayerMarker) PlayerMarker->SetActive(entry.IsLocal);
    if (CountryFlagImage) CountryFlagImage->Sprite = entry.Flag;
    if (AvatarImage) AvatarImage->Sprite = entry.Avatar;
}

void UIRacePositionItem::UpdateGap(const PositionData& own, float gap) {
    constexpr float LongestGap = 99.9f;  // seconds
    const PositionData& shown = *CurrentData;
    const bool isOfHotLaps = AdditionalInfoText;  // only their rows have this text
    if (!GapText || isOfHotLaps || !own.CarBaseData || !shown.CarBaseData) return;
    const bool isPlayersRow = &shown == &own;
    const bool areBothDriving = own.CarBaseData->drv()->canControl() && shown.CarBaseData->drv()->canControl();
    if (isPlayersRow || !areBothDriving) return GapText->Value.clear();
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
    // In spite of its name, Placement is the driver's event tier. The row shows it instead of his place: few drivers
    // are on the track, so a place says little.
    PositionText->Value = ToEventTierIcon(entry.Placement);
}

}  // namespace vexa
