#include "garage/CarRotator.h"

#include <cmath>

#include "engine/ui/Canvas.h"
#include "garage/GarageVehicleInstantiator.h"

namespace vexa {

static const RegisterComponent<CarRotator> registered("CarRotator");

bool CarRotator::WantsDrag(Vector2 direction) const { return std::abs(direction.X) > std::abs(direction.Y); }

// A drag across the whole screen turns the car by RotationSpeed degrees.
void CarRotator::OnDrag(const PointerEvent& event) {
    if (auto* stage = GarageVehicleInstantiator::Instance())
        stage->Turn(-event.Delta.X / Canvas::ScreenSize().X * RotationSpeed);
}

}  // namespace vexa
