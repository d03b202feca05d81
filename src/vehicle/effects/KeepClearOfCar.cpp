#include "vehicle/effects/KeepClearOfCar.h"

#include <cmath>

#include "engine/graphics/effects/Particles.h"

namespace vexa {

void KeepClearOfCar(const CarValues& values, Object& body, std::initializer_list<Object*> effects) {
    constexpr float Middle = 0.65f, Overhang = 0.8f;  // metres
    const Vector3 across = values.FrontRightWheelPos - values.RearLeftWheelPos;
    // An egg as large as the car: smoke and dust between it and the camera are thin.
    Object* spared = body.Find("Spared");
    if (!spared) spared = &Object::Create("Spared", &body);
    spared->SetLocalPosition({0, Middle, (values.FrontRightWheelPos.Z + values.RearLeftWheelPos.Z) / 2});
    spared->SetLocalScale({std::abs(across.X) / 2 + 0.2f, Middle, std::abs(across.Z) / 2 + Overhang});
    for (Object* effect : effects) {
        if (!effect) continue;
        for (Particles* particles : effect->GetAllInChildren<Particles>(InactiveToo)) particles->Spares = spared;
    }
}

}  // namespace vexa
