#pragma once

#include <array>

#include "engine/ui/text/Text.h"
#include "race/display/UIScorefeedbackItem.h"

namespace vexa {

// Tells the player what he has just done: the lap that begins, and the points of drifts and jumps.
class UIRaceFeedbackContainer : public Component {
public:
    std::string FeedbackItemPrefab;  // a template
    Ref<Object> ItemFeedbackParent;
    int ItemPoolCount = 5;
    std::vector<Ref<UIScorefeedbackItem>> FeedbackItems;
    int LastItemInUse = 0;
    Ref<Text> FinishLapfeedbackText;

    // The next bubble to show something: they take turns.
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
    std::array<std::string, 5> LapTexts;
    std::string FinalLapText;
};

}  // namespace vexa
