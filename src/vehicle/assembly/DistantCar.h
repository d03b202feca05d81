#pragma once

#include <string>

#include "core/UseEngine.h"

namespace vexa {

// One of the game's cars, seen in the distance. Only its coarsest meshes are drawn. Its nose points along z.
class DistantCar : public Component {
public:
    std::string Car;  // its file in content/cars/

    void OnCreated() override;

    static void Describe(auto& type) { type.Field("Car", &DistantCar::Car); }
};

}  // namespace vexa
