#pragma once

#include <array>
#include <memory>
#include <string>

#include "vehicle/body/BodyMesh.h"

namespace vexa {

// The shapes that all cars of a model share, each for near, for the middle distance and for far.
struct CarMeshes {
    using Levels = std::array<std::shared_ptr<const engine::Mesh>, CarDetails>;
    Levels Body, TailLamps, Wheel;
    Levels Helmet, HelmetStripe;  // null where no driver is seen

    // Made on first use and kept.
    static const CarMeshes& Of(const CarValues& values, CarUse use = CarUse::Races);
    // True when `Of` has already made this model's meshes for races.
    static bool AreMadeForRaces(const CarValues& values);
    // New meshes each time.
    static CarMeshes Make(const CarValues& values, CarUse use = CarUse::Races);
    // The text on the number plates of one car; null for a model without them.
    static std::shared_ptr<const engine::Mesh> Number(const CarValues& values, const std::string& text);
};

}  // namespace vexa
