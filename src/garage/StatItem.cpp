#include "garage/StatItem.h"

#include <algorithm>
#include <cmath>

#include "backend/GameConfig.h"
#include "engine/base/Palette.h"
#include "engine/ui/Image.h"
#include "engine/ui/motion/Tween.h"
#include "engine/ui/text/Text.h"
#include "gamedata/CardDataCalculator.h"

namespace vexa {

static const RegisterComponent<StatItem> registered("StatItem");

static float PartOf(int whole, int part) {
    return Clamp01(static_cast<float>(part) / static_cast<float>(std::max(1, whole)));
}

int StatItem::ConvertAttributeValueToTieredValue(int attributeValue, const std::vector<int>& attributeTierMaxes,
                                                 const std::vector<float>& attributePercentages, int targetMax) {
    if (attributeTierMaxes.empty()) return attributeValue;
    if (targetMax == -1) targetMax = attributeTierMaxes.back();
    float sum = 0;
    int below = 0;
    for (std::size_t tier = 0; tier < std::min(attributeTierMaxes.size(), attributePercentages.size()); ++tier) {
        const int width = attributeTierMaxes[tier] - below;
        const int taken = std::clamp(attributeValue - below, 0, width);
        if (width > 0)
            sum += attributePercentages[tier] * static_cast<float>(targetMax) / static_cast<float>(width) *
                   static_cast<float>(taken);
        below = attributeTierMaxes[tier];
    }
    return static_cast<int>(std::ceil(sum));
}

void StatItem::UpdateItem(int buildAttributeValue, int effectValue) {
    Show(buildAttributeValue, effectValue, [](int value) {
        const BuildGeneralDTO& scale = GameConfig::BuildGeneral;
        const std::vector<int>& tiers = scale.CardAttributeTierMaximumValues;
        return PartOf(tiers.empty() ? scale.BuildAttributeMaximum : tiers.back(),
                      ConvertAttributeValueToTieredValue(value, tiers, scale.CardAttributeTierPercentages));
    });
}

void StatItem::UpdatePartItem(int partAttributeValue, int effectValue) {
    Show(partAttributeValue, effectValue, [this](int value) { return PartOf(PartAttributeScale, value); });
}

void StatItem::Show(int value, int effect, const std::function<float(int)>& fillOf) {
    const float fill = fillOf(std::min(value, value + effect));
    Tween::KillAll(&Owner(), true);
    if (_shown >= 0 && value != _shown) {
        CountText(*Value, _shown, value, 1).SetTarget(&Owner());
        engine::Fill(*Fill, fill, 1).SetTarget(&Owner());
        if (value > _shown) PunchScale(Value->Owner(), {0.25f, 0.25f, 0}, 0.5f, 4, 0.4f).SetTarget(&Owner());
    } else {
        Value->Value = std::to_string(value);
        Fill->FillAmount = fill;
    }
    _shown = value;
    GainFill->FillAmount = fillOf(std::max(value, value + effect));
    GainFill->Sprite = effect < 0 ? "bar-red" : "bar-green";
    Gain->Tint = Palette::Get(effect < 0 ? "red-light" : "green-light");
    Gain->Value = effect == 0 ? "" : (effect > 0 ? "+" : "") + std::to_string(effect);
}

}  // namespace vexa
