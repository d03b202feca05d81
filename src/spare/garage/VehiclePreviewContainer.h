/*
 * Pairs photographs with car bodies and keeps the pairs in the order in which they were added.
 */
#pragma once

#include "core/UseEngine.h"
#include "engine/graphics/Texture.h"
#include "gamedata/CardTypes.h"

namespace vexa {

struct VehiclePreview {
    std::shared_ptr<Texture> Preview;
    BaseCar Base = BaseCar::Marlowe;
};

// Keeps photographs of cars.
class VehiclePreviewContainer : public Component {
public:
    std::vector<VehiclePreview> VehiclePreviews;

    // A second photograph of the same car doesn't replace the first.
    void AddPreview(VehiclePreview vehiclePreview) { VehiclePreviews.push_back(std::move(vehiclePreview)); }
};

}  // namespace vexa
