#pragma once

#include "engine/graphics/Camera.h"
#include "vehicle/drive/Drv_CarControllerV3.h"

namespace vexa {

// Widens a camera's view with the speed of a car.
class CameraZoom : public Component {
public:
    float inspMinFov = 50, inspMaxFov = 68;  // degrees, of a standing car and at its top speed
    // The greater inspZoomSpeed / inspZoomDuration is, the more quickly the view follows the car's speed.
    float inspZoomSpeed = 1, inspZoomDuration = 1;

    void Setup(Drv_CarControllerV3& playerCar);
    // Brings the main camera's view to `value` degrees within `duration` seconds. Meanwhile the view doesn't follow the
    // car's speed.
    void ChangeFoV(float duration, float value);

    // Calls Setup by itself when the camera is part of a car.
    void OnStart() override;
    void OnFrame() override;

    static void Describe(auto& type) {
        using Z = CameraZoom;
        type.Field("inspZoomDuration", &Z::inspZoomDuration);
        type.Field("inspMinFov", &Z::inspMinFov);
        type.Field("inspMaxFov", &Z::inspMaxFov);
        type.Field("inspZoomSpeed", &Z::inspZoomSpeed);
    }

private:
    Routine ChangeOverTime(float duration, float value);

    Ref<Camera> _camera;
    Ref<Drv_CarControllerV3> _car;
    RoutineHandle _change;
};

}  // namespace vexa
