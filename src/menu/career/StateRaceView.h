#pragma once

#include "menu/main/StateMainScreenViewBase.h"
#include "player/record/PlayerWalletManager.h"

namespace engine {
class Button;
class Text;
}  // namespace engine

namespace vexa {

class CarRank;
class CareerPathPanelController;
class StateCardInfo;
enum class CardInfoTab;
struct InventoryCardData;
class PlacePanel;

// The page that the menu opens with: the active car on the road, the crates that wait, and the way to the race.
class StateRaceView : public StateMainScreenViewBase {
public:
    Ref<Text> CarName;
    Ref<Text> CarLevel;  // the car's level and its power
    Ref<CarRank> Rank;
    Ref<Button> RaceButton;
    Ref<PlacePanel> NextPlace;  // the track of the cup's next race
    Ref<CareerPathPanelController> CareerPanel;
    Ref<Object> League;       // the button with the active league
    Ref<Object> UpgradeHint;  // the button that says what the player could do next: see CarHint
    Ref<StateBase> TrackList;
    Ref<StateCardInfo> CarPage;
    Ref<StateBase> Preview;  // of the next race
    Ref<StateBase> CareerPath, LeagueScreen;

    // Null outside of the menu.
    static StateRaceView* Instance();

    void OpenTracks() { Open(TrackList); }
    void OpenPreview() { Open(Preview); }
    void OpenCareer() { Open(CareerPath); }
    void OpenLeagues() { Open(LeagueScreen); }
    void OpenCar();
    void OpenUpgrade();  // opens the page to which UpgradeHint leads

    void InitializeState(StateMainScreen& mainScreen) override;
    void Refresh() override;
    // Lets the numbers on the page rise by what the player has won since he last saw them. While the page is hidden,
    // they don't rise yet.
    void ShowWinnings();
    // True while the player sees this page, with all winnings counted and no dialog or lesson open.
    bool IsFree() const;
    // Runs `present` as soon as the page is free. If the player has left the page, `present` waits until he comes back.
    void WhenFree(std::function<void()> present);
    void OnStateActivated() override;
    void OnChildStateEnded(StateBase& childState) override;

    static void Describe(auto& type) {
        StateMainScreenViewBase::Describe(type);
        type.Field("CarName", &StateRaceView::CarName);
        type.Field("CarLevel", &StateRaceView::CarLevel);
        type.Field("Rank", &StateRaceView::Rank);
        type.Field("RaceButton", &StateRaceView::RaceButton);
        type.Field("NextPlace", &StateRaceView::NextPlace);
        type.Field("CareerPanel", &StateRaceView::CareerPanel);
        type.Field("League", &StateRaceView::League);
        type.Field("Preview", &StateRaceView::Preview);
        type.Field("CareerPath", &StateRaceView::CareerPath);
        type.Field("LeagueScreen", &StateRaceView::LeagueScreen);
        type.Field("UpgradeHint", &StateRaceView::UpgradeHint);
        type.Field("CarPage", &StateRaceView::CarPage);
        type.Field("TrackList", &StateRaceView::TrackList);
    }

private:
    // Opens a page over this one, unless something lies there already.
    void Open(const Ref<StateBase>& state);
    void ShowCard(const std::shared_ptr<InventoryCardData>& card, CardInfoTab tab);
    void ShowHint();
    void ShowLeague();
    void ShowLeagueCrate();
    Routine KeepCrateUpToDate();  // shows the time to the league's next crate
    Routine KeepBonusUpToDate();  // shows the power that a challenge lends the car, and for how long
    void ShowCarLevel();
    Routine PresentWhenFree(std::function<void()> present);
    void ShowPassedRivals();
    void OpenCrate(LootBoxType type);
};

}  // namespace vexa
