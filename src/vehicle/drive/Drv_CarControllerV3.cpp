#include "vehicle/drive/Drv_CarControllerV3.h"

#include <algorithm>
#include <cmath>

#include "core/sound/SoundManager.h"
#include "core/values/Gval.h"
#include "engine/base/Application.h"
#include "engine/graphics/FollowCamera.h"
#include "player/StatsManager.h"
#include "player/record/PlayerData.h"
#include "services/Analytics.h"
#include "vehicle/drive/CenterOfMass.h"
#include "vehicle/drive/Drv_Chassis.h"
#include "vehicle/effects/CarExhaustSpot.h"
#include "vehicle/effects/EngineSoundController.h"
#include "vehicle/effects/TireSoundController.h"

namespace vexa {

static RegisterComponent<Drv_CarControllerV3> registered("Drv_CarControllerV3");

static constexpr float AIR_CONTROL_HALF = 180;  // degrees
static constexpr float AIR_AUTOMATIC_CONTROL_SPEED = 3;
static constexpr float AIR_CONTROL_SPEED = 3;
static constexpr float SafeTilt = 0.84f;     // cosine of the tilt up to which springs right a car
static constexpr float CatchingSpin = 2.5f;  // radians a second, back onto the wheels
static constexpr float CatchingForce = 100;  // radians a second squared; more than two cars that wedge each other
static constexpr float LightTouch = 2.5f;    // metres a second; cars side by side don't spray sparks
static constexpr float HardLanding = 0.6f;   // seconds in the air
static constexpr const char* VehicleTag = "Vehicle";

void Drv_CarControllerV3::OnCreated() {
    Drv_Settings& settings = Drv_Settings::Instance();
    _rigid = &Owner().GetOrAdd<Body>();
    _rigid->SetMaxAngularVelocity(settings.maxAngularVelocity);
    allWheelColliders = Owner().GetAllInChildren<Drv_WheelCollider>(true);
    _orgSteerAngle = steerAngle;

    Object& sparks = Object::Create("All Contact Particles", &Owner());
    if (!settings.contactParticles.empty() && !Application::IsHeadless()) {
        for (int i = 0; i < maximumContactSparkle; ++i) {
            Object* made = Instantiate(settings.contactParticles, &sparks);
            Particles* spark = made ? made->GetInChildren<Particles>() : nullptr;
            if (!spark) continue;
            spark->IsEmitting = false;
            _contactSparks.push_back(spark);
        }
    }
    if (chassis) _chassisScript = &chassis->GetOrAdd<Drv_Chassis>();
    TireSoundController = Owner().GetInChildren<vexa::TireSoundController>(true);
    if (TireSoundController) TireSoundController->Initialize(Drv_GroundMaterials::Instance().frictions);
    EngineSoundController = Owner().GetInChildren<vexa::EngineSoundController>(true);
}

void Drv_CarControllerV3::OnEnabled() {
    (IsPlayer ? OnDrvPlayerSpawned : OnDrvAISpawned)(*this);
    SetNoSState(NosState::Checking);
}

void Drv_CarControllerV3::OnStart() {
    (IsPlayer ? OnDrvPlayerSpawned : OnDrvAISpawned)(*this);
    PlayEngineSound();
}

void Drv_CarControllerV3::PlayEngineSound() {
    AudioSource* engine = EngineSoundController ? EngineSoundController->engine.Get() : nullptr;
    if (!engine) return;
    if (World::Instance().SceneName() == Gval::MenuSceneName)
        engine->Stop();
    else if (SoundManager::SoundsEnabled() && !engine->IsPlaying())
        engine->Play();
}

void Drv_CarControllerV3::OnDisabled() { DisableCarManualEvent(); }

void Drv_CarControllerV3::DisableCarManualEvent() { OnDrvPlayerDisapled(Owner().Position(), !IsLocal); }

CenterOfMass* Drv_CarControllerV3::COM() const {
    if (!_com) _com = Owner().Get<CenterOfMass>();
    return _com;
}

void Drv_CarControllerV3::SetCanControl(bool can) {
    if (can) {
        _rigid->SetLocks(LockNone);
        PlayEngineSound();  // it was stopped with the control
    } else if (SoundManager::SoundsEnabled() && EngineSoundController && EngineSoundController->engine) {
        EngineSoundController->engine->Stop();
    }
    _canControl = can;
}

void Drv_CarControllerV3::SetAIController(bool ai) {
    _aiController = ai;
    if (AiCarController) AiCarController->SetEnabled(ai);
}

void Drv_CarControllerV3::SetWheelTypeChoise(WheelType type) {
    _wheelType = type;
    for (Drv_WheelCollider* wheel : allWheelColliders) wheel->SetWheelPower();
}

Routine Drv_CarControllerV3::RunEngineStart() {
    _engineRunning = false;
    for (float passed = 0; passed < 1; passed += Time::FixedStep) co_await FixedStep();
    _engineRunning = true;
}

void Drv_CarControllerV3::StartEngine() { Start(RunEngineStart()); }

void Drv_CarControllerV3::KillOrStartEngine() {
    if (_engineRunning)
        _engineRunning = false;
    else
        StartEngine();
}

bool Drv_CarControllerV3::IsSkill(SpecialPerk perk) const {
    return std::find(CarSpecialPerks.begin(), CarSpecialPerks.end(), perk) != CarSpecialPerks.end();
}

void Drv_CarControllerV3::AddSlowDownForce(float strength, Vector3) {
    if (IsSkill(SpecialPerk::OffTrackSlowdownReduce)) strength /= 2;
    _rigid->PushBy(_rigid->Velocity() * -strength, Push::Impulse);
}

void Drv_CarControllerV3::OnFixedStep() {
    Drive();

    _localVelocity = _rigid->StepRotation().Inverse() * _rigid->Velocity();
    Bounds region;
    for (const Drv_WheelCollider* wheel : allWheelColliders) region.Add(wheel->WheelCollider()->ScanRegion());
    if (!allWheelColliders.empty()) _ground.Update(region, allWheelColliders[0]->WheelCollider()->ScanLayers(), _rigid);
    for (Drv_WheelCollider* wheel : allWheelColliders) wheel->MyFixedUpdate(_ground);
    UpdateSpeed(Length(_rigid->Velocity()) * 3.6f);
    steerAngle = Lerp(_orgSteerAngle, highspeedsteerAngle, _speed / highspeedsteerAngleAtspeed);
    if (!_canControl) return;
    CheckBoost();
    const float pressure = downForce * std::abs(_localVelocity.Z) * Time::Delta();
    _rigid->PushBy(_rigid->StepRotation() * Vector3{0, -pressure, 0});
}

void Drv_CarControllerV3::Drive() {
    const int skidding = GetSkiddingWheelsCount();
    for (Drv_WheelCollider* wheel : allWheelColliders) wheel->MyUpdate();
    if (!_canControl) {
        if (_speed < 0.1f && _rigid->Locks != (LockPositionX | LockPositionZ))
            _rigid->SetLocks(LockPositionX | LockPositionZ);
        _inputs.Add(0, 1, 0, 1);
        return;
    }
    CheckInAirTime(GetInAirWheelsCount());
    SteeringControl(skidding);
    UpdateHillSteep();
    CatchFromTipping();
    ResetWhenRolledOver();
    CountDriftPoints(skidding);
}

void Drv_CarControllerV3::OnFrame() {
    const int skidding = GetSkiddingWheelsCount();
    if (IsPlayer && _chassisScript) _chassisScript->MyUpdate();
    if (IsLocal) {
        if (SoundManager::SoundsEnabled()) Audio(skidding > 0);
        if (_canControl && TireSoundController) TireSoundController->UpdateSurfaceAudio(GetWheelsFrictionPresetEnums());
    }
    CheckDriftEffects(skidding);
    if (Application::IsHeadless()) return;
    for (Drv_WheelCollider* wheel : allWheelColliders) wheel->WheelCollider()->ShowVisual();
}

void Drv_CarControllerV3::UpdateSpeed(float speed) {
    const float before = std::exchange(_speed, speed);
    if (speed >= LowerMaxSpeed && before < LowerMaxSpeed) OnDrvCarHitMaxspeed(true);
    if (speed < LowerMaxSpeed && before > LowerMaxSpeed) OnDrvCarHitMaxspeed(false);
}

void Drv_CarControllerV3::SteeringControl(int skidding) {
    const float steer = _inputs.Get().SteerInput;
    if (!IsGrounded()) {
        LevelInAir(steer);
        return;
    }
    ApplySteering(steer * (1 + WheelsSkiddingTurnSpeed * static_cast<float>(skidding)));
}

void Drv_CarControllerV3::LevelInAir(float steer) {
    const Quaternion rotation = _rigid->StepRotation();
    const Vector3 angles = rotation.EulerAngles();
    const auto towardsLevel = [](float angle) {
        return angle > AIR_CONTROL_HALF ? AIR_AUTOMATIC_CONTROL_SPEED : -AIR_AUTOMATIC_CONTROL_SPEED;
    };
    Vector3 spin = rotation.Inverse() * _rigid->AngularVelocity();
    spin.X = Lerp(spin.X, towardsLevel(angles.X), Time::Delta());
    spin.Y = Lerp(spin.Y, TurningSpeed.At(1) * steer * AIR_CONTROL_SPEED, Time::Delta());
    spin.Z = Lerp(spin.Z, towardsLevel(angles.Z), Time::Delta());
    _rigid->SetAngularVelocity(rotation * spin);
}

void Drv_CarControllerV3::ApplySteering(float input) {
    Vector3 spin = _rigid->AngularVelocity();
    float rate = AiTurningSpeed * CurrentAITurningSpeed;
    if (IsPlayer) {
        const float pace = _speed / 150;
        rate = pace < 1 ? TurningSpeed.At(pace) : TurningSpeed.At(1) + (pace - 1);
    }
    switch (CarDriving) {
        case DrivingStyle::Arcade:
            spin.Y = rate * input;
            break;
        case DrivingStyle::SemiArcade:
            if (input != 0 && rate > std::abs(spin.Y))
                spin.Y += 0.6f * rate * input;
            else
                spin.Y =
                    Lerp(spin.Y, 0.0f, Time::Delta() * (_aiController ? AiSteerEndStiffness : PlayerSteerEndStiffness));
            break;
        case DrivingStyle::Simulation:
            if (input != 0 && std::abs(spin.Y) < 1) spin.Y = input > 0 ? 1.0f : -1.0f;
            break;
    }
    spin.Y = TurnAlongWall(spin.Y);
    _rigid->SetAngularVelocity(spin);
}

// Steering sets the yaw whatever the body touches; without this it would press the nose into a wall.
float Drv_CarControllerV3::TurnAlongWall(float yaw) const {
    const Vector3 normal = _rigid->ContactNormal();
    const Vector3 forward = _rigid->StepRotation() * Vector3::Forward;
    const float into = -Dot(normal, forward);
    if (std::abs(normal.Y) > 0.5f || into < 0.02f || into > 0.9f) return yaw;
    const float off = SignedAngle(forward, forward + normal * into, Vector3::Up) * DegreesToRadians;
    const float away = std::clamp(off * 10, -3.0f, 3.0f);
    return yaw * away > 0 && std::abs(yaw) > std::abs(away) ? yaw : away;
}

void Drv_CarControllerV3::UpdateHillSteep() {
    const float pitch = _rigid->StepRotation().EulerAngles().X;
    _hillSteep = std::abs(pitch > 180 ? (pitch - 360) * UpHillBoost : pitch * DownHillBoost);
}

// A hit from the side tips a car easily, and nobody wants to lie on the roof for seconds.
void Drv_CarControllerV3::CatchFromTipping() {
    const Vector3 up = _rigid->StepRotation() * Vector3::Up;
    if (up.Y > SafeTilt || _rigid->Kinematic) return;
    Vector3 spin = _rigid->AngularVelocity();
    const Vector3 axis = Normalized(Cross(up, Vector3::Up));
    const float missing = CatchingSpin - Dot(spin, axis);
    if (missing <= 0) return;
    spin += axis * std::min(missing, CatchingForce * Time::Delta());
    _rigid->SetAngularVelocity(spin);
}

void Drv_CarControllerV3::ResetWhenRolledOver() {
    if (_speed >= 5 || _rigid->Kinematic || !Drv_Settings::Instance().autoReset) return;
    const Vector3 angles = _rigid->StepRotation().EulerAngles();
    if (angles.Z <= 60 || angles.Z >= 300) return;
    _resetTime += Time::Delta();
    if (_resetTime <= 3) return;
    _resetTime = 0;
    _rigid->Teleport(_rigid->StepPosition() + Vector3{0, 3, 0}, Quaternion::Euler(0, angles.Y, 0));
}

bool Drv_CarControllerV3::IsUpSideDown() const { return (_rigid->StepRotation() * Vector3::Up).Y < -0.2f; }

bool Drv_CarControllerV3::IsGrounded() const {
    return std::any_of(allWheelColliders.begin(), allWheelColliders.end(),
                       [](const Drv_WheelCollider* wheel) { return wheel->WheelCollider()->isGrounded(); });
}

int Drv_CarControllerV3::GetSkiddingWheelsCount() const {
    return static_cast<int>(std::count_if(allWheelColliders.begin(), allWheelColliders.end(),
                                          [](const Drv_WheelCollider* wheel) { return wheel->IsSkidding(); }));
}

int Drv_CarControllerV3::GetInAirWheelsCount() const {
    return static_cast<int>(
        std::count_if(allWheelColliders.begin(), allWheelColliders.end(),
                      [](const Drv_WheelCollider* wheel) { return !wheel->WheelCollider()->isGrounded(); }));
}

const std::vector<FrictionPresetEnum>& Drv_CarControllerV3::GetWheelsFrictionPresetEnums() const {
    _groundsOfWheels.clear();
    for (const Drv_WheelCollider* wheel : allWheelColliders) _groundsOfWheels.push_back(wheel->CurrentFriction);
    return _groundsOfWheels;
}

std::string Drv_CarControllerV3::GetGroundTireSkidSound(FrictionPresetEnum ground) const {
    std::string sound;
    for (const GroundMaterialFrictions& entry : Drv_GroundMaterials::Instance().frictions)
        if (entry.FrictionEnum == ground) sound = entry.TireSkidSound;
    return sound;
}

void Drv_CarControllerV3::CheckInAirTime(int wheelsInAir) {
    if (wheelsInAir == 4 && !IsUpSideDown()) {
        if (!AirNow) OnDrvCarStartAir();
        AirNow = true;
        airTime += Time::Delta();
        InAirPoints += Time::Delta() * AirPointsIncreaseSpeed;
        _airStopTimer = 0;
    } else if (AirNow) {
        if (_airStopTimer > airStopStresshold)
            StopAir();
        else
            _airStopTimer += Time::Delta();
    }
}

void Drv_CarControllerV3::StopAir() {
    OnDrvCarLanding(InAirPoints, airTime);
    if (IsLocal && airTime > HardLanding) FollowCamera::ShakeMain(0);
    InAirPoints = _airStopTimer = airTime = 0;
    AirNow = false;
}

void Drv_CarControllerV3::CountDriftPoints(int skidding) {
    const bool slides = skidding >= static_cast<int>(allWheelColliders.size()) / 2 && std::abs(_localVelocity.X) > 1;
    if (slides) {
        if (!DriftingNow && !AirNow && _driftStartTimer > driftStartStresshold) {
            OnDrvStartDrift();
            DriftingNow = true;
            _driftStartTimer = 0;
        }
        DriftPoints += Time::Delta() * DriftPointsIncreaseSpeed;
        _driftStartTimer += Time::Delta();
        _driftStopTimer = 0;
    } else if (DriftingNow) {
        if (_driftStopTimer > driftStopStresshold) {
            OnDrvStopDrift(DriftPoints);
            DriftPoints = _driftStopTimer = 0;
            DriftingNow = false;
        } else {
            _driftStopTimer += Time::Delta();
        }
    }
}

void Drv_CarControllerV3::CheckDriftEffects(int skidding) {
    if (!VFXDriftLeft || !VFXDriftRight) return;
    const bool smokes = skidding > 0 && std::abs(_localVelocity.X) > 1;
    if (VFXDriftRight->IsEmitting == smokes) return;
    VFXDriftLeft->IsEmitting = VFXDriftRight->IsEmitting = smokes;
}

float Drv_CarControllerV3::NosChuckSize() {
    if (_nosChuckSize < 0) SetNosChuckSize(-1);
    return _nosChuckSize;
}

void Drv_CarControllerV3::SetNoS(float amount) {
    if (!_canControl) return;
    _noS = std::min(amount, MaxNos);
    if (_nosState == NosState::NotReady) SetNoSState(NosState::Checking);
}

void Drv_CarControllerV3::SetNoSState(NosState state) {
    _nosState = state;
    if (state != NosState::Checking) return;
    _nosState = _noS >= NosChuckSize() ? NosState::Ready : NosState::NotReady;
    OnDrvNosStopUse({});
}

void Drv_CarControllerV3::AddChuckBoost(float chunks) { SetNoS(_noS + NosChuckSize() * chunks); }

void Drv_CarControllerV3::StartSpecialBoost(float seconds) { Start(UseSpecialBoost(seconds)); }

void Drv_CarControllerV3::CheckBoost() {
    if (!useNOS()) return;
    const Drv_CarInputControls::Inputs& input = _inputs.Get();
    if (input.BoostInput <= 1.5f || input.GasInput < 0.8f || _nosState != NosState::Ready) return;
    if (IsPlayer && CarExhaustSpot) CarExhaustSpot->PlayEffect();
    if (EngineSoundController) EngineSoundController->PlayNOSBlast();
    Start(UseBoost());
}

// The player's first boost is a step of the tutorial.
static void CompleteTutorialBoost() {
    StatsManager& stats = StatsManager::Instance();
    const char* step = "TutorialBoostActivated";
    const bool learning =
        !stats.IsCompleted("FirstTutorialRaceFinished") || !stats.IsCompleted("SecondTutorialRaceFinished");
    if (!PlayerData::Self || !learning || stats.IsCompleted(step)) return;
    stats.Complete(step);
    Analytics::LogEvent("TUTORIAL_STEP_COMPLETED", {{step, true}});
}

Routine Drv_CarControllerV3::UseBoost() {
    if (IsLocal && (_noSType == NosType::Kers || _noSType == NosType::KersFull)) CompleteTutorialBoost();
    SetNoSState(NosState::Using);
    OnDrvNosStartUse();
    const float chunk = NosChuckSize();
    for (float used = 0; used < chunk; used += NoSConsumption * Time::FixedStep) {
        SetNoS(_noS - NoSConsumption * Time::FixedStep);
        co_await FixedStep();
    }
    OnDrvNosStopUse({});
    _inputs.ResetBoostInput();
    SetNoSState(NosState::Checking);
}

Routine Drv_CarControllerV3::UseSpecialBoost(float seconds) {
    SetNoSState(NosState::UsingSpecial);
    OnDrvNosStartUse();
    for (float timer = 0; timer < seconds; timer += Time::FixedStep) co_await FixedStep();
    OnDrvNosStopUse({});
    SetNoS(_noS - NosChuckSize());
    SetNoSState(NosState::Checking);
    _inputs.ResetBoostInput();
}

void Drv_CarControllerV3::PlayCrash(const std::string& clip) {
    AudioSource* crash = inspCrashAudioSource;
    if (!crash || crash->IsPlaying() || !SoundManager::SoundsEnabled()) return;
    crash->MinDistance = 5;
    crash->MaxDistance = 20;
    crash->Clip = clip;
    crash->Play();
}

void Drv_CarControllerV3::FeelWall(const Contact& contact) {
    const float force = std::abs(Dot(contact.RelativeVelocity, contact.Normal));
    if (std::abs(contact.Normal.Y) > 0.5f || force < minimumCollisionForce) return;
    FollowCamera::ShakeMain(force > 3 * minimumCollisionForce ? 1 : 0);
    // From the lightest to the heaviest; no chance, so that a race goes on the same without sounds.
    const std::vector<std::string>& clips = Drv_Settings::Instance().crashClips;
    if (clips.empty()) return;
    const auto strength = static_cast<std::size_t>(force / minimumCollisionForce) - 1;
    PlayCrash(clips[std::min(strength, clips.size() - 1)]);
}

void Drv_CarControllerV3::OnCollisionStarted(const Contact& contact) {
    const Object& other = contact.OtherBody ? contact.OtherBody->Owner() : contact.Other->Owner();
    if (other.Tag != VehicleTag) {
        if (AirNow) StopAir();
        if (IsLocal) FeelWall(contact);
        return;
    }
    if (IsPlayer) {
        if (Length(contact.RelativeVelocity) < minimumCollisionForce) return;
        const std::vector<std::string>& clips = Drv_Settings::Instance().crashClips;
        if (IsLocal && SoundManager::SoundsEnabled() && !clips.empty()) PlayCrash(Random::Shared().Pick(clips));
        if (contact.OtherBody) {
            // Away from this car and along the ground, no harder than they met: along the way that they moved, a
            // faster car that brushes past would be thrown back into this one.
            const Vector3 away = Normalized(Vector3{-contact.Normal.X, 0, -contact.Normal.Z});
            const float closing = std::clamp(Dot(contact.RelativeVelocity, away), 0.0f, PlayerCollisionImpulse);
            contact.OtherBody->PushBy(away * closing, Push::Velocity);
        }
        if (IsLocal) FollowCamera::ShakeMain(1);
    }
    if (!_canControl) _rigid->SetLocks(LockNone);
    if (Length(contact.RelativeVelocity) < LightTouch) return;
    for (const Ref<Particles>& spark : _contactSparks) {
        if (!spark) continue;
        spark->Owner().SetPosition(contact.Point);
        spark->IsEmitting = true;
        spark->Play();
    }
}

void Drv_CarControllerV3::Audio(bool skidding) {
    AudioSource* source = inspSkidAudioSource;
    if (!source) return;
    if (!skidding) {
        source->Volume = Lerp(source->Volume, 0.0f, Time::Delta() * 5);
        if (source->Volume <= 0.1f && source->IsPlaying()) source->Stop();
        return;
    }
    const FrictionPresetEnum ground =
        TireSoundController ? TireSoundController->GetMajoritySurface() : FrictionPresetEnum::TarmacDry;
    const std::string clip = GetGroundTireSkidSound(ground);
    if (source->Clip != clip) source->Clip = clip;
    if (!source->IsPlaying()) source->Play();
    const float pace = Length(_rigid->Velocity());
    source->Volume = pace > 1 ? 1 : Clamp01(pace * 4);
    if (pace > 1) source->Pitch = 0.8f;
}

}  // namespace vexa
