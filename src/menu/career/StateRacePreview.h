#pragma once

#include "core/flow/StateWithView.h"

namespace engine {
class Image;
class Text;
}  // namespace engine

namespace vexa {

class PlacePanel;
class StateCardInfo;

// The next race before it begins: where, against whom, and in which car.
class StateRacePreview : public StateFullView {
public:
    Ref<PlacePanel> Place;
    Ref<Text> inspTextRaceInfo;  // the league, or that there is no race
    Ref<Text> Description;
    Ref<Image> Car;
    Ref<Text> CarName;
    Ref<Object> Standings, PlayButton;
    std::string DriverRow;  // a template
    Ref<StateCardInfo> inspStateCardInfo;
    Ref<StateBase> TrackList;

    void OnStateActivated() override;
    void OnChildStateEnded(StateBase& childState) override;
    void OnPlayButtonClicked();
    void GoToCardInfo();
    void GoToTracks();

    static void Describe(auto& type) {
        StateFullView::Describe(type);
        type.Field("Place", &StateRacePreview::Place);
        type.Field("inspTextRaceInfo", &StateRacePreview::inspTextRaceInfo);
        type.Field("Description", &StateRacePreview::Description);
        type.Field("Car", &StateRacePreview::Car);
        type.Field("CarName", &StateRacePreview::CarName);
        type.Field("Standings", &StateRacePreview::Standings);
        type.Field("PlayButton", &StateRacePreview::PlayButton);
        type.Field("DriverRow", &StateRacePreview::DriverRow);
        type.Field("inspStateCardInfo", &StateRacePreview::inspStateCardInfo);
        type.Field("TrackList", &StateRacePreview::TrackList);
    }

private:
    void Show();
};

// Every button that starts the cup's next race calls this: an advertisement may come first.
void StartCareerRace();

}  // namespace vexa
