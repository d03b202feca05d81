#pragma once

#include "engine/physics/Collider.h"
#include "vehicle/drive/WheelController.h"

namespace vexa {

// Stands on the same object as a wheel, and gives the wheel's rim a slippery hull. With this hull the car can bump into
// things.
class RimCollider : public Component {
public:
    void OnStart() override;
    void OnFixedStep() override;
    void OnDestroyed() override;

    // The shape of the hull. It covers the upper half of the tyre. Below, where the wheel's rays find the ground, it is
    // much smaller.
    static Mesh RimMesh(float tireRadius, float width);

private:
    Ref<WheelController> _wheel;
    Ref<MeshCollider> _rim;
};

}  // namespace vexa
