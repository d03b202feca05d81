#pragma once

#include "vehicle/drive/Drv_GroundMaterials.h"
#include "vehicle/drive/WheelController.h"
#include "vehicle/drive/parts/WheelEffects.h"

namespace vexa {

class Drv_CarControllerV3;

// What a car wants from one of its wheels. It turns the driver's input into torque, brake and steering for the
// WheelController beside it, which rolls and holds by them. And it finds out on which kind of ground the wheel stands.
class Drv_WheelCollider : public Component {
public:
    WheelPlace Wheelplace = WheelPlace::FL;
    WheelPlace LockWheelPlace = WheelPlace::FR;  // of its partner, which gets the torque that slips away here
    std::string WheelSmokePrefab;
    float WheelSteeringReturnSpeed = 5;  // how quickly the shown wheel swings back to straight on

    FrictionPresetEnum CurrentFriction = FrictionPresetEnum::Generic;  // of the ground under the wheel
    // How much the tyre slips on the ground, never negative. In the air it is 0.
    float wheelSlipAmountForward = 0, wheelSlipAmountSideways = 0, totalSlip = 0;
    float startSlipValue = 0.25f;  // what the ground forgives: with more slip, the tyre skids
    float wheelRPMToSpeed = 0;     // km/h at the rim
    WheelEffects Effects{*this};

    // Called once the car is complete, and after each change of its values.
    void MyStart();
    bool IsInitialized() const { return _awake && Effects.IsInitialized(); }

    // Both are called in each step. The first hands on what the driver wants, the second finds out what the ground
    // makes of it.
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
    // Whether the forward and the sideways slip together are more than the ground forgives.
    bool IsSlipping() const { return totalSlip > startSlipValue; }
    // Whether one of the two alone is too much; always false in an AI car.
    bool IsSkidding() const { return _isSkidding; }
    // Whether the sideways slip alone is too much; always false in an AI car.
    bool IsSideSkidding() const { return _isSideSkidding; }
    // The wheel reads the ground anew at its next contact.
    void ForgetGround() { _surface = nullptr; }

    void OnCreated() override;

    static void Describe(auto& type) {
        using W = Drv_WheelCollider;
        type.Field("Wheelplace", &W::Wheelplace);
        type.Field("LockWheelPlace", &W::LockWheelPlace);
        type.Field("WheelSmokePrefab", &W::WheelSmokePrefab);
        type.Field("WheelSteeringReturnSpeed", &W::WheelSteeringReturnSpeed);
    }

private:
    void Drive();
    void BrakeWithoutControl();  // while nobody may drive the car, as before the start and behind the finish
    // The engine's torque, without what slips away here, and with what slips away at the partner.
    float TorqueOnGround();
    Drv_WheelCollider* LockWheel();  // the partner
    // `available` is the torque at full gas, without boost. `hillBoost` is added whatever the gas is.
    void ApplyMotorTorque(float available, float hillBoost);
    bool IsMotorIdle() const;
    void ApplyBrakeTorque(float brake);
    void ApplySteering();

    void UpdateSlipValues();
    void FeelGround();
    void ChangeGround(const GroundMaterialFrictions& entry, std::size_t index);
    // The wheel holds as the car's tyres do on that kind of ground.
    void UseTyresOfCar(FrictionPresetEnum ground);

    Drv_CarControllerV3* _car = nullptr;
    WheelController* _wheel = nullptr;
    Ref<Drv_WheelCollider> _lockWheel;
    const GroundMaterialFrictions* _ground = nullptr;  // the last one that it knew; null before the first
    const Surface* _surface = nullptr;                 // of what it touches; null: the ground is read anew
    float _powerShare = 0;                             // of the engine's torque
    bool _steers = false;
    bool _isSkidding = false, _isSideSkidding = false;
    bool _awake = false;
};

}  // namespace vexa
