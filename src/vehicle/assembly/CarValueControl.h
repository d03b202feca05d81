#pragma once

#include "engine/graphics/Camera.h"
#include "gamedata/CarPartBuild.h"
#include "vehicle/assembly/SuspensionHandling.h"
#include "vehicle/drive/CarValuesPartsHandling.h"
#include "vehicle/drive/Drv_CarControllerV3.h"

namespace vexa {

// Turns a car model and the attributes of a build into a running car. This works in the same way for the player and for
// opponents, but some values of an opponent's car are also multiplied by factors: those with "Ai" in their names below.
class CarValueControl : public Component {
public:
    Ref<Drv_CarControllerV3> inspCarController;
    Ref<Object> inspWheelsParent;
    std::string CarShadowPrefab;
    std::string PrefabFollowFarCamera, PrefabFollowCloseCamera;  // templates
    static constexpr int CloseCamera = 1, FarCamera = 2;
    int CameraType = CloseCamera;  // with any other value, the scene's own camera stays

    CarValuesPartsHandling PartsHandler;
    const CarValues* Values = nullptr;
    CarLook Look;
    vexa::DrivingStyle DrivingStyle = vexa::DrivingStyle::Arcade;
    std::string DriversAvatar;  // the driver's portrait; his figure in the car wears the same helmet
    Ref<Object> InstantiatedCarChassis;
    Ref<Object> CarShadow;  // also carries the dust that the wheels raise
    Ref<Camera> UsingCamera;
    float AiFriction = 1;              // factor on an opponent's side grip
    float AiMotorTorgue = 0.7f;        // factor on an opponent's engine
    float AiCarMass = 0.75f;           // factor on an opponent's mass
    float CurrentAiDifficult = 1;      // factor on an opponent's engine and grip, by the difficulty
    float BoosRegenerateTimer = 1.5f;  // factor on how fast the boost of any car fills again

    // Makes the car from one of the player's builds. All attributes of the build are multiplied by `attributeFactor`.
    // It is above 1 while an event features this car.
    void ChangeCarValues(const CarValues& values, const CarPartBuild& build, double attributeFactor = 1);
    // Makes the car with exactly these attributes. For opponents, and for a car that the player drives but doesn't own.
    void ChangeCarValues(const CarValues& values, const CarLook& look, AttributeData attributes);
    void ChangeDrivingStyle(vexa::DrivingStyle style);
    // Makes an opponent's engine and grip stronger or weaker while he drives. With a `difficulty` of 1, they are as
    // ChangeCarValues has set them.
    void UpdateAiDifficult(float difficulty);

    SuspensionHandling& GetSuspensionHandling();
    Body& CarRigidbody() const { return inspCarController->rigid(); }
    bool IsPlayer() const { return inspCarController->IsPlayer; }

    static void Describe(auto& type) {
        using C = CarValueControl;
        type.Field("inspCarController", &C::inspCarController);
        type.Field("inspWheelsParent", &C::inspWheelsParent);
        type.Field("CarShadowPrefab", &C::CarShadowPrefab);
        type.Field("PrefabFollowFarCamera", &C::PrefabFollowFarCamera);
        type.Field("PrefabFollowCloseCamera", &C::PrefabFollowCloseCamera);
        type.Field("CameraType", &C::CameraType);
        type.Field("DrivingStyle", &C::DrivingStyle);
    }

protected:
    static constexpr std::uint32_t HeldOnTheGrid = LockPositionX | LockPositionZ;  // locks of the body until the start

    static void SetMass(Body& body, float mass);
    void SetCarWheels(const CarValues& values);
    void SetWheelSizes(const CarValues& values, float handling);
    void MakeChassis(const CarValues& values, bool isPreview = false);
    void DestroyPreviousCar();

private:
    // Gives the car the engine, wheels, body and effects of that model.
    void AssembleCar(const CarValues& values);
    void ChooseCamera();
    void SetCamera(const std::string& rig);
    void SetGrip(const CarValues& values, float handling);
    void SetEngine(const CarValues& values);
    void SetBoost(const CarValues& values);
    void SetChassisEffects(const CarValues& values);

    SuspensionHandling _suspensionHandling;
    std::vector<Ref<Object>> _previousCarParts;  // wheels and body, until DestroyPreviousCar
};

}  // namespace vexa
