#pragma once

#include "vehicle/drive/Drv_CarControllerV3.h"

namespace vexa {

// Moves its parent object, a camera rig, along with a car. The rig glides towards a point a little ahead of the car.
class SimpleCameraFollow : public Component {
public:
    float focusFactor = 1;           // the larger, the further the camera runs ahead of a fast car
    float offsetMax = 20;            // metres ahead of the car, at most
    float camSmoothDampTime = 0.3f;  // seconds

    void Init(Object& target);
    void SmoothPosition(Object& node, Vector3 from, Vector3 to);
    static void InstantPosition(Object& node, Vector3 to) { node.SetPosition(to); }

    void OnLateFrame() override;

    static void Describe(auto& type) {
        using S = SimpleCameraFollow;
        type.Field("focusFactor", &S::focusFactor);
        type.Field("offsetMax", &S::offsetMax);
        type.Field("camSmoothDampTime", &S::camSmoothDampTime);
    }

private:
    Ref<Object> _followTarget;
    Ref<Drv_CarControllerV3> _car;
    Vector3 _velocityCamSmooth;
};

}  // namespace vexa
