#pragma once

#include <string>

#include "core/UseEngine.h"
#include "engine/ui/Button.h"

namespace vexa {

// What a driver thinks of a track: one vote after each drive, and a way to tell that something is wrong with it.
class TrackFeedbackPanel : public Component {
public:
    Ref<Object> inspTrackVotePanel;
    Ref<Button> inspUpvoteButton, inspDownvoteButton;
    Ref<Button> inspReportButton;

    void Initialize(const std::string& trackID);
    void OnUpvoteButtonClicked() { Vote(BestRating); }
    void OnDownvoteButtonClicked() { Vote(WorstRating); }
    void OnReportButtonClicked();

    static void Describe(auto& type) {
        type.Field("inspTrackVotePanel", &TrackFeedbackPanel::inspTrackVotePanel);
        type.Field("inspUpvoteButton", &TrackFeedbackPanel::inspUpvoteButton);
        type.Field("inspDownvoteButton", &TrackFeedbackPanel::inspDownvoteButton);
        type.Field("inspReportButton", &TrackFeedbackPanel::inspReportButton);
    }

private:
    static constexpr double BestRating = 5, WorstRating = 1;

    void Vote(double rating);

    std::string _trackID;
};

}  // namespace vexa
