#pragma once

#include "vehicle/drive/Drv_GroundMaterials.h"
#include "vehicle/drive/WheelController.h"
#include "vehicle/drive/parts/WheelEffects.h"

namespace vexa {

class Drv_CarControllerV3;

// The wheel as the car sees it: turns input into torque, brake and steering, and finds out on which kind of ground the
// wheel stands. Sits beside its WheelController.
class Drv_WheelCollider : public Component {
public:
    WheelPlace Wheelplace = WheelPlace::FL;
    WheelPlace LockWheelPlace = WheelPlace::FR;  // the partner that gets the torque which slips away here
    std::string WheelSmokePrefab;
    float WheelSteeringReturnSpeed = 5;  // how quickly the shown wheel swings back to straight on

    FrictionPresetEnum CurrentFriction = FrictionPresetEnum::Generic;
    float wheelSlipAmountForward = 0, wheelSlipAmountSideways = 0, totalSlip = 0;
    float startSlipValue = 0.25f;
    float wheelRPMToSpeed = 0;  // km/h at the rim
    WheelEffects Effects{*this};

    // Called once the car is complete, and after each change of its values.
    void MyStart();
    bool IsInitialized() const { return _awake && Effects.IsInitialized(); }

    // Each step: what the driver wants, then what the ground answers.
    void MyUpdate();
    void MyFixedUpdate(const GroundPatch& ground);

    // Reads anew which share of the engine's torque this wheel gets. Called when the car's WheelType is set.
    void SetWheelPower();
    WheelController* WheelCollider() const { return _wheel; }
    Drv_CarControllerV3* carController() const { return _car; }
    const GroundMaterialFrictions* CurrentGroundMaterialFrictions() const { return _ground; }
    // How the car's tyres pull forward, on every ground.
    const FrictionPreset& ForwardFrictionPreset() const;
    bool IsLeavingSkidMarks() const;
    // Whether the forward and the sideways slip together are too much for the ground.
    bool IsSlipping() const { return totalSlip > startSlipValue; }
    // Whether one of the two alone is too much; always false in an AI car.
    bool IsSkidding() const { return _isSkidding; }
    // Whether the sideways slip alone is too much; always false in an AI car.
    bool IsSideSkidding() const { return _isSideSkidding; }
    // The wheel reads the ground anew at its next contact.
    void ForgetGround() { _currentHitMaterial = nullptr; }

    void OnCreated() override;

    static void Describe(auto& type) {
        using W = Drv_WheelCollider;
        type.Field("Wheelplace", &W::Wheelplace);
        type.Field("LockWheelPlace", &W::LockWheelPlace);
        type.Field("WheelSmokePrefab", &W::WheelSmokePrefab);
        type.Field("WheelSteeringReturnSpeed", &W::WheelSteeringReturnSpeed);
    }

private:
    float TorqueOnGround();
    void ApplyMotorTorque(float available, float hillBoost);
    void ApplyBrakeTorque(float brake);
    void ApplySteering();
    bool IsMotorIdle() const;
    Drv_WheelCollider* LockWheel();
    void UpdateSlipValues();
    void FeelGround();
    void ChangeGround(const GroundMaterialFrictions& entry, std::size_t index);
    // The wheel holds as the car's tyres do on that kind of ground.
    void UseTyresOfCar(FrictionPresetEnum ground);

    Drv_CarControllerV3* _car = nullptr;
    WheelController* _wheel = nullptr;
    Ref<Drv_WheelCollider> _lockWheel;
    const GroundMaterialFrictions* _ground = nullptr;
    const Surface* _currentHitMaterial = nullptr;
    float _powerShare = 0;  // of the engine's torque
    bool _steers = false;
    bool _isSkidding = false, _isSideSkidding = false;
    bool _awake = false;
};

}  // namespace vexa
