#pragma once

#include "engine/Camera.h"
#include "engine/Mesh.h"
#include "engine/Physics.h"

#include "core/Engine.h"

namespace vexa {

// A place for a camera on a car.
struct CameraPosition {
    std::string name;
    bool isStatic = false;
    float xOffset = 0, yOffset = 0, zOffset = 0;
    float rotationThreshold = 1;  // below this speed it looks where the car points, above where it goes
    float cameraStickiness = 10;
    float cameraRotationSpeed = 5;

    static void Describe(auto& type) {
        using P = CameraPosition;
        type.Field("name", &P::name);
        type.Field("isStatic", &P::isStatic);
        type.Field("xOffset", &P::xOffset);
        type.Field("yOffset", &P::yOffset);
        type.Field("zOffset", &P::zOffset);
        type.Field("rotationThreshold", &P::rotationThreshold);
        type.Field("cameraStickiness", &P::cameraStickiness);
        type.Field("cameraRotationSpeed", &P::cameraRotationSpeed);
    }
};

// Turns the main camera round a car towards where the car goes. Starts as a child of the car.
class CarCam : public Component {
public:
    std::vector<CameraPosition> cameraPositions;
    int camIndex = 0;

    // A pyramid that shows where a camera looks.
    static Mesh camMesh();

    void OnCreated() override;
    void OnFrame() override;

    static void Describe(auto& type) {
        type.Field("cameraPositions", &CarCam::cameraPositions);
        type.Field("camIndex", &CarCam::camIndex);
    }

private:
    Ref<Camera> _mainCamera;
    Ref<Object> _car;
    Ref<Body> _carPhysics;
};

}  // namespace vexa
