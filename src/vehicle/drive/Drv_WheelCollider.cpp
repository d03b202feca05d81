#include "vehicle/drive/Drv_WheelCollider.h"

#include <algorithm>
#include <cmath>

#include "engine/base/Application.h"
#include "vehicle/drive/Drv_CarControllerV3.h"
#include "vehicle/drive/LandTints.h"

namespace vexa {

static RegisterComponent<Drv_WheelCollider> registered("Drv_WheelCollider");

static constexpr float SizeWhileDriving = 5;  // ground particles have their authored size then
static constexpr float ShownSteerAngle = 40;
static constexpr float SpeedOfFullSmoke = 110;  // km/h

static void TintLikeTheLand(Particles& particles) {
    if (particles.Settings.Tints.empty() || LandTints::Active().empty()) return;
    particles.Settings.Tints = LandTints::Active().back()->Colors;
}

void Drv_WheelCollider::OnCreated() {
    _wheel = Owner().Get<WheelController>();
    _steers = IsFront(Wheelplace);
}

void Drv_WheelCollider::MyStart() {
    _wheel = Owner().Get<WheelController>();
    _car = Owner().GetInParents<Drv_CarControllerV3>();
    if (_car->IsPlayer && !Drv_Settings::Instance().dontUseSkidmarks)
        _skidmarks = World::Instance().FindFirst<SkidStrips>();
    if (!_awake) {
        Drv_CarControllerV3::OnDrvPlayerSpawned.Add(this, [this](Drv_CarControllerV3&) {
            if (_wheel) _wheel->wheel.steerAngle = 0;
        });
        _car->OnDrvPlayerDisapled.Add(this, [this](Vector3, bool) { DisableAllParticles(); });
    }
    SetWheelPower();
    // The presets of the car may be new ones.
    _wheel->SetActiveFrictionPreset(FrictionPresetEnum::TarmacDry);
    _currentHitMaterial = nullptr;
    _awake = true;
}

void Drv_WheelCollider::SetWheelPower() {
    if (_car) _powerPros = IsFront(Wheelplace) ? _car->Engine.WheelPowers.Y : _car->Engine.WheelPowers.X;
}

void Drv_WheelCollider::SetWheelSmokeParticle(Object& parent, float radius) {
    _hasSmoke = true;
    if (Application::IsHeadless() || WheelSmokePrefab.empty()) return;
    Object* smoke = Instantiate(WheelSmokePrefab, &parent);
    if (!smoke) return;
    smoke->SetLocalRotation(Quaternion::Euler(0, 90, 0));
    WheelSmokeParticle = smoke->GetInChildren<Particles>();
    if (!WheelSmokeParticle) return;
    WheelSmokeParticle->Settings.Radius = radius;
    _smokeRate = WheelSmokeParticle->Settings.Rate;
}

void Drv_WheelCollider::SetParticleEffects(Object& parent) {
    _hasParticles = true;
    _allWheelParticles.clear();
    _groundSizes.clear();
    _groundParticles = nullptr;
    _currentHitMaterial = nullptr;
    _particleParent = &parent;
    if (Application::IsHeadless() || Drv_Settings::Instance().dontUseAnyParticleEffects) return;
    // All of them now: a wheel meets new ground at the worst moment to load anything.
    for (const GroundMaterialFrictions& ground : Drv_GroundMaterials::Instance().frictions) AddGroundParticles(ground);
}

void Drv_WheelCollider::AddGroundParticles(const GroundMaterialFrictions& ground) {
    _allWheelParticles.emplace_back();
    _groundSizes.emplace_back();
    Object* effect = ground.groundParticles.empty() ? nullptr : Instantiate(ground.groundParticles, _particleParent);
    if (!effect) return;
    effect->SetLocalPosition(Owner().LocalPosition());
    Particles* made = effect->GetInChildren<Particles>();
    if (!made) return;
    made->IsEmitting = false;
    _allWheelParticles.back() = made;
    _groundSizes.back() = {made->Settings.Size[0], made->Settings.Size[1]};
}

const FrictionPreset& Drv_WheelCollider::ForwardFrictionPreset() const { return _car->Grip.ForwardFrictionPreset; }

Drv_WheelCollider* Drv_WheelCollider::LockWheel() {
    if (!_lockWheel) {
        for (Drv_WheelCollider* wheel : _car->allWheelColliders) {
            if (wheel->Wheelplace != LockWheelPlace) continue;
            _lockWheel = wheel;
            break;
        }
    }
    return _lockWheel;
}

bool Drv_WheelCollider::OverTorque() const { return _car->speed() > _car->Engine.maxspeed || !_car->engineRunning(); }

bool Drv_WheelCollider::IsLeavingSkidMarks() const {
    return _wheel && _ground && _wheel->isGrounded() && _ground->IsSkidmarks;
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
        float torque = _car->Engine.engineTorque;
        if (_ground) {
            if (wheelSlipAmountForward > _ground->slip)
                torque -= Clamp01(wheelSlipAmountForward) * _car->Engine.engineTorque;
            const Drv_WheelCollider* partner = LockWheel();
            if (partner && partner->wheelSlipAmountForward > _ground->slip)
                torque += Clamp01(partner->wheelSlipAmountForward) * _car->Engine.engineTorque;
        }
        const float hill = _car->HillSteep() * _car->Engine.HillBoostCurve.At(_car->speed() / _car->Engine.maxspeed);
        ApplyMotorTorque(torque * _powerPros, _car->IsPlayer ? hill : hill / 2);
    } else {
        ApplyMotorTorque(0, 0);
    }
    if (_steers) ApplySteering();
    ApplyBrakeTorque(_car->Inputs().Get().BrakeInput);
}

void Drv_WheelCollider::ApplyMotorTorque(float torque, float hillBoost) {
    if (OverTorque()) torque = 0;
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
        pull += special ? _car->Boost.SpecialBoostAccel : _car->Boost.NoSAccelPower;
        curveSpeed =
            std::max(0.0f, curveSpeed - (special ? _car->Boost.SpecialBoostTopspeed : _car->Boost.NoSTopSpeedPower));
        wheel.fFriction.forceCoefficient = wheel.BoostForwardFriction;
    } else {
        wheel.fFriction.forceCoefficient = wheel.DefaultForwardFriction;
    }
    const float motor = pull * _car->Engine.engineTorqueCurve.At(curveSpeed) + hillBoost;
    wheel.wheel.motorTorque = motor < 0 ? torque : motor;
}

void Drv_WheelCollider::ApplyBrakeTorque(float brake) { _wheel->SetBrakeTorque(_car->Engine.brakeTorque * brake); }

void Drv_WheelCollider::ApplySteering() {
    const float steer = _car->Inputs().Get().SteerInput;
    const float most = _car->Steering.steerAngle;
    _wheel->wheel.steerAngle = std::clamp(most * steer, -most, most);
    float shown = std::clamp(steer * ShownSteerAngle, -ShownSteerAngle, ShownSteerAngle);
    if (shown == 0) shown = Lerp(_wheel->FakeWheelSteering, 0.0f, Time::Delta() * WheelSteeringReturnSpeed);
    _wheel->FakeWheelSteering = shown;
}

void Drv_WheelCollider::MyFixedUpdate(const GroundPatch& ground) {
    if (!_car) return;
    _wheel->MyFixedUpdate(ground);
    if (!_car->IsActive() || !IsInitialized()) return;
    UpdateSlipValues();
    wheelRPMToSpeed = std::max(0.0f, _wheel->wheel.rpm * 2 * _wheel->wheel.tireRadius * Pi / 60 * 3.6f);
    Frictions();
    if (!_car->IsPlayer) return;
    SkidMarks();
    _isSideSkidding = wheelSlipAmountSideways > startSlipValue;
    SetSkidding(wheelSlipAmountForward > startSlipValue || _isSideSkidding);
}

void Drv_WheelCollider::UpdateSlipValues() {
    const bool grounded = _wheel->isGrounded();
    wheelSlipAmountSideways = grounded ? std::abs(_wheel->wheelHit.sidewaysSlip) : 0;
    wheelSlipAmountForward = grounded ? std::abs(_wheel->wheelHit.forwardSlip) : 0;
    totalSlip = wheelSlipAmountSideways + 0.5f * wheelSlipAmountForward;
}

void Drv_WheelCollider::Frictions() {
    if (!_wheel->isGrounded() || !_wheel->wheelHit.collider) {
        DisableCurrentGroundParticles();
        return;
    }
    const Surface* material = _wheel->wheelHit.collider->GetSurface();
    if (!material || material != _currentHitMaterial) {
        _currentHitMaterial = material;
        const std::vector<GroundMaterialFrictions>& entries = Drv_GroundMaterials::Instance().frictions;
        if (_groundParticles) _groundParticles->IsEmitting = false;
        for (std::size_t i = 0; i < entries.size(); ++i)
            if (material && entries[i].Material == material) ChangeGround(entries[i], i);
    }
    if (_ground && _ground->Drag > 0)
        _car->AddSlowDownForce(_car->GetOffRoadSlowDownForce() * _ground->Drag * Time::FixedStep,
                               _wheel->wheel.worldPosition);
    SetGroundEffects();
}

void Drv_WheelCollider::ChangeGround(const GroundMaterialFrictions& entry, std::size_t index) {
    _ground = &entry;
    const bool hasParticles = index < _allWheelParticles.size();
    _groundParticles = hasParticles ? _allWheelParticles[index] : nullptr;
    if (hasParticles) _groundSize = _groundSizes[index];
    if (_groundParticles) TintLikeTheLand(*_groundParticles);
    SmokeTints.clear();  // the list keeps its room: cars change the ground many times in a lap
    if (_groundParticles && entry.Drag > 0) SmokeTints = _groundParticles->Settings.Tints;
    if (WheelSmokeParticle) WheelSmokeParticle->Settings.Tints = SmokeTints;
    if (_wheel->activeFrictionPresetEnum != entry.FrictionEnum && entry.HitToSlowDown)
        _car->AddSlowDownForce(_car->GetOffRoadSlowDownForce(), _wheel->wheel.worldPosition);
    SetActiveFrictionPreset(entry.FrictionEnum);
    startSlipValue = entry.slip;
    CurrentFriction = entry.FrictionEnum;
    _wheel->IsOffroad = entry.GroundBumpy > 0;
    _wheel->BumpyForce = entry.GroundBumpy * _car->Grip.BumpyEffect;
}

void Drv_WheelCollider::SetActiveFrictionPreset(FrictionPresetEnum kind) {
    const std::vector<FrictionPreset>& presets = _car->Grip.FrictionCurves;
    if (static_cast<std::size_t>(kind) >= presets.size()) kind = FrictionPresetEnum::TarmacDry;
    _wheel->activeFrictionPresetEnum = kind;
    if (_car->AIController())
        _wheel->activeFrictionPreset = &_car->Grip.AiFrictionCurve;
    else if (!presets.empty())
        _wheel->activeFrictionPreset = &presets[static_cast<std::size_t>(kind)];
}

void Drv_WheelCollider::SetGroundSize(float from, float to) {
    _groundParticles->SetStartSize(_groundSize.X * from / SizeWhileDriving, _groundSize.Y * to / SizeWhileDriving);
}

void Drv_WheelCollider::SetGroundEffects() {
    if (!_groundParticles || !_ground) return;
    const bool driven = _car->canControl();
    if (!_ground->HitToPlayParticles && driven) {
        if (totalSlip > _ground->slip) {
            SetGroundSize(0, _currentStartSize);
            if (_currentStartSize < SizeWhileDriving) {
                _currentStartSize += Time::Delta() * _car->Grip.TireSmokeStartSpeed;
                _groundParticles->IsEmitting = true;
            }
            return;
        }
        SetGroundSize(_currentStartSize, _currentStartSize);
        if (_currentStartSize > 0) _currentStartSize -= Time::Delta() * _car->Grip.TireSmokeEndSpeed;
    } else {
        if (driven && _car->speed() > 10) {
            SetGroundSize(0, SizeWhileDriving);
            _groundParticles->IsEmitting = true;
            _currentStartSize = SizeWhileDriving;
            return;
        }
        SetGroundSize(_currentStartSize, _currentStartSize);
        if (_currentStartSize > 0) _currentStartSize -= Time::Delta() * 5;
    }
    if (_currentStartSize <= 0) _groundParticles->IsEmitting = false;
}

void Drv_WheelCollider::DisableCurrentGroundParticles() {
    if (_groundParticles) _groundParticles->IsEmitting = false;
    _currentHitMaterial = nullptr;
}

void Drv_WheelCollider::DisableAllParticles() {
    for (const Ref<Particles>& particles : _allWheelParticles)
        if (particles) particles->IsEmitting = false;
    _currentHitMaterial = nullptr;
}

Drv_WheelCollider::GroundEffect Drv_WheelCollider::ShownGroundEffect() const {
    for (std::size_t i = 0; i < _allWheelParticles.size(); ++i) {
        const Particles* particles = _allWheelParticles[i];
        if (!particles || !particles->IsEmitting || particles->Settings.Size.empty()) continue;
        return {static_cast<int>(i), particles->Settings.Size.front(), particles->Settings.Size.back()};
    }
    return {};
}

void Drv_WheelCollider::ShowGroundEffect(const GroundEffect& effect) {
    for (std::size_t i = 0; i < _allWheelParticles.size(); ++i) {
        Particles* particles = _allWheelParticles[i];
        if (!particles) continue;
        particles->IsEmitting = static_cast<int>(i) == effect.Index;
        if (!particles->IsEmitting) continue;
        particles->SetStartSize(effect.From, effect.To);
        TintLikeTheLand(*particles);
    }
}

void Drv_WheelCollider::SkidMarks() {
    if (!_skidmarks) return;
    const bool leaving = IsLeavingSkidMarks();
    const bool slipping = leaving && IsSlipping();
    ShowSkidMark(leaving, slipping, _wheel->wheelHit.groundPoint, _wheel->wheelHit.normal);
}

void Drv_WheelCollider::ShowSkidMark(bool leaving, bool slipping, Vector3 ground, Vector3 normal) {
    SkidStrips* marks = _skidmarks;
    if (!marks) return;
    if (slipping)
        _skidMarkIntensity = std::min(_skidMarkIntensity, 0.5f) + 0.02f;
    else if (leaving)
        _skidMarkIntensity -= 0.05f;
    if (leaving && _skidMarkIntensity > 0)
        _lastSkidmark = marks->Add(ground, normal, _skidMarkIntensity, _lastSkidmark);
    else if (!leaving)
        _lastSkidmark = -1;
    if (_skidMarkIntensity < 0) {
        _lastSkidmark = -1;
        _skidMarkIntensity = 0;
    }
}

void Drv_WheelCollider::SetSkidding(bool skidding) {
    // As much for each metre at any speed: a start from rest would otherwise hide the car in its own smoke.
    if (skidding && WheelSmokeParticle)
        WheelSmokeParticle->Settings.Rate = _smokeRate * std::clamp(_car->speed() / SpeedOfFullSmoke, 0.18f, 1.0f);
    if (_isSkidding == skidding) return;
    _isSkidding = skidding;
    if (!WheelSmokeParticle) return;
    if (skidding)
        WheelSmokeParticle->Play();
    else
        WheelSmokeParticle->Stop();
}

}  // namespace vexa
