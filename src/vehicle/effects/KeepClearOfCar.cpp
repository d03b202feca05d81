#include "vehicle/effects/KeepClearOfCar.h"

#include <cmath>

#include "engine/graphics/effects/Particles.h"

namespace vexa {

void KeepClearOfCar(const CarValues& values, Object& body, std::initializer_list<Object*> effects) {
    const Vector3 across = values.FrontRightWheelPos - values.RearLeftWheelPos;
    // The object "Spared" stands for an egg as large as the car. Smoke and dust between this egg and the camera are
    // drawn thin.
    constexpr float Middle = 0.65f;                // metres above the body's origin, and half the egg's height
    constexpr float Overhang = 0.8f, Side = 0.2f;  // metres that the egg reaches beyond the wheels
    Object* spared = body.Find("Spared");
    if (!spared) spared = &Object::Create("Spared", &body);
    spared->SetLocalPosition({0, Middle, (values.FrontRightWheelPos.Z + values.RearLeftWheelPos.Z) / 2});
    spared->SetLocalScale({std::abs(across.X) / 2 + Side, Middle, std::abs(across.Z) / 2 + Overhang});
    for (Object* effect : effects) {
        if (!effect) continue;
        for (Particles* particles : effect->GetAllInChildren<Particles>(InactiveToo)) particles->KeepsVisible = spared;
    }
}

}  // namespace vexa
