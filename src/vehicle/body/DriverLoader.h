#pragma once

#include "core/UseEngine.h"
#include "engine/graphics/MeshRenderer.h"

namespace vexa {

// Seats a driver in the body of a car. In an open car he is a figure, made from a template. In a closed car, only
// what the windows show of him exists. It was made together with the body.
class DriverLoader : public Component {
public:
    std::string DriverPrefab;                  // the template of the whole figure; empty in a closed car
    Ref<Object> DriverSpot;                    // where the figure sits; the body itself when null
    Ref<MeshRenderer> DriverMesh;              // the figure; null in a closed car
    std::shared_ptr<Material> DriverMaterial;  // the figure's own, which no other driver shares
    Ref<MeshRenderer> Helmet, HelmetStripe;    // in a closed car, `Helmet` shows all of him except the stripe
    // How far the driver of a closed car moves in a race, in metres, while the camera goes from the car's tail to its
    // side. He moves so that the camera sees him through the rear window first, and then through the window of a door.
    // Zero when he stays in his place.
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
