#pragma once

#include <string>

#include "core/UseEngine.h"

namespace vexa {

// One of the game's cars, its nose along z, that drives by so far away that its coarsest shape will do.
class DistantCar : public Component {
public:
    std::string Car;  // its file in content/cars/

    void OnCreated() override;

    static void Describe(auto& type) { type.Field("Car", &DistantCar::Car); }
};

}  // namespace vexa
