#pragma once

#include "engine/physics/Collider.h"
#include "vehicle/drive/WheelController.h"

namespace vexa {

// Beside a wheel: gives its rim a slippery hull, with which the car can bump into things.
class RimCollider : public Component {
public:
    void OnStart() override;
    void OnFixedStep() override;
    void OnDestroyed() override;

    // The upper half of the tyre; below, where rays find the ground, it is much smaller.
    static Mesh RimMesh(float tireRadius, float width);

private:
    Ref<WheelController> _wheel;
    Ref<MeshCollider> _rim;
};

}  // namespace vexa
