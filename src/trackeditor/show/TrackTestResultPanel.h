#pragma once

#include "engine/ui/text/Text.h"
#include "race/results/RaceResultPanelBase.h"
#include "trackeditor/show/TrackFeedbackPanel.h"

namespace vexa {

// Shown after a test drive from the track editor. It shows the player's time and leads back to the editor.
class TrackTestResultPanel : public RaceResultPanelBase {
public:
    Ref<Text> InspPlayerTimeDisplay;
    Ref<Text> Place;             // his place in this drive, as "1 / 4"
    Ref<Object> inspSaveButton;  // always hidden: the track is saved before the drive
    Ref<TrackFeedbackPanel> Feedback;

    void Initialize(std::shared_ptr<RaceObject> race, Action back, Action restart, Action next) override;
    // Also forgets the results of the last drive.
    void OnRestartButtonClicked() override;

    static void Describe(auto& type) {
        type.Field("InspPlayerTimeDisplay", &TrackTestResultPanel::InspPlayerTimeDisplay);
        type.Field("Place", &TrackTestResultPanel::Place);
        type.Field("inspSaveButton", &TrackTestResultPanel::inspSaveButton);
        type.Field("Feedback", &TrackTestResultPanel::Feedback);
    }

private:
    std::shared_ptr<RaceObject> _race;
};

}  // namespace vexa
