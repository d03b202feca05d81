#pragma once

#include "vehicle/assembly/CarValueControl.h"

namespace vexa {

// A car to look at, which fades in when it changes.
class PreviewCar : public CarValueControl {
public:
    // Always true: every car can be shown.
    bool SetPreviewCar(const CarValues& values);
    // Paints the car that SetPreviewCar has shown: `skin` and `colors` are ids, and `chassis` is its body.
    void SetCustomization(const std::string& skin, const std::vector<std::string>& colors, Object& chassis);

private:
    void SetPreviewCarValues(const CarValues& values);
};

}  // namespace vexa
