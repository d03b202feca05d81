#pragma once

#include "core/UseEngine.h"

namespace vexa {

class Drv_CarControllerV3;

// Where a road parts, two fences meet in a nose, and what is narrower than a car stops it. So whoever comes straight at
// it is led past, on the side that is nearer. It stands at the nose's tip and looks the way that cars come; its volume
// lies before it.
class ForkNose : public Component {
public:
    float Clearance = 2.2f;  // metres from the tip to the middle of a car that passes

    void OnTriggerEntered(Collider& other) override;

    static void Describe(auto& type) { type.Field("Clearance", &ForkNose::Clearance); }

private:
    Routine LeadPast(Ref<Drv_CarControllerV3> car);
};

}  // namespace vexa
