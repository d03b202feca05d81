#include "trackeditor/show/TrackFeedbackPanel.h"

#include "backend/ServerAPI.h"
#include "core/widgets/ScreenDebugMessages.h"
#include "engine/scene/Call.h"
#include "player/record/PlayerData.h"
#include "track/records/OwnTracks.h"

namespace vexa {

static RegisterComponent<TrackFeedbackPanel> registered("TrackFeedbackPanel");
static RegisterCall<&TrackFeedbackPanel::OnUpvoteButtonClicked> likes("TrackFeedbackPanel.Upvote");
static RegisterCall<&TrackFeedbackPanel::OnDownvoteButtonClicked> dislikes("TrackFeedbackPanel.Downvote");
static RegisterCall<&TrackFeedbackPanel::OnReportButtonClicked> reports("TrackFeedbackPanel.Report");

void TrackFeedbackPanel::Initialize(const std::string& trackID) {
    _trackID = trackID;
    inspTrackVotePanel->SetActive(true);
    for (Button* button : {inspUpvoteButton.Get(), inspDownvoteButton.Get(), inspReportButton.Get()})
        button->Interactable = true;
}

void TrackFeedbackPanel::Vote(double rating) {
    inspUpvoteButton->Interactable = inspDownvoteButton->Interactable = false;
    OwnTracks::Service().RateLevel(
        _trackID, rating,
        [](const RatingInfo& now) {
            ScreenDebugMessages::Log("Rated: " + std::to_string(now.Average) + " by " + std::to_string(now.Votes),
                                     "general");
        },
        [](const std::string& error) { LogWarning("The vote is lost: " + error); });
}

void TrackFeedbackPanel::OnReportButtonClicked() {
    inspReportButton->Interactable = false;
    if (!PlayerData::Self) return;
    // Nothing here waits for the server's answer.
    ServerAPI::ReportAPI::SendReport(
        {}, {ReportType::TRACK, PlayerData::Self->Profile.Id, ReportDTO::ReportBuilder(ReportType::TRACK, _trackID)});
}

}  // namespace vexa
