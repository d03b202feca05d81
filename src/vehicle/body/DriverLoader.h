#pragma once

#include "core/UseEngine.h"
#include "engine/graphics/MeshRenderer.h"

namespace vexa {

// Seats a driver in a body: all of him where he sits in plain view, else there is only his helmet behind the window.
class DriverLoader : public Component {
public:
    std::string DriverPrefab;  // template
    Ref<Object> DriverSpot;
    Ref<MeshRenderer> DriverMesh;
    Ref<MeshRenderer> Helmet, HelmetStripe;
    // Metres by which the helmet moves as the camera goes from behind the car to its side, so that it shows in the rear
    // window first, then in the door's. CarModels sets it.
    Vector3 Rise;

    // Seats the driver, in the helmet of that portrait.
    void MyStart(const std::string& avatar = "");
    // The driver's own material, which no other driver shares; null where only the helmet shows.
    std::shared_ptr<Material> DriverMaterial;
    // Gives the driver the helmet of that portrait.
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
