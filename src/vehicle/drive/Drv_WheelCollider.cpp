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
    _car = Owner().GetInParents<Drv_CarControllerV3>();
    if (_car->IsPlayer) Effects.FindSkidMarks();
    const bool isFirstCall = !_awake;
    if (isFirstCall) {
        // When the player's car appears, the wheels of all cars are set straight.
        Drv_CarControllerV3::OnDrvPlayerSpawned.Add(this, [this](Drv_CarControllerV3&) {
            if (_wheel) _wheel->wheel.steerAngle = 0;
        });
        _car->OnDrvPlayerDisapled.Add(this, [this](Vector3, bool) {
            Effects.DisableAllParticles();
            ForgetGround();
        });
    }
    SetWheelPower();
    // The car may no longer have the friction preset that the wheel used. Until the next contact, a built-in one
    // serves.
    _wheel->SetActiveFrictionPreset(FrictionPresetEnum::TarmacDry);
    ForgetGround();
    _awake = true;
}

void Drv_WheelCollider::SetWheelPower() {
    if (!_car) return;
    const float rear = _car->Engine.WheelPowers.X, front = _car->Engine.WheelPowers.Y;
    _powerShare = IsFront(Wheelplace) ? front : rear;
}

const FrictionPreset& Drv_WheelCollider::ForwardFrictionPreset() const { return _car->Grip.ForwardFrictionPreset; }

// The other wheel of the axle.
Drv_WheelCollider* Drv_WheelCollider::LockWheel() {
    if (!_lockWheel)
        for (Drv_WheelCollider* wheel : _car->allWheelColliders)
            if (wheel->Wheelplace == LockWheelPlace) _lockWheel = wheel;
    return _lockWheel;
}

bool Drv_WheelCollider::IsLeavingSkidMarks() const {
    return _wheel && _ground && _wheel->isGrounded() && _ground->IsSkidmarks;
}

// The torque that slips away at one wheel of an axle goes to the other one.
float Drv_WheelCollider::TorqueOnGround() {
    const float torque = _car->Engine.engineTorque;
    if (!_ground) return torque;  // the wheel hasn't touched any known ground yet
    const auto slippingAwayAt = [&](const Drv_WheelCollider* wheel) {
        const bool slips = wheel && wheel->wheelSlipAmountForward > _ground->slip;
        return slips ? Clamp01(wheel->wheelSlipAmountForward) * torque : 0;
    };
    return torque - slippingAwayAt(this) + slippingAwayAt(LockWheel());
}

void Drv_WheelCollider::MyUpdate() {
    if (!IsInitialized()) {
        if (_car) ApplyMotorTorque(0, 0);
    } else if (_car->canControl()) {
        Drive();
    } else {
        BrakeWithoutControl();
    }
}

void Drv_WheelCollider::Drive() {
    float torque = 0, hillBoost = 0;  // none in the air
    if (_wheel->isGrounded()) {
        const CarEngine& engine = _car->Engine;
        torque = TorqueOnGround() * _powerShare;
        // Extra torque, so that hills don't slow the car down.
        hillBoost = _car->HillSteep() * engine.HillBoostCurve.At(_car->speed() / engine.maxspeed);
        if (!_car->IsPlayer) hillBoost /= 2;
    }
    ApplyMotorTorque(torque, hillBoost);
    if (_steers) ApplySteering();
    ApplyBrakeTorque(_car->Inputs().Get().BrakeInput);
}

void Drv_WheelCollider::BrakeWithoutControl() {
    ApplyMotorTorque(0, 0);
    if (!_car->RollsOut) {
        ApplyBrakeTorque(1);
        return;
    }
    // Behind the finish the driver still brakes and steers.
    ApplyBrakeTorque(_car->Inputs().Get().BrakeInput);
    _wheel->wheel.motorTorque = 0;  // a boost that still runs mustn't push the car any more
    if (_steers) ApplySteering();
}

void Drv_WheelCollider::ApplyMotorTorque(float available, float hillBoost) {
    WheelController& wheel = *_wheel;
    const float torque = IsMotorIdle() ? 0 : available;
    if (!wheel.isGrounded()) {
        wheel.wheel.motorTorque = torque;
        return;
    }
    const CarBoost& boost = _car->Boost;
    wheel.fFriction.forceCoefficient = boost.IsBoosting() ? wheel.BoostForwardFriction : wheel.DefaultForwardFriction;

    float pull = torque * _car->Inputs().Get().GasInput;
    float curveSpeed = wheelRPMToSpeed;
    if (boost.IsBoosting()) {
        const bool isSpecial = boost.NoSState() == NosState::UsingSpecial;
        pull += isSpecial ? boost.SpecialBoostAccel : boost.NoSAccelPower;
        // The motor pulls as if the car were slower: so its top speed rises.
        const float fasterBy = isSpecial ? boost.SpecialBoostTopspeed : boost.NoSTopSpeedPower;
        curveSpeed = std::max(0.0f, curveSpeed - fasterBy);
    }
    const float motor = pull * _car->Engine.engineTorqueCurve.At(curveSpeed) + hillBoost;
    const bool drivesBackwards = motor < 0;  // a mistake in the car's torque curve: the motor then pulls fully
    wheel.wheel.motorTorque = drivesBackwards ? torque : motor;
}

bool Drv_WheelCollider::IsMotorIdle() const { return _car->speed() > _car->Engine.maxspeed || !_car->engineRunning(); }

void Drv_WheelCollider::ApplyBrakeTorque(float brake) { _wheel->SetBrakeTorque(_car->Engine.brakeTorque * brake); }

void Drv_WheelCollider::ApplySteering() {
    const float steer = _car->Inputs().Get().SteerInput;
    const float most = _car->Steering.steerAngle;
    _wheel->wheel.steerAngle = std::clamp(most * steer, -most, most);
    // The visible wheels turn at once, but swing back slowly.
    float& shown = _wheel->FakeWheelSteering;
    if (steer != 0)
        shown = std::clamp(steer * ShownSteerAngle, -ShownSteerAngle, ShownSteerAngle);
    else
        shown = Lerp(shown, 0.0f, Time::Delta() * WheelSteeringReturnSpeed);
}

void Drv_WheelCollider::MyFixedUpdate(const GroundPatch& ground) {
    if (!_car) return;
    _wheel->MyFixedUpdate(ground);
    if (!_car->IsActive() || !IsInitialized()) return;
    UpdateSlipValues();
    wheelRPMToSpeed = std::max(0.0f, _wheel->wheel.rpm * 2 * _wheel->wheel.tireRadius * Pi / 60 * 3.6f);
    FeelGround();
    if (!_car->IsPlayer) return;
    const bool groundTakesMarks = IsLeavingSkidMarks();  // that function doesn't ask whether the wheel slips
    // A skid mark depends on the forward and the sideways slip together, smoke on the greater of the two.
    const bool leavesMark = groundTakesMarks && IsSlipping();
    Effects.ShowSkidMark(groundTakesMarks, leavesMark, _wheel->wheelHit.groundPoint, _wheel->wheelHit.normal);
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
    const Surface* surface = _wheel->wheelHit.collider->GetSurface();
    const bool isSameAsBefore = surface && surface == _surface;
    if (!isSameAsBefore) {
        _surface = surface;
        Effects.DisableCurrentGroundParticles();
        // A collider may have no surface, or one without an entry. Then the wheel keeps the ground that it had before.
        const std::vector<GroundMaterialFrictions>& entries = Drv_GroundMaterials::Instance().frictions;
        for (std::size_t i = 0; i < entries.size(); ++i)
            if (surface && entries[i].Material == surface) ChangeGround(entries[i], i);
    }
    if (!_ground) return;
    if (_ground->Drag > 0)
        _car->AddSlowDownForce(_car->GetOffRoadSlowDownForce() * _ground->Drag * Time::FixedStep,
                               _wheel->wheel.worldPosition);
    Effects.SetGroundEffects(*_ground);
}

void Drv_WheelCollider::ChangeGround(const GroundMaterialFrictions& entry, std::size_t index) {
    _ground = &entry;
    Effects.ChangeGround(entry, index);
    const bool isOtherKind = _wheel->activeFrictionPresetEnum != entry.FrictionEnum;
    if (isOtherKind && entry.HitToSlowDown)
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
