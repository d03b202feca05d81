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

// How progress bars look. The values stand in a file in content/skins. Each string is the name of a sprite: `Blue`, for
// example, is the picture of a blue fill.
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

// The game's one progress bar. Its fill goes from 0, when the bar is empty, to 1. A text on it tells the value, such as
// "7/10". A full bar, which is called maxed here, has its own colour and icon, and a shine runs across it.
//
// The bar can also show by how much something is going to change the value. Then an additional fill reaches out from
// behind the other one, and a second text tells the effect value, such as "+5".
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

    // These change the bar at once. A slow change that still runs jumps to its end first.
    void SetProgressionInstant(float fill, int curValue, int maxVal);
    void SetProgressionInstant(float fill);
    void SetProgressionInstantWithBarTextOnly(float fill, std::string_view barText);
    void SetMaxedProgression(std::string_view barText);
    void ResetProgression();

    // These change only the texts.
    void SetProgressionTextValues(int current, int max, std::string_view separator);
    void SetProgressionTextValues(int val, int effectVal);

    // These change the bar over some seconds. A change that still runs jumps to its end first.
    void SetBarFill(float fillAmount, float updateTime);
    void SetProgression(float fillAmount, int progressValue, float valueUpdateTime);
    void SetProgression(float fillAmount, int curVal, int maxVal, float valueUpdateTime);
    void SetProgressionWithEffect(float fillAmount, int progressValue, int effectValue, float valueUpdateTime);
    // Sets the fill at once, and lets the additional fill grow. The texts tell `progressValue` and `effectValue`.
    // `shownProgressValue` and `shownEffectValue` replace these two when both are given.
    void PreviewProgression(float fillAmount, float additionalFillAmount, int progressValue, int effectValue,
                            int shownProgressValue = -1, int shownEffectValue = -1);
    // Counts up by `newAddition` with a sound, and lets the bar shine once it is full. An `updateTime` of 0 makes it
    // quick. Any other `updateTime` means the usual speed: how long it takes then depends only on `newAddition`.
    void UpdateProgression(int newAddition, float updateTime);

    // Give the bar the colour and icon of a full one, or the usual ones.
    void ChangeToMaxedBarGraphics();
    void ChangeToDefaultBarGraphics();
    // Switches the shine on or off.
    void ToggleMaxBarEffect(bool toggle);
    // Checks whether the bar is full: a full one gets its look and shine, any other loses them.
    void CheckAndSetMaxedBarEffects();
    // The same, but a bar only counts as full when the player can pay for what it offers.
    void CheckAndSetMaxedBarEffectsWithPrice(bool canAfford);
    bool MaxedEffectsPlaying() const;
    void ChangeBarColor(UIColorScheme scheme);           // colours the fill
    void SetBarColor(UIColorScheme scheme, Image& bar);  // colours any image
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
    void FinishChange();
    void SetFill(float fill);
    void FillTo(float fill, float seconds, Ease ease = Ease::OutQuad);
    void CountTo(int value, float seconds, std::function<void(int)> show);
    void ShowCount(int value, int max);
    void ShowCountAndShine(int value);
    void BuildShine();

    int _currentProgressValue = 0;
    int _currentMaxValue = 0;  // the value of a full bar; 0 when none was given
    Tween barValueTweener;     // counts to the new value
    Tween _effectSequence;     // the shine; made when it is first needed
};

}  // namespace vexa
