#pragma once

#include "core/UseEngine.h"
#include "engine/graphics/Camera.h"
#include "engine/physics/Physics.h"
#include "engine/shapes/Mesh.h"

namespace vexa {

// A place for a camera on a car.
struct CameraPosition {
    std::string name;
    bool isStatic = false;                        // the camera stands still while the car drives on
    float xOffset = 0, yOffset = 0, zOffset = 0;  // metres: the LocalPosition that the main camera gets
    float rotationThreshold = 1;    // m/s; below it the camera looks where the car points, above it where the car goes
    float cameraStickiness = 10;    // with 1 or more the camera stays at the car; with less it lags behind
    float cameraRotationSpeed = 5;  // the higher, the faster the camera turns
    // How the camera shakes, as parameters for NoiseGen::Shake2D. They have no effect: CarCam never shakes the camera.
    bool canShake = false;
    float amplitude = 1, frequency = 0.98f;
    int octaves = 2;
    float persistance = 0.2f, lacunarity = 20;
    float burstFrequency = 0.5f;
    int burstContrast = 2;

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
        type.Field("canShake", &P::canShake);
        type.Field("amplitude", &P::amplitude);
        type.Field("frequency", &P::frequency);
        type.Field("octaves", &P::octaves);
        type.Field("persistance", &P::persistance);
        type.Field("lacunarity", &P::lacunarity);
        type.Field("burstFrequency", &P::burstFrequency);
        type.Field("burstContrast", &P::burstContrast);
    }
};

// Keeps the main camera at a car, and turns it to where the car goes. In the car's template, the object with the CarCam
// is a child of the car. OnCreated takes the object off the car, and in each frame OnFrame brings it to where the car
// is.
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
