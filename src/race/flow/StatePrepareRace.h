#pragma once

#include "career/RaceObject.h"
#include "core/flow/StateBase.h"
#include "engine/graphics/FollowCamera.h"
#include "gamedata/TrackAssetData.h"
#include "race/drivers/OpponentCar.h"
#include "race/flow/PreRacePanelBase.h"

namespace vexa {

// Shows the grid of a race that it has set up, and the panel whose button starts the countdown. Kinds of races derive
// from it.
class StatePrepareRace : public StateBase {
public:
    using RaceCallback = std::function<void(const std::shared_ptr<RaceObject>&)>;

    std::string ChampionshipPreRacePanel;  // a template
    Ref<PreRacePanelBase> preRacePanel;
    Ref<Object> InspPreRacePanelParent;
    Ref<Object> CarPanelParent;  // the canvas on which each car's place floats
    std::string CarPanel;        // a template
    // For developers: fills a race that has too few opponents with cars like these.
    bool CreateDEBUGOpponents = false;
    std::vector<std::shared_ptr<OpponentData>> DEBUG_OpponentSources;

    void InitializeState(std::shared_ptr<RaceObject> race, RaceCallback onRacePrepared);
    void OnClickContinue() {
        if (State == StateActive) _onRacePrepared(_race);
    }
    void SetUIOff();
    void SetCameraTargetCarIndex(int index);  // 0: the player's car, then those of his opponents
    void ToggleAutoPlay(bool on);             // whether the game drives the player's car
    // Gives the camera that follows the car the view that suits the track.
    static void SetTrackCameraSettings(FollowCamera& camera, const TrackAssetData& trackAsset);

    // Looks up the sounds of a race before it: on the road that would cost a frame.
    static void FindSounds();

    // Sets the race up, and shows all that belongs to its grid.
    virtual void InitializeRaceData(RaceObject& race);
    virtual void InitializePreRacePanel();
    // Turns the cameras to the player's car.
    virtual void ShowGrid();

    void OnCreated() override { SetViewRootVisible(false); }
    void OnStateActivated() override;
    void OnBackPressed() override {}  // else the back key would end the state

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
    void ShowPreRacePanel(const std::string& panel);
    void MakeCarPanels();

    std::shared_ptr<RaceObject> _race;
    RaceCallback _onRacePrepared;
};

// A race against drivers whose cars are as strong as the difficulty model wants them.
class StatePrepareRaceAI : public StatePrepareRace {
public:
    void InitializeRaceData(RaceObject& race) override;

    static void Describe(auto& type) { StatePrepareRace::Describe(type); }
};

// Hot laps: the player drives alone, among the ghosts of others.
class StatePrepareRaceHotLap : public StatePrepareRace {
public:
    std::string inspHotLapPreRacePanel;  // a template
    std::function<void()> OnLeave;       // back to the menu; the player gets his ticket back

    void ShowGrid() override;
    void InitializePreRacePanel() override { ShowPreRacePanel(inspHotLapPreRacePanel); }
    void OnBackPressed() override;

    static void Describe(auto& type) {
        StatePrepareRace::Describe(type);
        type.Field("inspHotLapPreRacePanel", &StatePrepareRaceHotLap::inspHotLapPreRacePanel);
    }
};

}  // namespace vexa
