#pragma once

#include "race/display/UIRaceFeedbackContainer.h"
#include "vehicle/camera/RaceCameraEffects.h"
#include "vehicle/drive/Drv_CarControllerV3.h"

namespace vexa {

// Shows what the player's car does: bubbles for drifts and jumps, streaks for boosts.
class Drv_DisplayEffects : public Component {
public:
    Ref<RaceCameraEffects> CameraEffects;
    Ref<UIRaceFeedbackContainer> FeedbackContainer;
    bool Initialized = false;  // true once it knows the player's car

    // Shows what this car does from now on, if it is the player's.
    void GetVehicle(Drv_CarControllerV3& car);

    void OnEnabled() override;
    void OnDisabled() override;
    void OnFrame() override;

    static void Describe(auto& type) {
        type.Field("CameraEffects", &Drv_DisplayEffects::CameraEffects);
        type.Field("FeedbackContainer", &Drv_DisplayEffects::FeedbackContainer);
    }

private:
    // `icon` is DriftIcon or JumpIcon of UIScorefeedbackItem.
    void Begin(Ref<UIScorefeedbackItem>& item, int icon);
    static void End(Ref<UIScorefeedbackItem>& item);

    Ref<Drv_CarControllerV3> carController;
    Ref<UIScorefeedbackItem> DriftFeedbackItem, AirFeedbackItem;
    int _spawnListener = 0;  // the id of the listener that waits for the player's car
};

}  // namespace vexa
