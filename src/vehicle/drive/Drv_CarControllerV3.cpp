#include "vehicle/drive/Drv_CarControllerV3.h"

#include <algorithm>
#include <cmath>

#include "core/sound/SoundManager.h"
#include "core/values/Gval.h"
#include "engine/base/Application.h"
#include "vehicle/drive/CenterOfMass.h"
#include "vehicle/drive/Drv_Chassis.h"
#include "vehicle/drive/parts/EngineSoundController.h"
#include "vehicle/drive/parts/TireSoundController.h"

namespace vexa {

static RegisterComponent<Drv_CarControllerV3> registered("Drv_CarControllerV3");

void Drv_CarControllerV3::OnCreated() {
    _rigid = &Owner().GetOrAdd<Body>();
    _rigid->SetMaxAngularVelocity(Drv_Settings::Instance().maxAngularVelocity);
    allWheelColliders = Owner().GetAllInChildren<Drv_WheelCollider>(InactiveToo);
    Bumper.MakeSparks();
    if (chassis) _chassisScript = &chassis->GetOrAdd<Drv_Chassis>();
    TireSoundController = Owner().GetInChildren<vexa::TireSoundController>(InactiveToo);
    if (TireSoundController) TireSoundController->Initialize(Drv_GroundMaterials::Instance().frictions);
    EngineSoundController = Owner().GetInChildren<vexa::EngineSoundController>(InactiveToo);
}

void Drv_CarControllerV3::Announce() {
    (IsPlayer ? OnDrvPlayerSpawned : OnDrvAISpawned)(*this);
    // Finds out whether the car has enough for a boost, and ends the effects of a boost that was broken off.
    Boost.SetNoSState(NosState::Checking);
}

void Drv_CarControllerV3::OnStart() {
    (IsPlayer ? OnDrvPlayerSpawned : OnDrvAISpawned)(*this);  // again, for displays that were made after the car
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

void Drv_CarControllerV3::OnDisabled() {
    const bool isCarGone = !Owner().IsActive();  // otherwise only this controller is off, and something else drives
    if (isCarGone) DisableCarManualEvent();
}

void Drv_CarControllerV3::DisableCarManualEvent() { OnDrvPlayerDisapled(Owner().Position(), /*isOthersCar=*/!IsLocal); }

CenterOfMass* Drv_CarControllerV3::COM() const {
    if (!_com) _com = Owner().Get<CenterOfMass>();
    return _com;
}

void Drv_CarControllerV3::SetCanControl(bool can) {
    if (can) {
        RollsOut = false;
        _rigid->SetLocks(LockNone);
        PlayEngineSound();  // a car without control falls silent after some seconds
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
    constexpr float StartingSeconds = 1;
    _engineRunning = false;
    for (float passed = 0; passed < StartingSeconds; passed += Time::FixedStep) co_await FixedStep();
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

void Drv_CarControllerV3::AddSlowDownForce(float strength, Vector3 /*position*/) {
    const float felt = IsSkill(SpecialPerk::OffTrackSlowdownReduce) ? strength / 2 : strength;
    _rigid->PushBy(_rigid->Velocity() * -felt, Push::Impulse);
}

void Drv_CarControllerV3::OnFixedStep() {
    Drive();

    _localVelocity = _rigid->StepRotation().Inverse() * _rigid->Velocity();
    // The ground is gathered once, in a region that is large enough for all wheels. Then each wheel looks for it there.
    Bounds region;
    for (const Drv_WheelCollider* wheel : allWheelColliders) region.Add(wheel->WheelCollider()->ScanRegion());
    if (!allWheelColliders.empty()) _ground.Update(region, allWheelColliders[0]->WheelCollider()->ScanLayers(), _rigid);
    for (Drv_WheelCollider* wheel : allWheelColliders) wheel->MyFixedUpdate(_ground);
    UpdateSpeed(Length(_rigid->Velocity()) * 3.6f);
    Steering.UpdateSteerAngle();
    if (_canControl) {
        Boost.Fill();
        Boost.CheckBoost();
    }
    Bumper.PushRivalsAway();
    Bumper.SlideAlongWalls();
    Bumper.SlideOffCars();
    // The faster the car, the harder it is pressed onto the road. Time::Delta() doesn't belong in a force: it makes
    // this one so small that the car hardly feels it. But the values in the cars' files were tuned with this factor.
    const float pressure = Grip.downForce * std::abs(_localVelocity.Z) * Time::Delta();
    _rigid->PushBy(_rigid->StepRotation() * Vector3{0, -pressure, 0});
}

void Drv_CarControllerV3::Drive() {
    const int skidding = GetSkiddingWheelsCount();
    for (Drv_WheelCollider* wheel : allWheelColliders) wheel->MyUpdate();
    // The car is kept upright behind the finish, too, where cars run into each other while they brake.
    Balance.CatchFromTipping();
    Balance.ResetWhenRolledOver();
    if (!_canControl) {
        // A car that has come to a stand stays there.
        constexpr std::uint32_t Parked = LockPositionX | LockPositionZ;
        if (_speed < 0.1f && !Bumper.IsPushed() && _rigid->Locks != Parked) _rigid->SetLocks(Parked);
        if (RollsOut)
            Steering.SteeringControl(skidding);  // behind the finish, the car still follows its inputs
        else
            _inputs.Add(0, Drv_CarInputControls::BoostReleased, 0, 1);  // only the brake
        return;
    }
    Stunts.CheckInAirTime(GetInAirWheelsCount());
    Steering.SteeringControl(skidding);
    UpdateHillSteep();
    Stunts.CountDriftPoints(skidding);
}

void Drv_CarControllerV3::ShowDriving(float speed, float steering, bool boosting) {
    static constexpr float Cruising = 0.95f, LeastGas = 0.1f;
    static constexpr float MostTurn = WheelController::MAX_WHEELSPINSPEED;  // degrees in one call
    UpdateSpeed(std::abs(speed) * 3.6f);
    // The engine's sound depends on the gas. Another device drives this car, and doesn't send how much gas it gives. So
    // the gas is guessed: full at low speed, little near the top speed.
    const float gas = std::clamp(10 * (1 - _speed / (Cruising * Engine.maxspeed)), LeastGas, 1.0f);
    _inputs.Add(gas, Drv_CarInputControls::BoostReleased, steering / SharpestSteering, 0);
    for (Drv_WheelCollider* wheelCollider : allWheelColliders) {
        WheelController& wheel = *wheelCollider->WheelCollider();
        const float turn = speed * Time::Delta() / wheel.wheel.tireRadius * RadiansToDegrees;
        const float shown = std::clamp(turn, -MostTurn, MostTurn);
        wheel.wheel.rotationAngle = std::fmod(wheel.wheel.rotationAngle + shown, 360.0f);
        if (IsFront(wheel.wheelPlace)) wheel.FakeWheelSteering = steering;
    }
    ShowBoosting(boosting);
}

void Drv_CarControllerV3::ShowBoosting(bool boosting) {
    if (boosting == Boost.IsBoosting()) return;
    Boost.SetNoSState(boosting ? NosState::Using : NosState::NotReady);
    if (boosting) {
        OnDrvNosStartUse();
        if (EngineSoundController) EngineSoundController->PlayNOSBlast();
    } else {
        OnDrvNosStopUse(Vector3::Zero);  // the argument means nothing
    }
}

void Drv_CarControllerV3::OnFrame() {
    if (IsPlayer && _chassisScript) _chassisScript->MyUpdate();
    if (IsLocal) {
        if (SoundManager::SoundsEnabled()) SquealTyres();
        if (_canControl && TireSoundController) TireSoundController->UpdateSurfaceAudio(GetWheelsFrictionPresetEnums());
    }
    Stunts.CheckDriftEffects(GetSkiddingWheelsCount());
    if (Application::IsHeadless()) return;
    for (Drv_WheelCollider* wheel : allWheelColliders) wheel->WheelCollider()->ShowVisual();
}

void Drv_CarControllerV3::UpdateSpeed(float speed) {
    const float before = std::exchange(_speed, speed);
    if (speed >= Engine.LowerMaxSpeed && before < Engine.LowerMaxSpeed) OnDrvCarHitMaxspeed(true);
    if (speed < Engine.LowerMaxSpeed && before >= Engine.LowerMaxSpeed) OnDrvCarHitMaxspeed(false);
}

// The steeper the car drives up or down, the more extra torque its wheels get from `_hillSteep`.
void Drv_CarControllerV3::UpdateHillSteep() {
    const float pitch = _rigid->StepRotation().EulerAngles().X;  // 0 to 360 degrees
    const bool climbs = pitch > 180;
    _hillSteep = climbs ? (360 - pitch) * Engine.UpHillBoost : pitch * Engine.DownHillBoost;
}

bool Drv_CarControllerV3::IsGrounded() const {
    return std::any_of(allWheelColliders.begin(), allWheelColliders.end(),
                       [](const Drv_WheelCollider* wheel) { return wheel->WheelCollider()->isGrounded(); });
}

Vector3 Drv_CarControllerV3::RoadNormal() const {
    // The mean for the wheels that touch the ground. When none does, all wheels count: each still has the normal of the
    // place where it touched the ground last.
    const bool isInAir = !IsGrounded();
    Vector3 normal;
    for (const Drv_WheelCollider* wheel : allWheelColliders)
        if (isInAir || wheel->WheelCollider()->isGrounded()) normal += wheel->WheelCollider()->wheelHit.normal;
    return normal == Vector3::Zero ? Vector3::Up : Normalized(normal);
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

float Drv_CarControllerV3::SlipOfWorseAxle() const {
    static constexpr float MostForward = 2.5f;  // a wheel that touches down again spins wildly for one step
    static constexpr float FirmTyre = 0.6f;     // the slipCoefficient of a firm tyre
    float front = 0, rear = 0;
    for (const Drv_WheelCollider* wheel : allWheelColliders) {
        // Sliding forward counts half as much as sliding sideways.
        const float forward = std::min(wheel->wheelSlipAmountForward / wheel->startSlipValue / 2, MostForward);
        // A tyre's sideways slip contains the tyre's slipCoefficient as a factor. Here FirmTyre takes the place of this
        // factor, so that all tyres squeal at the same angle.
        const float sideways = wheel->wheelSlipAmountSideways / wheel->startSlipValue * FirmTyre /
                               wheel->WheelCollider()->sFriction.slipCoefficient;
        // Each wheel adds half of its slip, so an axle gets the mean of its two wheels.
        (IsFront(wheel->Wheelplace) ? front : rear) += (sideways + forward) / 2;
    }
    return std::max(front, rear);
}

// The more the tyres slide, the louder they squeal. The squeal dies away slowly. Otherwise it would stop and start
// again all the time when the player steers through a bend with short taps.
void Drv_CarControllerV3::SquealTyres() {
    static constexpr float LoudestSlip = 3.5f;
    AudioSource* source = inspSkidAudioSource;
    if (!source) return;
    _heardSlip = Lerp(_heardSlip, SlipOfWorseAxle(), Time::Delta() * 8);
    const float squeal = std::sqrt(InverseLerp(1, LoudestSlip, _heardSlip)) * Clamp01(_speed);
    source->Volume = std::max(squeal, MoveTowards(source->Volume, 0, Time::Delta()));
    source->Pitch = Lerp(0.75f, 1.0f, source->Volume);
    if (source->Volume <= 0) return source->Stop();
    const FrictionPresetEnum ground =
        TireSoundController ? TireSoundController->GetMajoritySurface() : FrictionPresetEnum::TarmacDry;
    source->Clip = GetGroundTireSkidSound(ground);
    if (!source->IsPlaying()) source->Play();
}

}  // namespace vexa
