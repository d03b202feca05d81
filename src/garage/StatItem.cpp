#include "garage/StatItem.h"

#include <algorithm>
#include <cmath>

#include "backend/GameConfig.h"
#include "core/widgets/skins/UIAttributeItemSkin.h"
#include "engine/ui/Image.h"
#include "engine/ui/motion/Tween.h"
#include "engine/ui/text/Text.h"
#include "gamedata/CardDataCalculator.h"

namespace vexa {

static const RegisterComponent<StatItem> registered("StatItem");

void StatItem::OnCreated() {
    const auto& skin = LoadAsset<UIAttributeItemSkin>(SkinData);
    const auto dress = [this](const Color& label, const std::string& icon, const std::string& base, UIColorScheme bar) {
        inspAttributeLabel->Tint = label;
        inspIcon->Sprite = icon;
        inspIconBase->Sprite = base;
        inspProgressBar->BarFillColor = bar;
    };
    switch (MyAttribute) {
        case Attributes::Speed:
            dress(skin.SpeedLabelColor, skin.SpeedIcon, skin.SpeedIconBackground, skin.SpeedBarColor);
            break;
        case Attributes::Acceleration:
            dress(skin.AccelerationLabelColor, skin.AccelerationIcon, skin.AccelerationIconBackground,
                  skin.AccelerationBarColor);
            break;
        case Attributes::Handling:
            dress(skin.HandlingLabelColor, skin.HandlingIcon, skin.HandlingIconBackground, skin.HandlingBarColor);
            break;
        case Attributes::Boost:
            dress(skin.BoostLabelColor, skin.BoostIcon, skin.BoostIconBackground, skin.BoostBarColor);
            break;
    }
    inspProgressBar->OnSkinUpdate();
}

static float ShareOf(int part, int whole) {
    return Clamp01(static_cast<float>(part) / static_cast<float>(std::max(1, whole)));
}

// The values are divided into tiers. Each tier fills its share of the bar, however many values it spans.
int StatItem::ConvertAttributeValueToTieredValue(int value, const std::vector<int>& tierMaxes,
                                                 const std::vector<float>& tierShares, int barPoints) {
    if (tierMaxes.empty()) return value;
    const bool arePointsGiven = barPoints != -1;
    const int wholeBar = arePointsGiven ? barPoints : tierMaxes.back();
    float sum = 0;
    int below = 0;
    for (std::size_t tier = 0; tier < std::min(tierMaxes.size(), tierShares.size()); ++tier) {
        const int width = tierMaxes[tier] - below;
        const int taken = std::clamp(value - below, 0, width);
        if (width > 0) {
            const float pointsForEach = tierShares[tier] * static_cast<float>(wholeBar) / static_cast<float>(width);
            sum += pointsForEach * static_cast<float>(taken);
        }
        below = tierMaxes[tier];
    }
    return static_cast<int>(std::ceil(sum));
}

void StatItem::UpdateItem(int buildAttributeValue, int effectValue) {
    Show(buildAttributeValue, effectValue, [](int value) {
        const BuildGeneralDTO& scale = GameConfig::BuildGeneral;
        return InverseLerp(static_cast<float>(scale.BuildAttributeMinimum),
                           static_cast<float>(scale.BuildAttributeMaximum), static_cast<float>(value));
    });
}

void StatItem::UpdateCarItem(int carAttributeValue, int effectValue) {
    Show(carAttributeValue, effectValue, [](int value) {
        const BuildGeneralDTO& scale = GameConfig::BuildGeneral;
        const std::vector<int>& tiers = scale.CardAttributeTierMaximumValues;
        const int points = ConvertAttributeValueToTieredValue(value, tiers, scale.CardAttributeTierPercentages);
        const int wholeBar = tiers.empty() ? scale.BuildAttributeMaximum : tiers.back();
        return ShareOf(points, wholeBar);
    });
}

void StatItem::UpdatePartItem(int partAttributeValue, int effectValue) {
    Show(partAttributeValue, effectValue, [this](int value) { return ShareOf(value, PartAttributeScale); });
}

void StatItem::Clear() {
    _shown = -1;
    inspProgressBar->ResetProgression();
}

// Makes the number on the bar larger for a moment.
static void PunchNumber(ProgressBar& bar) {
    const Vector3 larger{0.25f, 0.25f, 0};
    constexpr float Seconds = 0.5f, Elasticity = 0.4f;
    constexpr int Swings = 4;
    PunchScale(bar.inspBarValueText->Owner(), larger, Seconds, Swings, Elasticity).SetTarget(&bar);
}

void StatItem::Show(int value, int effect, const std::function<float(int)>& fillOf) {
    ProgressBar& bar = *inspProgressBar;
    const int withEffect = value + effect;
    // The bar reaches to the lower of these two values. Behind it, a second bar reaches to the higher one.
    const float fill = fillOf(std::min(value, withEffect)), whole = fillOf(std::max(value, withEffect));
    bar.SetBarColor(effect < 0 ? UIColorScheme::Red : bar.AdditionalFillColor, *bar.inspAdditionalBarFill);
    if (_shown >= 0 && value != _shown) {
        constexpr float seconds = 0.7f;
        bar.SetProgressionWithEffect(fill, value, effect, seconds);
        Tween::KillAll(bar.inspAdditionalBarFill.Get());  // a preview may still be filling it
        bar.inspAdditionalBarFill->FillAmount = whole;
        if (value > _shown) PunchNumber(bar);
    } else {
        bar.PreviewProgression(fill, whole, value, effect);
    }
    _shown = value;
}

}  // namespace vexa
