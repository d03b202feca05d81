#pragma once

#include "core/UseEngine.h"

namespace vexa {

class Drv_CarControllerV3;

// Where a road forks, two fences meet in a nose, which would stop a car that comes straight at it. ForkNose leads the
// car past, on the nearer side. Its object stands at the nose's tip and looks the way that cars drive. Its collider
// covers the road that leads to the tip.
class ForkNose : public Component {
public:
    float Clearance = 2.2f;  // metres from the tip to the middle of a car that passes

    void OnTriggerEntered(Collider& other) override;

    static void Describe(auto& type) { type.Field("Clearance", &ForkNose::Clearance); }

private:
    Routine LeadPast(Ref<Drv_CarControllerV3> car);
};

}  // namespace vexa
