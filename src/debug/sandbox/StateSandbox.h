#pragma once

#include "core/flow/StateBase.h"
#include "engine/ui/text/Text.h"
#include "race/flow/StatePaused.h"
#include "vehicle/assembly/PlayableCarBuilder.h"

namespace vexa {

class SandboxController;

// The player drives freely, without a race. He sees a stopwatch, and can change to the next car by a tap.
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
    // Replaces the player's car by the next one in the catalog, which drives on at the same speed.
    void OnNextCarClicked();

    PlayerCar* GetPlayerCar() const { return _playerCar; }
    // Replaces the player's car by another one, which stands still. `heading` is in degrees.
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
    std::shared_ptr<RaceObject> _activeRace;  // no real race: the pause menu finds the player's car in it
    RaceAction _onRaceCancelled, _onRaceRestart;
    Ref<PlayerCar> _playerCar;
    const CarValues* _values = nullptr;  // of the player's car
    double _started = 0;                 // when the stopwatch began
};

}  // namespace vexa
