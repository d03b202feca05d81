#pragma once

#include "core/UseEngine.h"
#include "engine/ui/Pointer.h"
#include "engine/ui/RawImage.h"

namespace vexa {

struct CarValues;

// A picture of a turning car in its factory paint. Popups show it, because they cover the car in the menu. A finger can
// turn the car, too.
class TurningCar : public RawImage, public PointerTarget {
public:
    static constexpr float DragSpeed = 0.5f;  // degrees a pixel
    float Heading = 130;                      // degrees at which the car starts
    float RestSpeed = 20;                     // degrees a second, by itself

    // Null takes the car away.
    void Show(const CarValues* car);

    bool WantsDrag(Vector2 direction) const override;
    void OnDrag(const PointerEvent& event) override;
    void OnFrame() override;
    void OnDisabled() override { Show(nullptr); }
    void OnDestroyed() override { Show(nullptr); }

    static void Describe(auto& type) {
        RawImage::Describe(type);
        type.Field("Heading", &TurningCar::Heading);
        type.Field("RestSpeed", &TurningCar::RestSpeed);
    }

private:
    Ref<Object> _booth;  // the place where the car is drawn, far from everything else
    Ref<Object> _stand;  // the turntable in the booth, with the car on it
    float _turned = 0;   // degrees from Heading
};

}  // namespace vexa
