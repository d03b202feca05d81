#pragma once

#include "career/PlayerLapTimes.h"
#include "core/UseEngine.h"
#include "core/values/StaticString.h"
#include "engine/ui/Image.h"
#include "engine/ui/motion/Tween.h"
#include "engine/ui/text/Text.h"

namespace vexa {

// The clocks of the race display. They show the time of the running lap, the player's best lap, and the countdown. For
// some seconds after each lap, the split takes the place of the best lap: it says how much faster or slower than the
// best lap the new one was.
class RaceStopwatchContainer : public Component {
public:
    Ref<Text> inspRaceTimeText, inspBestLapText, inspLapSplitText;
    Ref<Object> BestLapPlate;  // the ground behind inspBestLapText; hidden while there is no best lap
    // The countdown. It is shown in hot laps, and in a race as soon as only the player is still driving.
    Ref<Object> inspCountdownTimerContainer;
    Ref<Text> inspCountdownTimeText;
    // Says "time left" beside the countdown. When no time is left in hot laps, it says that the lap still counts.
    Ref<Text> CountdownMeaning;
    Ref<Image> inspCountdownTimerFace;  // a disc that empties with the time
    Color TimeLostColor, TimeSaveColor, BestTimeColor;

    void Initialize();
    void UpdateRaceTime(float seconds);  // of the running lap
    // Called when a lap has ended, which took `lap` seconds. `best` is the best lap including this one. `previousBest`
    // is the best lap before it, or the largest float when this was the first.
    void UpdateLapTimes(float best, float lap, float previousBest);
    // Does the same for the last lap in `lapTimes`.
    void UpdateLapTimes(const PlayerLapTimes& lapTimes, float best, float previousBest);
    // Shows this time as the best lap, or nothing when it is 0.
    void UpdateBestLapTimeField(float newBest);
    // `seconds` are left. `shareLeft` says the same as a share of the whole time, from 0 to 1.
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
    void UpdateLapTimeDifference(float difference);  // shows it as the split; negative for a faster lap
    void ShowBest(float newBest, bool isFirst);
    void ShowSplit();
    // These two start an animation. They return it, so that the caller can add more to it.
    Sequence PlayBest();
    Sequence PlaySplit(Color color);

    // Each text has room for 10 characters: a lap time like "01:23.456", and a blank.
    StaticString staticRaceTime{10}, staticBestStringTime{10}, staticLapSplit{10}, staticCountdownTime{10};
    Color _bestLapColor;  // of inspBestLapText, while it isn't animated
};

}  // namespace vexa
