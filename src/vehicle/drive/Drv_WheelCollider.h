#pragma once

#include "engine/graphics/effects/Particles.h"
#include "engine/graphics/effects/SkidStrips.h"
#include "vehicle/drive/Drv_GroundMaterials.h"
#include "vehicle/drive/WheelController.h"

namespace vexa {

class Drv_CarControllerV3;

// The wheel as the car sees it: turns input into torque, brake and steering, and tells the ground from what
// the wheel stands on. Sits beside its WheelController.
class Drv_WheelCollider : public Component {
public:
    WheelPlace Wheelplace = WheelPlace::FL;
    WheelPlace LockWheelPlace = WheelPlace::FR;  // the partner that gets the torque which slips away here
    std::string WheelSmokePrefab;
    float WheelSteeringReturnSpeed = 5;

    FrictionPresetEnum CurrentFriction = FrictionPresetEnum::Generic;
    float wheelSlipAmountForward = 0, wheelSlipAmountSideways = 0, totalSlip = 0;
    float startSlipValue = 0.25f;
    float wheelRPMToSpeed = 0;  // km/h at the rim
    Ref<Particles> WheelSmokeParticle;
    std::vector<Color> SmokeTints;  // loose ground smokes in its own colours; none on the road

    // Set-up, in this order for a race car.
    void MyStart();
    void SetWheelSmokeParticle(Object& parent, float radius);
    void SetParticleEffects(Object& parent);
    bool IsInitialized() const { return _awake && _hasSmoke && _hasParticles; }

    // Each step: what the driver wants, then what the ground answers.
    void MyUpdate();
    void MyFixedUpdate(const GroundPatch& ground);

    // The share of the car's power that comes here, after a change of drive.
    void SetWheelPower();
    WheelController* WheelCollider() const { return _wheel; }
    const GroundMaterialFrictions* CurrentGroundMaterialFrictions() const { return _ground; }
    // How the car's tyres pull forward, on every ground.
    const FrictionPreset& ForwardFrictionPreset() const;
    bool IsLeavingSkidMarks() const;
    bool IsSlipping() const { return totalSlip > startSlipValue; }
    bool IsSkidding() const { return _isSkidding; }
    bool IsSideSkidding() const { return _isSideSkidding; }
    // Forgets the ground: the next contact reads it anew.
    void DisableAllParticles();

    // The dust that the wheel throws up, by the ground's entry; none below 0.
    struct GroundEffect {
        int Index = -1;
        float From = 0, To = 0;  // size at the start
    };
    GroundEffect ShownGroundEffect() const;
    // For a car that is driven on another device, which tells what its wheels do.
    void ShowGroundEffect(const GroundEffect& effect);
    void ShowSkidMark(bool leaving, bool slipping, Vector3 ground, Vector3 normal);

    void OnCreated() override;

    static void Describe(auto& type) {
        using W = Drv_WheelCollider;
        type.Field("Wheelplace", &W::Wheelplace);
        type.Field("LockWheelPlace", &W::LockWheelPlace);
        type.Field("WheelSmokePrefab", &W::WheelSmokePrefab);
        type.Field("WheelSteeringReturnSpeed", &W::WheelSteeringReturnSpeed);
    }

private:
    void ApplyMotorTorque(float torque, float hillBoost);
    void ApplyBrakeTorque(float brake);
    void ApplySteering();
    bool OverTorque() const;
    Drv_WheelCollider* LockWheel();
    void UpdateSlipValues();
    void Frictions();
    void AddGroundParticles(const GroundMaterialFrictions& ground);
    void ChangeGround(const GroundMaterialFrictions& entry, std::size_t index);
    void SetActiveFrictionPreset(FrictionPresetEnum kind);
    void SetGroundEffects();
    void SetGroundSize(float from, float to);
    void DisableCurrentGroundParticles();
    void SkidMarks();
    void SetSkidding(bool skidding);

    Drv_CarControllerV3* _car = nullptr;
    WheelController* _wheel = nullptr;
    Ref<Drv_WheelCollider> _lockWheel;
    Ref<SkidStrips> _skidmarks;
    Ref<Object> _particleParent;
    std::vector<Ref<Particles>> _allWheelParticles;  // by ground entry
    std::vector<Vector2> _groundSizes;               // as authored
    Vector2 _groundSize;
    const GroundMaterialFrictions* _ground = nullptr;
    const Surface* _currentHitMaterial = nullptr;
    Particles* _groundParticles = nullptr;
    float _powerPros = 0;
    float _currentStartSize = 0;
    float _smokeRate = 0;
    float _skidMarkIntensity = 0;
    int _lastSkidmark = -1;
    bool _steers = false;
    bool _isSkidding = false, _isSideSkidding = false;
    bool _awake = false, _hasSmoke = false, _hasParticles = false;
};

}  // namespace vexa
