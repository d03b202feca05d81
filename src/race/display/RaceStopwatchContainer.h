#pragma once

#include "career/PlayerLapTimes.h"
#include "core/UseEngine.h"
#include "core/values/StaticString.h"
#include "engine/ui/Image.h"
#include "engine/ui/motion/Tween.h"
#include "engine/ui/text/Text.h"

namespace vexa {

// The clock of the race display: this lap, the best one, and what the last one gained or lost.
class RaceStopwatchContainer : public Component {
public:
    Ref<Text> inspRaceTimeText, inspBestLapText, inspLapSplitText;
    Ref<Object> BestLapPlate;  // behind the best lap, as soon as there is one
    // The countdown. It is shown in hot laps, and in a race as soon as only the player is still driving.
    Ref<Object> inspCountdownTimerContainer;
    Ref<Text> inspCountdownTimeText;
    // Says "time left" beside the countdown. When no time is left in hot laps, it says that the lap still counts.
    Ref<Text> CountdownMeaning;
    Ref<Image> inspCountdownTimerFace;  // a disc that empties with the time
    Color TimeLostColor, TimeSaveColor, BestTimeColor;

    void Initialize();
    void UpdateRaceTime(float seconds);
    // After a lap: shows the new best, or what the lap has lost. `previousBest` is the best before this lap, and the
    // largest float when there was none.
    void UpdateLapTimes(float best, float lap, float previousBest);
    void UpdateLapTimes(const PlayerLapTimes& lapTimes, float best, float previousBest);
    void UpdateBestLapTimeField(float newBest);  // 0: there is none yet
    // `shareLeft` of the whole time, from 0 to 1.
    void UpdateCountdownTimer(float seconds, float shareLeft);
    void ShowCountdownDisplay(bool on);

    static void Describe(auto& type) {
        using R = RaceStopwatchContainer;
        type.Field("inspRaceTimeText", &R::inspRaceTimeText);
        type.Field("inspBestLapText", &R::inspBestLapText);
        type.Field("inspLapSplitText", &R::inspLapSplitText);
        type.Field("BestLapPlate", &R::BestLapPlate);
        type.Field("inspCountdownTimerContainer", &R::inspCountdownTimerContainer);
        type.Field("inspCountdownTimeText", &R::inspCountdownTimeText);
        type.Field("CountdownMeaning", &R::CountdownMeaning);
        type.Field("inspCountdownTimerFace", &R::inspCountdownTimerFace);
        type.Field("TimeLostColor", &R::TimeLostColor);
        type.Field("TimeSaveColor", &R::TimeSaveColor);
        type.Field("BestTimeColor", &R::BestTimeColor);
    }

private:
    void Reset();
    void UpdateLapTimeDifference(float difference);
    void ShowBest(float newBest, bool isFirst);
    void ShowSplit();
    // These two start an animation. They return it, so that the caller can add more to it.
    Sequence PlayBest();
    Sequence PlaySplit(Color color);

    StaticString staticRaceTime{10}, staticBestStringTime{10}, staticLapSplit{10}, staticCountdownTime{10};
    Color _bestLapColor;
};

}  // namespace vexa
