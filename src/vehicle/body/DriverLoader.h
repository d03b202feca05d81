#pragma once

#include "core/UseEngine.h"
#include "engine/graphics/MeshRenderer.h"

namespace vexa {

// Seats a driver in a body.
class DriverLoader : public Component {
public:
    std::string DriverPrefab;  // template
    Ref<Object> DriverSpot;
    Ref<MeshRenderer> DriverMesh;

    void MyStart();
    // Of that driver alone; null before MyStart.
    std::shared_ptr<Material> DriverMaterial;

    static void Describe(auto& type) {
        type.Field("DriverPrefab", &DriverLoader::DriverPrefab);
        type.Field("DriverSpot", &DriverLoader::DriverSpot);
    }
};

}  // namespace vexa
