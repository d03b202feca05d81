#include "core/widgets/ProgressBar.h"

#include "core/sound/SoundManager.h"
#include "core/values/FormattingExtensions.h"
#include "core/widgets/skins/UISkinData.h"
#include "engine/ui/Image.h"
#include "engine/ui/Rect.h"
#include "engine/ui/text/Text.h"

namespace vexa {

// A bar has a fill, from 0 (empty) to 1 (full, or maxed), and a text with its value. An additional fill behind the
// first, and a text with the effect value, such as "+5", can show how the value is going to change.

static RegisterComponent<ProgressBar> registered("ProgressBar");
static constexpr const char* FillSound = "UI_main_fill_barfill_loop";
static constexpr int OneSwing = 1;

const UIProgressBarSkin& ProgressBar::Skin() const { return LoadAsset<UIProgressBarSkin>(SkinData); }

static void Write(Text* label, std::string text) {
    if (label) label->Value = std::move(text);
}

// A change that still runs jumps to its end.
void ProgressBar::FinishChange() {
    if (inspBarFill) Tween::KillAll(inspBarFill.Get(), Tween::ToTheEnd);
    barValueTweener.Kill(Tween::ToTheEnd);
}

void ProgressBar::SetFill(float fill) {
    FinishChange();
    if (inspBarFill) inspBarFill->FillAmount = fill;
    if (!inspAdditionalBarFill) return;
    Tween::KillAll(inspAdditionalBarFill.Get());  // a preview may still be filling it
    inspAdditionalBarFill->FillAmount = 0;
}

void ProgressBar::FillTo(float fill, float seconds, Ease ease) {
    if (inspAdditionalBarFill) inspAdditionalBarFill->FillAmount = 0;
    if (inspBarFill) Fill(*inspBarFill.Get(), fill, seconds).SetEase(ease);
}

// Calls `show` with each value on the way.
void ProgressBar::CountTo(int value, float seconds, std::function<void(int)> show) {
    barValueTweener =
        Tween::Count(_currentProgressValue, value, seconds, [this, show = std::move(show)](std::int64_t step) {
            _currentProgressValue = static_cast<int>(step);
            show(_currentProgressValue);
        });
    barValueTweener.SetTarget(this);  // the count ends when this bar is destroyed
}

void ProgressBar::SetProgressionInstant(float fill, int curValue, int maxVal) {
    SetFill(fill);
    _currentProgressValue = curValue;
    _currentMaxValue = maxVal;
    ShowCount(curValue, maxVal);
}

void ProgressBar::SetProgressionInstant(float fill) { SetFill(fill); }

void ProgressBar::SetProgressionInstantWithBarTextOnly(float fill, std::string_view barText) {
    SetFill(fill);
    Write(inspBarValueText, std::string(barText));
    Write(inspEffectValueText, "");
}

void ProgressBar::SetMaxedProgression(std::string_view barText) { SetProgressionInstantWithBarTextOnly(1, barText); }

void ProgressBar::ResetProgression() {
    SetProgressionInstantWithBarTextOnly(0, "");
    _currentProgressValue = 0;
}

void ProgressBar::ShowCount(int value, int max) { SetProgressionTextValues(value, max, "/"); }

void ProgressBar::SetProgressionTextValues(int current, int max, std::string_view separator) {
    Write(inspBarValueText, ToMoneyFormat(current) + std::string(separator) + ToMoneyFormat(max));
    Write(inspEffectValueText, "");
}

void ProgressBar::SetProgressionTextValues(int val, int effectVal) {
    Write(inspBarValueText, ToMoneyFormat(val));
    if (effectVal == 0 || !EnableEffectValue) {
        Write(inspEffectValueText, "");
        return;
    }
    Write(inspEffectValueText, (effectVal > 0 ? "+" : "") + std::to_string(effectVal));
    if (inspEffectValueText)
        inspEffectValueText->Tint = effectVal > 0 ? Skin().EffectValuePositive : Skin().EffectValueNegative;
}

void ProgressBar::SetBarFill(float fillAmount, float updateTime) {
    FinishChange();
    FillTo(fillAmount, updateTime);
}

void ProgressBar::SetProgression(float fillAmount, int progressValue, float valueUpdateTime) {
    SetProgressionWithEffect(fillAmount, progressValue, 0, valueUpdateTime);
}

void ProgressBar::SetProgression(float fillAmount, int curVal, int maxVal, float valueUpdateTime) {
    FinishChange();
    FillTo(fillAmount, valueUpdateTime, Ease::OutExpo);
    CountTo(curVal, valueUpdateTime, [this, maxVal](int value) { ShowCount(value, maxVal); });
}

void ProgressBar::SetProgressionWithEffect(float fillAmount, int progressValue, int effectValue,
                                           float valueUpdateTime) {
    if (valueUpdateTime == 0) {
        SetFill(fillAmount);
        _currentProgressValue = progressValue;
        SetProgressionTextValues(progressValue, effectValue);
        return;
    }
    FinishChange();
    FillTo(fillAmount, valueUpdateTime);
    CountTo(progressValue, valueUpdateTime,
            [this, effectValue](int value) { SetProgressionTextValues(value, effectValue); });
}

void ProgressBar::PreviewProgression(float fillAmount, float additionalFillAmount, int progressValue, int effectValue,
                                     int shownProgressValue, int shownEffectValue) {
    FinishChange();
    if (inspBarFill) inspBarFill->FillAmount = fillAmount;
    if (inspAdditionalBarFill) {
        Tween::KillAll(inspAdditionalBarFill.Get(), Tween::ToTheEnd);
        Fill(*inspAdditionalBarFill.Get(), additionalFillAmount, 0.4f);
    }
    // The caller may give other numbers for the texts to show. Otherwise the two `shown` values are -1.
    const bool hasShownValues = shownProgressValue >= 0 && shownEffectValue >= 0;
    _currentProgressValue = hasShownValues ? shownProgressValue : progressValue;
    SetProgressionTextValues(_currentProgressValue, hasShownValues ? shownEffectValue : effectValue);
}

void ProgressBar::UpdateProgression(int newAddition, float updateTime) {
    FinishChange();
    if (inspBarValueText)
        Tween::KillAll(&inspBarValueText->Owner(), Tween::ToTheEnd);  // the pulse of the last addition

    const int end = _currentProgressValue + newAddition;
    // When `updateTime` is 0, the text counts quickly. Any other `updateTime` means the usual speed, at which a larger
    // addition takes longer.
    const bool isQuick = updateTime <= 0;
    const float countSeconds = isQuick ? 0.1f : std::clamp(static_cast<float>(newAddition) * 0.15f, 0.45f, 2.25f);
    const float fill =
        _currentMaxValue == 0 ? 0 : Clamp01(static_cast<float>(end) / static_cast<float>(_currentMaxValue));
    // The fuller the bar gets, the quicker the fill moves, but it always takes this many seconds at least.
    constexpr float ShortestFill = 0.45f;
    const float fillSeconds = std::max(countSeconds * (1 - fill), ShortestFill);
    FillTo(fill, fillSeconds, Ease::OutExpo);

    // The text pulses, and the sound plays until the last pulse has ended.
    if (inspBarValueText) {
        constexpr bool loops = true;
        SoundManager::PlayUISoundWithDuplicates(FillSound, /*volume=*/1, loops);
        PunchScale(inspBarValueText->Owner(), {0.18f, 0.18f, 0.18f}, 0.15f, OneSwing)
            .SetLoops(std::clamp(newAddition, 1, 15))
            .OnComplete([] { SoundManager::StopBarFillLoop(); });
    }

    CountTo(end, countSeconds, [this](int value) { ShowCountAndShine(value); });
    barValueTweener.SetEase(Ease::Linear);
}

// Shows the value. As soon as the bar is full, it also gets the colour, the icon and the shine of a full bar.
void ProgressBar::ShowCountAndShine(int value) {
    ShowCount(value, _currentMaxValue);
    if (value < _currentMaxValue || MaxedEffectsPlaying()) return;
    ChangeToMaxedBarGraphics();
    ToggleMaxBarEffect(true);
}

void ProgressBar::ChangeToMaxedBarGraphics() {
    ChangeBarColor(MaxedFillColor);
    if (EnableIcon && inspBarIcon) inspBarIcon->Sprite = Skin().FillReadyIcon;
}

void ProgressBar::ChangeToDefaultBarGraphics() {
    ChangeBarColor(BarFillColor);
    if (EnableIcon && inspBarIcon) inspBarIcon->Sprite = Skin().FillingUpIcon;
}

void ProgressBar::CheckAndSetMaxedBarEffects() {
    constexpr bool canAfford = true;
    CheckAndSetMaxedBarEffectsWithPrice(canAfford);
}

void ProgressBar::CheckAndSetMaxedBarEffectsWithPrice(bool canAfford) {
    const bool isMaxed = canAfford && inspBarFill && inspBarFill->FillAmount >= 1;
    if (isMaxed)
        ChangeToMaxedBarGraphics();
    else
        ChangeToDefaultBarGraphics();
    ToggleMaxBarEffect(isMaxed);
}

// The shine crosses the bar from left to right and fades on the way, while the icon jumps.
void ProgressBar::BuildShine() {
    Rect& shine = *inspBarEffect->Get<Rect>();
    auto& picture = *inspBarEffect->Get<Image>();
    // In the template, the shine stands at the bar's right end.
    const float right = shine.Position.X, left = right - inspBarFill->GetRect().Width();
    constexpr Color white;
    picture.Tint = white;
    Sequence sequence;
    sequence.Append(MoveX(shine, right, 1).From(left).SetSnapping());
    sequence.Insert(0.2f, Fade(picture, 0, 0.7f).From(1));
    if (EnableIcon && inspBarIcon) {
        Object& icon = inspBarIcon->Owner();
        sequence.Insert(0, PunchScale(icon, {-0.3f, 0.15f, 1}, 0.2f, OneSwing));
        sequence.Insert(0, PunchPosition(icon, {0, 13, 0}, 0.2f, OneSwing));
    }
    constexpr int endless = -1;
    sequence.SetLoops(endless).Keep().SetTarget(inspBarEffect.Get());
    _effectSequence = sequence;
}

void ProgressBar::ToggleMaxBarEffect(bool toggle) {
    if (!inspBarEffect || !inspBarFill) return;
    inspBarEffect->SetActive(toggle);
    if (toggle) {
        if (!_effectSequence.Exists()) BuildShine();
        if (!_effectSequence.IsPlaying()) _effectSequence.Play();
    } else if (MaxedEffectsPlaying()) {
        _effectSequence.Rewind();
    }
}

bool ProgressBar::MaxedEffectsPlaying() const { return _effectSequence.IsPlaying(); }

void ProgressBar::ChangeBarColor(UIColorScheme scheme) {
    if (inspBarFill) SetBarColor(scheme, *inspBarFill.Get());
}

void ProgressBar::SetBarColor(UIColorScheme scheme, Image& bar) {
    const UIProgressBarSkin& skin = Skin();
    switch (scheme) {
        case UIColorScheme::White:
            bar.Sprite = skin.White;
            break;
        case UIColorScheme::Blue:
            bar.Sprite = skin.Blue;
            break;
        case UIColorScheme::Red:
            bar.Sprite = skin.Red;
            break;
        case UIColorScheme::Green:
            bar.Sprite = skin.Green;
            break;
        case UIColorScheme::Orange:
            bar.Sprite = skin.Orange;
            break;
        case UIColorScheme::Purple:
            bar.Sprite = skin.Purple;
            break;
        case UIColorScheme::Yellow:
            bar.Sprite = skin.Yellow;
            break;
        default:  // the bar has no sprites for the other schemes, and stays as it is
            break;
    }
}

void ProgressBar::OnSkinUpdate() {
    if (inspBarIcon) inspBarIcon->Owner().SetActive(EnableIcon);
    if (inspEffectValueText) inspEffectValueText->Owner().SetActive(EnableEffectValue);
    ChangeBarColor(BarFillColor);
    if (inspAdditionalBarFill) SetBarColor(AdditionalFillColor, *inspAdditionalBarFill.Get());
}

void ProgressBar::OnDestroyed() { _effectSequence.Kill(); }

}  // namespace vexa
