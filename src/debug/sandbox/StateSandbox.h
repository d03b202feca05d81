#pragma once

#include "core/flow/StateBase.h"
#include "engine/ui/text/Text.h"
#include "race/flow/StatePaused.h"
#include "vehicle/assembly/PlayableCarBuilder.h"

namespace vexa {

class SandboxController;

// Driving freely: the player's car, a stopwatch, and any other car at a tap.
class StateSandbox : public StateBase {
public:
    Ref<vexa::StatePaused> StatePaused;
    Ref<Text> inspStopwatch;
    Ref<Text> inspSpeed;
    Ref<Text> inspCarName;

    using RaceAction = vexa::StatePaused::RaceAction;
    void InitializeState(SandboxController& controller, std::shared_ptr<RaceObject> activeRace,
                         RaceAction onRaceCancelled, RaceAction onRaceRestart);
    void OnStateActivated() override;
    void UpdateState() override;
    void OnBackPressed() override { OnPauseClicked(); }
    void SetUIVisible(bool visible) { SetViewRootVisible(visible); }
    void OnExitClicked();
    void OnPauseClicked();
    // Puts the next of all cars in place of the player's, at the same speed.
    void OnNextCarClicked();

    PlayerCar* GetPlayerCar() const { return _playerCar; }
    // Puts that car in place of the player's, standing still. `heading` is in degrees.
    void ChangeCar(const CarValues& values, Vector3 position, float heading);

    static void Describe(auto& type) {
        StateBase::Describe(type);
        type.Field("StatePaused", &StateSandbox::StatePaused);
        type.Field("inspStopwatch", &StateSandbox::inspStopwatch);
        type.Field("inspSpeed", &StateSandbox::inspSpeed);
        type.Field("inspCarName", &StateSandbox::inspCarName);
    }

private:
    void BuildPlayerCar(const CarValues& values, Vector3 position, float heading);

    Ref<SandboxController> _sandboxController;
    std::shared_ptr<RaceObject> _activeRace;  // isn't driven: it tells the pause menu which car is the player's
    RaceAction _onRaceCancelled, _onRaceRestart;
    Ref<PlayerCar> _playerCar;
    const CarValues* _values = nullptr;  // of the player's car
    double _started = 0;                 // when the stopwatch began
};

}  // namespace vexa
