#pragma once

#include "menu/StateMainScreenViewBase.h"
#include "player/PlayerWalletManager.h"

namespace engine {
class Button;
class Image;
class Text;
}  // namespace engine

namespace vexa {

// The page that the menu opens with: the active car on the road, the crates that wait, and the way to the race.
class StateRaceView : public StateMainScreenViewBase {
public:
    Ref<Image> CarPicture;
    Ref<Text> CarName;
    Ref<Text> CarLevel;
    Ref<Button> RaceButton;
    Ref<StateBase> TrackList;

    void OpenTracks();

    void InitializeState(StateMainScreen& mainScreen) override;
    void OnStateActivated() override;
    void OnChildStateEnded(StateBase& childState) override;

    static void Describe(auto& type) {
        StateMainScreenViewBase::Describe(type);
        type.Field("CarPicture", &StateRaceView::CarPicture);
        type.Field("CarName", &StateRaceView::CarName);
        type.Field("CarLevel", &StateRaceView::CarLevel);
        type.Field("RaceButton", &StateRaceView::RaceButton);
        type.Field("TrackList", &StateRaceView::TrackList);
    }

private:
    void Refresh();
    void OpenCrate(LootBoxType type);
};

}  // namespace vexa
