/*
 * Writes race times into text fields and animates the result when a lap ends. UpdateLapTimes
 * compares the new best with the earlier one and goes on to ShowBest or ShowSplit. Both make the
 * two texts transparent, then let PlaySplit and PlayBest fade them in one after the other. Either
 * way the last step is Reset, which puts the split away. Initialize has to come first, since
 * PlayBest ends on the colour it saves.
 */
#include "race/display/RaceStopwatchContainer.h"

#include <cmath>
#include <limits>

#include "core/values/FormattingExtensions.h"

namespace vexa {

static RegisterComponent<RaceStopwatchContainer> registered("RaceStopwatchContainer");

// As in "01:23.456".
static void SetLapTime(StaticString& text, float seconds) { text.SetTime(seconds, ':', DecimalPoint(), 2, 2, 3); }

static Color Transparent(Color color) {
    color.A = 0;
    return color;
}

void RaceStopwatchContainer::Initialize() {
    // Has to be read before an animation changes the tint.
    _bestLapColor = inspBestLapText->Tint;
    Reset();
}

void RaceStopwatchContainer::Reset() {
    inspLapSplitText->Owner().SetActive(false);
    // The split and the best lap have the same place on the screen. Only one of them is seen at a time.
    inspLapSplitText->GetRect().Position = inspBestLapText->GetRect().Position;
    inspLapSplitText->Tint = TimeLostColor;
}

void RaceStopwatchContainer::UpdateRaceTime(float seconds) {
    SetLapTime(staticRaceTime, seconds);
    inspRaceTimeText->Value = staticRaceTime.Value();
}

void RaceStopwatchContainer::UpdateBestLapTimeField(float newBest) {
    SetLapTime(staticBestStringTime, newBest);
    inspBestLapText->Value = newBest > 0 ? staticBestStringTime.Value() : "";
    if (BestLapPlate) BestLapPlate->SetActive(newBest > 0);
}

void RaceStopwatchContainer::UpdateCountdownTimer(float seconds, float shareLeft) {
    // Without the text or the disc the whole update is skipped, CountdownMeaning included.
    if (!inspCountdownTimeText || !inspCountdownTimerFace) return;
    staticCountdownTime.SetTime(seconds, ':', ' ', 1, 2, 0);  // as in "1:23"
    inspCountdownTimeText->Value = staticCountdownTime.Value();
    inspCountdownTimerFace->FillAmount = shareLeft;
    if (CountdownMeaning) CountdownMeaning->Term = seconds > 0 ? "Race/HUD/Time Left" : "Race/HUD/Last Lap Counts";
}

void RaceStopwatchContainer::ShowCountdownDisplay(bool on) {
    if (inspCountdownTimerContainer) inspCountdownTimerContainer->SetActive(on);
}

void RaceStopwatchContainer::UpdateLapTimeDifference(float difference) {
    // The sign is put in front of the absolute value. So -7.125 needs one digit for the seconds,
    // 12.5 needs two, and 75.25 takes the form with minutes. A difference of exactly 0 gets a plus
    // and TimeLostColor.
    const float amount = std::abs(difference);
    if (amount < 60) {  // without minutes, as in "7.125"
        const int secondsDigits = amount < 10 ? 1 : 2;
        staticLapSplit.SetTime(amount, ' ', DecimalPoint(), 0, secondsDigits, 3);
    } else {
        SetLapTime(staticLapSplit, amount);
    }
    inspLapSplitText->Value = (difference < 0 ? "-" : "+") + staticLapSplit.Value();
    inspLapSplitText->Tint = difference < 0 ? TimeSaveColor : TimeLostColor;
}

void RaceStopwatchContainer::UpdateLapTimes(const PlayerLapTimes& lapTimes, float best, float previousBest) {
    UpdateLapTimes(best, lapTimes.LastLap(), previousBest);
}

void RaceStopwatchContainer::UpdateLapTimes(float best, float lap, float previousBest) {
    // The largest float stands for "no earlier lap", and subtracting it would give a senseless
    // split. Later, a best of 83 after 84.5 gives a split of -1.5. A lap that only equals the best
    // takes the other branch, with a split of 0.
    const bool isFirst = previousBest == std::numeric_limits<float>::max();
    if (best < previousBest) {
        if (!isFirst) UpdateLapTimeDifference(best - previousBest);
        ShowBest(best, isFirst);
    } else {
        UpdateLapTimeDifference(lap - best);
        ShowSplit();
    }
}

Sequence RaceStopwatchContainer::PlayBest() {
    Text& best = *inspBestLapText;
    constexpr int Swings = 10;
    constexpr float Elasticity = 0.05f;
    Sequence animation;
    animation.SetTarget(this);
    animation.Append(Fade(best, 1, 0.05f));
    animation.Insert(0.1f, Colour(best, Color{1, 1, 1, 1}, 0.1f));
    animation.Insert(0.2f, Colour(best, BestTimeColor, 0.2f));
    animation.Insert(0.1f, PunchScale(best.Owner(), {0.2f, 0.2f, 0}, 0.3f, Swings, Elasticity));
    animation.Insert(3, Colour(best, _bestLapColor, 0.1f));
    animation.OnComplete([this] { Reset(); });
    return animation;
}

// Lasts 2.1 seconds. What follows differs, so the callers set OnComplete themselves, whereas
// PlayBest sets its own.
Sequence RaceStopwatchContainer::PlaySplit(Color color) {
    Text& split = *inspLapSplitText;
    Sequence animation;
    animation.SetTarget(this);
    animation.Append(Fade(split, 1, 0.1f));
    animation.Insert(0.1f, Colour(split, Color{1, 1, 1, 1}, 0.1f));
    animation.Insert(0.2f, Colour(split, color, 0.2f));
    animation.Insert(2, Fade(split, 0, 0.1f));
    return animation;
}

void RaceStopwatchContainer::ShowBest(float newBest, bool isFirst) {
    UpdateBestLapTimeField(newBest);
    // The new best is already in its text, but stays transparent until the split has gone and
    // PlayBest fades it in. On a first lap PlayBest starts at once.
    inspLapSplitText->Tint = Transparent(TimeSaveColor);
    inspBestLapText->Tint = Transparent(BestTimeColor);
    inspLapSplitText->Owner().SetActive(!isFirst);
    if (isFirst)
        PlayBest();
    else
        PlaySplit(TimeSaveColor).OnComplete([this] { PlayBest(); });
}

void RaceStopwatchContainer::ShowSplit() {
    // Only the alpha changes, so the best lap comes back in its own colour.
    inspBestLapText->Tint.A = 0;
    inspLapSplitText->Tint.A = 0;
    inspLapSplitText->Owner().SetActive(true);
    constexpr float SplitIsGone = 2.1f;  // seconds after which PlaySplit has faded the split out
    PlaySplit(TimeLostColor).Insert(SplitIsGone, Fade(*inspBestLapText, 1, 0.1f)).OnComplete([this] { Reset(); });
}

}  // namespace vexa
