#pragma once

#include "core/UseEngine.h"
#include "engine/graphics/MeshRenderer.h"

namespace vexa {

// Seats a driver in the body of a car. In an open car he is a whole figure. In a closed one only his helmet is a thing
// of its own: the rest of him is part of the body.
class DriverLoader : public Component {
public:
    std::string DriverPrefab;                  // the template of the whole figure; empty in a closed car
    Ref<Object> DriverSpot;                    // where the figure sits; the body itself when null
    Ref<MeshRenderer> DriverMesh;              // the figure; null in a closed car
    std::shared_ptr<Material> DriverMaterial;  // the figure's own, which no other driver shares
    Ref<MeshRenderer> Helmet, HelmetStripe;
    // In a closed car that races: metres by which the helmet moves as the camera goes from the car's tail to its side.
    // So it shows in the rear window first, and then in a door's. Zero: the helmet stays.
    Vector3 Rise;

    // Seats the driver, in the helmet of that avatar.
    void MyStart(const std::string& avatar = "");
    // Gives the driver the helmet of that avatar.
    void Wear(const std::string& avatar);

    void OnLateFrame() override;

    static void Describe(auto& type) {
        type.Field("DriverPrefab", &DriverLoader::DriverPrefab);
        type.Field("DriverSpot", &DriverLoader::DriverSpot);
    }

private:
    void Seat();
};

}  // namespace vexa
