#pragma once

#include <array>

#include "engine/ui/text/Text.h"
#include "race/display/UIScorefeedbackItem.h"

namespace vexa {

// Tells the player what he has just done: a notice for the lap that begins, and bubbles with the points of drifts and
// jumps.
class UIRaceFeedbackContainer : public Component {
public:
    std::string FeedbackItemPrefab;  // a template
    Ref<Object> ItemFeedbackParent;
    int ItemPoolCount = 5;
    std::vector<Ref<UIScorefeedbackItem>> FeedbackItems;  // the bubbles, made when it is first enabled
    int LastItemInUse = 0;                                // the index of the bubble that GetNextItemInPool gave last
    Ref<Text> FinishLapfeedbackText;

    // The bubble for the next drift or jump: the bubbles take turns.
    UIScorefeedbackItem& GetNextItemInPool();
    // Slides a notice over the screen: the lap that begins, counted from 1, or any other text.
    void ShowLapFinishAnimation(int lapIndex, int totalLaps);
    void ShowLapFinishAnimation(const std::string& text);

    void OnEnabled() override;
    void OnFrame() override;

    static void Describe(auto& type) {
        using U = UIRaceFeedbackContainer;
        type.Field("FeedbackItemPrefab", &U::FeedbackItemPrefab);
        type.Field("ItemFeedbackParent", &U::ItemFeedbackParent);
        type.Field("ItemPoolCount", &U::ItemPoolCount);
        type.Field("FinishLapfeedbackText", &U::FinishLapfeedbackText);
    }

private:
    std::array<std::string, 5> LapTexts;  // for the first five laps; any later lap shows the fifth text
    std::string FinalLapText;
};

}  // namespace vexa
