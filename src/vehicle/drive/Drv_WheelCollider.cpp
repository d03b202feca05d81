#include "vehicle/drive/Drv_WheelCollider.h"

#include <algorithm>
#include <cmath>

#include "vehicle/drive/Drv_CarControllerV3.h"

namespace vexa {

static RegisterComponent<Drv_WheelCollider> registered("Drv_WheelCollider");

static constexpr float ShownSteerAngle = 40;  // degrees of the visible front wheels at full lock

void Drv_WheelCollider::OnCreated() {
    _wheel = Owner().Get<WheelController>();
    _steers = IsFront(Wheelplace);
}

void Drv_WheelCollider::MyStart() {
    _wheel = Owner().Get<WheelController>();
    _car = Owner().GetInParents<Drv_CarControllerV3>();
    if (_car->IsPlayer) Effects.FindSkidMarks();
    if (!_awake) {
        // Comes for the player's car alone, but to the wheels of all: the others are steered again in the next frame.
        Drv_CarControllerV3::OnDrvPlayerSpawned.Add(this, [this](Drv_CarControllerV3&) {
            if (_wheel) _wheel->wheel.steerAngle = 0;
        });
        _car->OnDrvPlayerDisapled.Add(this, [this](Vector3, bool) {
            Effects.DisableAllParticles();
            ForgetGround();
        });
    }
    SetWheelPower();
    // The presets of the car may be new ones.
    _wheel->SetActiveFrictionPreset(FrictionPresetEnum::TarmacDry);
    ForgetGround();
    _awake = true;
}

void Drv_WheelCollider::SetWheelPower() {
    if (_car) _powerShare = IsFront(Wheelplace) ? _car->Engine.WheelPowers.Y : _car->Engine.WheelPowers.X;
}

const FrictionPreset& Drv_WheelCollider::ForwardFrictionPreset() const { return _car->Grip.ForwardFrictionPreset; }

Drv_WheelCollider* Drv_WheelCollider::LockWheel() {
    if (!_lockWheel)
        for (Drv_WheelCollider* wheel : _car->allWheelColliders)
            if (wheel->Wheelplace == LockWheelPlace) _lockWheel = wheel;
    return _lockWheel;
}

bool Drv_WheelCollider::IsMotorIdle() const { return _car->speed() > _car->Engine.maxspeed || !_car->engineRunning(); }

bool Drv_WheelCollider::IsLeavingSkidMarks() const {
    return _wheel && _ground && _wheel->isGrounded() && _ground->IsSkidmarks;
}

// The engine's torque, without what slips away here, and with what slips away at the partner (LockWheelPlace).
float Drv_WheelCollider::TorqueOnGround() {
    const float torque = _car->Engine.engineTorque;
    if (!_ground) return torque;
    const auto slippingAwayAt = [&](const Drv_WheelCollider* wheel) {
        const bool slips = wheel && wheel->wheelSlipAmountForward > _ground->slip;
        return slips ? Clamp01(wheel->wheelSlipAmountForward) * torque : 0;
    };
    return torque - slippingAwayAt(this) + slippingAwayAt(LockWheel());
}

void Drv_WheelCollider::MyUpdate() {
    if (!IsInitialized()) {
        if (_car) ApplyMotorTorque(0, 0);
        return;
    }
    if (!_car->canControl()) {
        ApplyMotorTorque(0, 0);
        ApplyBrakeTorque(_car->RollsOut ? _car->Inputs().Get().BrakeInput : 1);
        if (!_car->RollsOut) return;
        _wheel->wheel.motorTorque = 0;  // a boost ends at the line
        if (_steers) ApplySteering();
        return;
    }
    if (_wheel->isGrounded()) {
        const float hill = _car->HillSteep() * _car->Engine.HillBoostCurve.At(_car->speed() / _car->Engine.maxspeed);
        // Hills help the player's car more than others.
        ApplyMotorTorque(TorqueOnGround() * _powerShare, _car->IsPlayer ? hill : hill / 2);
    } else {
        ApplyMotorTorque(0, 0);
    }
    if (_steers) ApplySteering();
    ApplyBrakeTorque(_car->Inputs().Get().BrakeInput);
}

void Drv_WheelCollider::ApplyMotorTorque(float available, float hillBoost) {
    const float torque = IsMotorIdle() ? 0 : available;
    WheelController& wheel = *_wheel;
    if (!wheel.isGrounded()) {
        wheel.wheel.motorTorque = torque;
        return;
    }
    float pull = torque * _car->Inputs().Get().GasInput;
    float curveSpeed = wheelRPMToSpeed;
    const NosState boost = _car->Boost.NoSState();
    if (boost == NosState::Using || boost == NosState::UsingSpecial) {
        const bool special = boost == NosState::UsingSpecial;
        const float fasterBy = special ? _car->Boost.SpecialBoostTopspeed : _car->Boost.NoSTopSpeedPower;
        pull += special ? _car->Boost.SpecialBoostAccel : _car->Boost.NoSAccelPower;
        curveSpeed = std::max(0.0f, curveSpeed - fasterBy);  // the motor pulls as if the car were slower
        wheel.fFriction.forceCoefficient = wheel.BoostForwardFriction;
    } else {
        wheel.fFriction.forceCoefficient = wheel.DefaultForwardFriction;
    }
    const float motor = pull * _car->Engine.engineTorqueCurve.At(curveSpeed) + hillBoost;
    // Where the curve lies below 0, it doesn't count: it would drive the car backwards.
    wheel.wheel.motorTorque = motor < 0 ? torque : motor;
}

void Drv_WheelCollider::ApplyBrakeTorque(float brake) { _wheel->SetBrakeTorque(_car->Engine.brakeTorque * brake); }

void Drv_WheelCollider::ApplySteering() {
    const float steer = _car->Inputs().Get().SteerInput;
    const float most = _car->Steering.steerAngle;
    _wheel->wheel.steerAngle = std::clamp(most * steer, -most, most);
    // The visible wheels turn at once, but swing back slowly.
    _wheel->FakeWheelSteering = steer != 0
                                    ? std::clamp(steer * ShownSteerAngle, -ShownSteerAngle, ShownSteerAngle)
                                    : Lerp(_wheel->FakeWheelSteering, 0.0f, Time::Delta() * WheelSteeringReturnSpeed);
}

void Drv_WheelCollider::MyFixedUpdate(const GroundPatch& ground) {
    if (!_car) return;
    _wheel->MyFixedUpdate(ground);
    if (!_car->IsActive() || !IsInitialized()) return;
    UpdateSlipValues();
    wheelRPMToSpeed = std::max(0.0f, _wheel->wheel.rpm * 2 * _wheel->wheel.tireRadius * Pi / 60 * 3.6f);
    FeelGround();
    if (!_car->IsPlayer) return;
    const bool canLeaveMark = IsLeavingSkidMarks();
    Effects.ShowSkidMark(canLeaveMark, canLeaveMark && IsSlipping(), _wheel->wheelHit.groundPoint,
                         _wheel->wheelHit.normal);
    _isSideSkidding = wheelSlipAmountSideways > startSlipValue;
    _isSkidding = wheelSlipAmountForward > startSlipValue || _isSideSkidding;
    Effects.ShowSmoke(_isSkidding);
}

void Drv_WheelCollider::UpdateSlipValues() {
    const bool grounded = _wheel->isGrounded();
    wheelSlipAmountSideways = grounded ? std::abs(_wheel->wheelHit.sidewaysSlip) : 0;
    wheelSlipAmountForward = grounded ? std::abs(_wheel->wheelHit.forwardSlip) : 0;
    totalSlip = wheelSlipAmountSideways + 0.5f * wheelSlipAmountForward;
}

void Drv_WheelCollider::FeelGround() {
    if (!_wheel->isGrounded() || !_wheel->wheelHit.collider) {
        Effects.DisableCurrentGroundParticles();
        ForgetGround();
        return;
    }
    const Surface* material = _wheel->wheelHit.collider->GetSurface();
    if (!material || material != _currentHitMaterial) {
        _currentHitMaterial = material;
        const std::vector<GroundMaterialFrictions>& entries = Drv_GroundMaterials::Instance().frictions;
        Effects.DisableCurrentGroundParticles();
        for (std::size_t i = 0; i < entries.size(); ++i)
            if (material && entries[i].Material == material) ChangeGround(entries[i], i);
    }
    // A collider without a surface leaves the wheel on the ground that it last knew.
    if (_ground && _ground->Drag > 0)
        _car->AddSlowDownForce(_car->GetOffRoadSlowDownForce() * _ground->Drag * Time::FixedStep,
                               _wheel->wheel.worldPosition);
    if (_ground) Effects.SetGroundEffects(*_ground);
}

void Drv_WheelCollider::ChangeGround(const GroundMaterialFrictions& entry, std::size_t index) {
    _ground = &entry;
    Effects.ChangeGround(entry, index);
    if (_wheel->activeFrictionPresetEnum != entry.FrictionEnum && entry.HitToSlowDown)
        _car->AddSlowDownForce(_car->GetOffRoadSlowDownForce(), _wheel->wheel.worldPosition);
    UseTyresOfCar(entry.FrictionEnum);
    startSlipValue = entry.slip;
    CurrentFriction = entry.FrictionEnum;
    _wheel->IsOffroad = entry.GroundBumpy > 0;
    _wheel->BumpyForce = entry.GroundBumpy * _car->Grip.BumpyEffect;
}

void Drv_WheelCollider::UseTyresOfCar(FrictionPresetEnum ground) {
    const std::vector<FrictionPreset>& presets = _car->Grip.FrictionCurves;
    const bool isKnown = static_cast<std::size_t>(ground) < presets.size();
    const FrictionPresetEnum kind = isKnown ? ground : FrictionPresetEnum::TarmacDry;
    _wheel->activeFrictionPresetEnum = kind;
    if (_car->AIController())
        _wheel->activeFrictionPreset = &_car->Grip.AiFrictionCurve;
    else if (!presets.empty())
        _wheel->activeFrictionPreset = &presets[static_cast<std::size_t>(kind)];
}

}  // namespace vexa
