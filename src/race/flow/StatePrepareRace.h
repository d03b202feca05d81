#pragma once

#include "career/RaceObject.h"
#include "core/flow/StateBase.h"
#include "engine/graphics/FollowCamera.h"
#include "gamedata/TrackAssetData.h"
#include "race/drivers/OpponentCar.h"
#include "race/flow/PreRacePanelBase.h"

namespace vexa {

// The first state of a race. It builds the track, and shows the cars on the grid and a panel. A button on the panel
// starts the countdown. Some kinds of races have a state of their own, derived from this one.
class StatePrepareRace : public StateBase {
public:
    using RaceCallback = std::function<void(const std::shared_ptr<RaceObject>&)>;

    std::string ChampionshipPreRacePanel;  // the panel's template
    Ref<PreRacePanelBase> preRacePanel;    // the panel itself
    Ref<Object> InspPreRacePanelParent;
    std::string CarPanel;        // template of a label that floats above a car
    Ref<Object> CarPanelParent;  // the canvas of these labels
    // For developers: when `CreateDEBUGOpponents` is true, a race with too few opponents gets more of them, with the
    // cars of `DEBUG_OpponentSources`.
    bool CreateDEBUGOpponents = false;
    std::vector<std::shared_ptr<OpponentData>> DEBUG_OpponentSources;

    // `onRacePrepared` starts the countdown.
    void InitializeState(std::shared_ptr<RaceObject> race, RaceCallback onRacePrepared);
    void OnClickContinue() {
        if (State == StateActive) _onRacePrepared(_race);
    }
    void SetUIOff();  // takes the panel away
    // Turns the camera to a car. The player's car has the index 0, and his opponents' cars follow from 1 on.
    void SetCameraTargetCarIndex(int index);
    void ToggleAutoPlay(bool on);  // whether the game drives the player's car
    // Sets the angle and the distance from which the camera follows the car. Each track has its own.
    static void SetTrackCameraSettings(FollowCamera& camera, const TrackAssetData& trackAsset);

    // Loads the sounds of a race. Else each would be loaded when it is first heard, and the picture would stop for it.
    static void LoadSounds();

    // Sets the race up, then shows it by calling ShowGrid and InitializePreRacePanel.
    virtual void InitializeRaceData(RaceObject& race);
    // Turns the cameras to the player's car.
    virtual void ShowGrid();
    virtual void InitializePreRacePanel();

    void OnCreated() override { SetViewRootVisible(false); }
    void OnStateActivated() override;
    void OnBackPressed() override {}  // nothing: the back key doesn't end this state

    static void Describe(auto& type) {
        StateBase::Describe(type);
        type.Field("ChampionshipPreRacePanel", &StatePrepareRace::ChampionshipPreRacePanel);
        type.Field("InspPreRacePanelParent", &StatePrepareRace::InspPreRacePanelParent);
        type.Field("CarPanelParent", &StatePrepareRace::CarPanelParent);
        type.Field("CarPanel", &StatePrepareRace::CarPanel);
        type.Field("CreateDEBUGOpponents", &StatePrepareRace::CreateDEBUGOpponents);
        type.Field("DEBUG_OpponentSources", &StatePrepareRace::DEBUG_OpponentSources);
    }

protected:
    void ShowPreRacePanel(const std::string& panel);  // `panel` names a template
    void MakeCarPanels();

    std::shared_ptr<RaceObject> _race;
    RaceCallback _onRacePrepared;
};

// A race against drivers of the game.
class StatePrepareRaceAI : public StatePrepareRace {
public:
    void InitializeRaceData(RaceObject& race) override;

    static void Describe(auto& type) { StatePrepareRace::Describe(type); }
};

// Hot laps: the player drives alone, among the ghosts of others.
class StatePrepareRaceHotLap : public StatePrepareRace {
public:
    std::string inspHotLapPreRacePanel;  // the panel's template
    // Called when the player goes back to the menu before the start.
    std::function<void()> OnLeave;

    void ShowGrid() override;
    void InitializePreRacePanel() override { ShowPreRacePanel(inspHotLapPreRacePanel); }
    void OnBackPressed() override;

    static void Describe(auto& type) {
        StatePrepareRace::Describe(type);
        type.Field("inspHotLapPreRacePanel", &StatePrepareRaceHotLap::inspHotLapPreRacePanel);
    }
};

}  // namespace vexa
