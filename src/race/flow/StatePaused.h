#pragma once

#include "career/RaceObject.h"
#include "core/flow/StateBase.h"
#include "engine/ui/Button.h"
#include "engine/ui/Slider.h"
#include "engine/ui/Toggle.h"

namespace vexa {

// The pause menu of a race. While it is open, the race stands still and makes no sound. Only an online race goes on.
class StatePaused : public StateBase {
public:
    Ref<Button> inspContinueButton, inspRestartButton, inspMenuButton;
    bool MayLeave = true;  // false in a player's first race: he can't leave it before the finish

    // For developers, shown with cheats only.
    Ref<Object> Tools, TunePanel, CameraAdjust;
    Ref<Toggle> CameraSettingsToggle, CarSettingsToggle;
    Ref<Slider> inspDrivingStyle;

    using RaceAction = std::function<void(const std::shared_ptr<RaceObject>&)>;

    void InitializeState(std::shared_ptr<RaceObject> race, RaceAction onRestartRequested,
                         RaceAction onCancelRaceRequested, std::function<void()> onResumeRaceRequested);

    void OnDrivingStyleChanged();
    void OnChangeCarMassSlider(float paramMass);
    void OnChangeCarChassisMassSlider(float paramMass);
    void OnChangeGravitySlider(float paramGravity);
    float GetCarMass() const;
    // The mass of the chassis, if that is a physical body of its own. Otherwise the mass of the whole car.
    float GetCarChassisMass() const;
    void OnDevCameraSettingsToggle(bool on);
    void OnDevCarSettingsToggle(bool on);

    void OnResumeButtonClick();
    void OnRestartButtonClick();
    void OnCancelRaceButtonClick();

    void OnBackPressed() override { OnResumeButtonClick(); }
    void OnCreated() override;
    void OnStateActivated() override;
    void EndState() override;
    // Called when the whole program goes to the background or comes back, not when the race is paused.
    void OnPaused(bool paused) override;

    static void Describe(auto& type) {
        StateBase::Describe(type);
        type.Field("inspContinueButton", &StatePaused::inspContinueButton);
        type.Field("inspRestartButton", &StatePaused::inspRestartButton);
        type.Field("inspMenuButton", &StatePaused::inspMenuButton);
        type.Field("Tools", &StatePaused::Tools);
        type.Field("TunePanel", &StatePaused::TunePanel);
        type.Field("CameraAdjust", &StatePaused::CameraAdjust);
        type.Field("CameraSettingsToggle", &StatePaused::CameraSettingsToggle);
        type.Field("CarSettingsToggle", &StatePaused::CarSettingsToggle);
        type.Field("inspDrivingStyle", &StatePaused::inspDrivingStyle);
    }

private:
    bool StopsRace() const;  // false for an online race, which goes on behind the menu
    bool MayRestart() const;
    void PrepareDeveloperPanels();
    Body* ChassisBody() const;

    std::shared_ptr<RaceObject> _race;
    RaceAction _onRestartRequested, _onCancelRaceRequested;
    std::function<void()> _onResumeRaceRequested;
};

}  // namespace vexa
