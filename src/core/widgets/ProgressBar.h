#pragma once

#include <functional>
#include <string>
#include <string_view>

#include "core/UseEngine.h"
#include "core/widgets/skins/UIColorScheme.h"
#include "engine/ui/motion/Tween.h"

namespace engine {
class Image;
class Text;
}  // namespace engine

namespace vexa {

// The look of progress bars; stands in content/skins. All but the colours are sprites.
struct UIProgressBarSkin {
    std::string White, Blue, Red, Green, Orange, Purple, Yellow;
    std::string BarMaxed;  // not used yet
    std::string FillingUpIcon, FillReadyIcon;
    Color EffectValuePositive, EffectValueNegative;

    static void Describe(auto& type) {
        using T = UIProgressBarSkin;
        type.Field("White", &T::White);
        type.Field("Blue", &T::Blue);
        type.Field("Red", &T::Red);
        type.Field("Green", &T::Green);
        type.Field("Orange", &T::Orange);
        type.Field("Purple", &T::Purple);
        type.Field("Yellow", &T::Yellow);
        type.Field("BarMaxed", &T::BarMaxed);
        type.Field("FillingUpIcon", &T::FillingUpIcon);
        type.Field("FillReadyIcon", &T::FillReadyIcon);
        type.Field("EffectValuePositive", &T::EffectValuePositive);
        type.Field("EffectValueNegative", &T::EffectValueNegative);
    }
};

// The game's one progress bar: a fill, a second fill that previews a gain, a value, a gain and an icon.
class ProgressBar : public Component, public ISkinnable {
public:
    std::string SkinData = "skins/progress-bar";
    UIColorScheme BarFillColor = UIColorScheme::Blue;
    UIColorScheme AdditionalFillColor = UIColorScheme::White;
    UIColorScheme MaxedFillColor = UIColorScheme::Green;
    bool EnableIcon = false;
    bool EnableEffectValue = false;

    Ref<Image> inspBarFill;
    Ref<Image> inspAdditionalBarFill;
    Ref<Image> inspBarIcon;
    Ref<Object> inspBarEffect;  // the shine of a full bar
    Ref<Text> inspBarValueText;
    Ref<Text> inspEffectValueText;

    // A fill goes from 0 to 1; the values are what the labels show. An effect value is a gain.

    // These change the bar at once.
    void SetProgressionInstant(float fill, int curValue, int maxVal);
    void SetProgressionInstant(float fill);
    void SetProgressionInstantWithBarTextOnly(float fill, std::string_view barText);
    void SetMaxedProgression(std::string_view barText);
    void ResetProgression();

    // Labels only.
    void SetProgressionTextValues(int current, int max, std::string_view separator);
    void SetProgressionTextValues(int val, int effectVal);

    // These change the bar over time. A new change completes the one that it replaces.
    void SetBarFill(float fillAmount, float updateTime);
    void SetProgression(float fillAmount, int progressValue, float valueUpdateTime);
    void SetProgression(float fillAmount, int curVal, int maxVal, float valueUpdateTime);
    void SetProgressionWithEffect(float fillAmount, int progressValue, int effectValue, float valueUpdateTime);
    // Shows a gain beforehand. The labels show `progressValue` and `effectValue`, or the two `shown` values if both
    // are given.
    void PreviewProgression(float fillAmount, float additionalFillAmount, int progressValue, int effectValue,
                            int shownProgressValue = -1, int shownEffectValue = -1);
    // Adds to the bar with pulse, sound and, once it is full, shine. The larger the addition, the longer that takes,
    // but with an `updateTime` of 0 it is always quick. Other values of `updateTime` make no difference.
    void UpdateProgression(int newAddition, float updateTime);

    // The colour and icon of a full bar, and those of any other.
    void ChangeToMaxedBarGraphics();
    void ChangeToDefaultBarGraphics();
    // Switches the shine of a full bar on or off.
    void ToggleMaxBarEffect(bool toggle);
    // Checks whether the bar is full: a full one gets its look and shine, any other loses them.
    void CheckAndSetMaxedBarEffects();
    // The same, but a bar only counts as full when the player can pay for what it offers.
    void CheckAndSetMaxedBarEffectsWithPrice(bool canAfford);
    bool MaxedEffectsPlaying() const;
    void ChangeBarColor(UIColorScheme scheme);           // of the fill
    void SetBarColor(UIColorScheme scheme, Image& bar);  // of any image
    void OnSkinUpdate() override;

    void OnDestroyed() override;

    static void Describe(auto& type) {
        using T = ProgressBar;
        type.Field("SkinData", &T::SkinData);
        type.Field("BarFillColor", &T::BarFillColor);
        type.Field("AdditionalFillColor", &T::AdditionalFillColor);
        type.Field("MaxedFillColor", &T::MaxedFillColor);
        type.Field("EnableIcon", &T::EnableIcon);
        type.Field("EnableEffectValue", &T::EnableEffectValue);
        type.Field("inspBarFill", &T::inspBarFill);
        type.Field("inspAdditionalBarFill", &T::inspAdditionalBarFill);
        type.Field("inspBarIcon", &T::inspBarIcon);
        type.Field("inspBarEffect", &T::inspBarEffect);
        type.Field("inspBarValueText", &T::inspBarValueText);
        type.Field("inspEffectValueText", &T::inspEffectValueText);
    }

private:
    const UIProgressBarSkin& Skin() const;
    void StopFills();
    void SetFill(float fill);
    void FillTo(float fill, float seconds);
    void CountTo(int value, float seconds, std::function<void(int)> show);
    void ShowCount(int value, int max);
    void ShowCountAndShine(int value);
    void BuildShine();

    Tween barValueTweener;     // the count that started last
    Sequence _effectSequence;  // the shine; built on first use
    bool _hasEffectSequence = false;
    int _currentProgressValue = 0;
    int _currentMaxValue = 0;
};

}  // namespace vexa
