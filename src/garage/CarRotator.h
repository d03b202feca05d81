#pragma once

#include "core/UseEngine.h"
#include "engine/ui/Pointer.h"

namespace vexa {

// The area in which a finger turns the menu's car.
class CarRotator : public Component, public PointerTarget {
public:
    float RotationSpeed = 300;  // degrees for the width of the screen

    bool WantsDrag(Vector2 direction) const override;
    void OnDrag(const PointerEvent& event) override;

    static void Describe(auto& type) { type.Field("RotationSpeed", &CarRotator::RotationSpeed); }
};

}  // namespace vexa
