#pragma once

#include "vehicle/drive/Drv_GroundMaterials.h"
#include "vehicle/drive/WheelController.h"
#include "vehicle/drive/parts/WheelEffects.h"

namespace vexa {

class Drv_CarControllerV3;

// Controls one wheel of a car. It turns the driver's input into torque, brake and steering, and hands them to the
// WheelController on the same object, which makes the wheel roll and grip. It also finds out on which kind of ground
// the wheel stands.
class Drv_WheelCollider : public Component {
public:
    WheelPlace Wheelplace = WheelPlace::FL;
    // The place of this wheel's partner, which is the other wheel of the axle. When this wheel slips, the partner gets
    // the torque that this wheel can't use.
    WheelPlace LockWheelPlace = WheelPlace::FR;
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

    // In each fixed step, the car calls first MyUpdate and then MyFixedUpdate.

    // Hands the driver's input to the WheelController.
    void MyUpdate();
    // Lets the wheel roll over the ground, and finds out how much it slips there.
    void MyFixedUpdate(const GroundPatch& ground);

    // Reads anew which share of the engine's torque this wheel gets. Called when the car's WheelType is set.
    void SetWheelPower();
    WheelController* WheelCollider() const { return _wheel; }
    Drv_CarControllerV3* carController() const { return _car; }
    const GroundMaterialFrictions* CurrentGroundMaterialFrictions() const { return _ground; }
    // How well the car's tyres grip forwards and backwards. It is the same on every kind of ground.
    const FrictionPreset& ForwardFrictionPreset() const;
    // In spite of its name, this only tells whether the wheel stands on ground that takes skid marks. The wheel leaves
    // a mark there when IsSlipping is true as well.
    bool IsLeavingSkidMarks() const;
    // Whether the forward and the sideways slip together are more than the ground forgives.
    bool IsSlipping() const { return totalSlip > startSlipValue; }
    // Whether the forward slip alone, or the sideways slip alone, is more than the ground forgives. Only the player's
    // car finds this out: in all other cars it is false.
    bool IsSkidding() const { return _isSkidding; }
    // Whether the sideways slip alone is more than the ground forgives. Also found out only in the player's car.
    bool IsSideSkidding() const { return _isSideSkidding; }
    // Lets the wheel look up the ground anew at its next contact. Until then it keeps the ground that it had.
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
    // The engine's torque, less what this wheel loses by slipping, plus what its partner loses by slipping.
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
    // Gives the wheel the sideways grip that the car's tyres have on this kind of ground.
    void UseTyresOfCar(FrictionPresetEnum ground);

    Drv_CarControllerV3* _car = nullptr;
    WheelController* _wheel = nullptr;
    Ref<Drv_WheelCollider> _lockWheel;
    // The kind of ground that the wheel stands on, or stood on last. Null until it has touched a known kind.
    const GroundMaterialFrictions* _ground = nullptr;
    // The surface that the wheel touched in the last step. While it stays the same, `_ground` isn't looked up again.
    const Surface* _surface = nullptr;
    float _powerShare = 0;  // the wheel's share of the engine's torque
    bool _steers = false;
    bool _isSkidding = false, _isSideSkidding = false;
    bool _awake = false;  // MyStart has run
};

}  // namespace vexa
