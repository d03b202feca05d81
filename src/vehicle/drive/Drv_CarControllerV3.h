#pragma once

#include <functional>

#include "engine/base/Curve.h"
#include "engine/scene/Signal.h"
#include "engine/sound/AudioSource.h"
#include "vehicle/drive/Drv_Settings.h"
#include "vehicle/drive/Drv_WheelCollider.h"
#include "vehicle/input/Drv_CarInputControls.h"

namespace vexa {

class CarExhaustSpot;
class CenterOfMass;
class Drv_Chassis;
class EngineSoundController;
class TireSoundController;

enum class NosType { Kers, KersFull, NoS, DriftNoS, None };
inline constexpr std::string_view NosTypeNames[] = {"Kers", "KersFull", "NoS", "DriftNoS", "None"};
constexpr std::span<const std::string_view> NamesOf(NosType) { return NosTypeNames; }

enum class NosState {
    Ready,  // a chunk is in store
    Using,
    NotReady,
    Checking,  // a request, never kept
    UsingSpecial,
};

enum class DrivingStyle { Arcade, SemiArcade, Simulation };
inline constexpr std::string_view DrivingStyleNames[] = {"Arcade", "SemiArcade", "Simulation"};
constexpr std::span<const std::string_view> NamesOf(DrivingStyle) { return DrivingStyleNames; }

enum class SpecialPerk {
    DriftBoost,
    LandingBoost,
    FinishlineBoost,
    MaxSpeedBoostRegenerate,
    OffTrackSlowdownReduce,
    NoLeadBoosterRegenerate,
    None,
};
inline constexpr std::string_view SpecialPerkNames[] = {"DriftBoost",
                                                        "LandingBoost",
                                                        "FinishlineBoost",
                                                        "MaxSpeedBoostRegenerate",
                                                        "OffTrackSlowdownReduce",
                                                        "NoLeadBoosterRegenerate",
                                                        "None"};
constexpr std::span<const std::string_view> NamesOf(SpecialPerk) { return SpecialPerkNames; }

// Every race car: the player's, an opponent's, the one in the garage. Owns the body and its wheels, steers,
// boosts, counts drifts and jumps, and tells the rest of the game what the car does. All that moves the car
// happens in physics steps, so it drives the same at every frame rate.
class Drv_CarControllerV3 : public Component {
public:
    static inline Signal<Drv_CarControllerV3&> OnDrvPlayerSpawned;
    static inline Signal<Drv_CarControllerV3&> OnDrvAISpawned;

    Signal<Vector3, bool> OnDrvPlayerDisapled;  // where; true for somebody else's car
    Signal<> OnDrvNosStartUse;
    Signal<Vector3> OnDrvNosStopUse;  // always zero
    Signal<> OnDrvStartDrift;
    Signal<float> OnDrvStopDrift;  // points
    Signal<> OnDrvCarStartAir;
    Signal<float, float> OnDrvCarLanding;  // points, seconds
    Signal<bool> OnDrvCarHitMaxspeed;      // true on the way up

    bool IsPlayer = true;  // a person drives it, here or elsewhere
    bool IsLocal = false;  // that person sits here: he feels, hears and counts what the car does
    Ref<Object> FrontLeftWheelTransform, FrontRightWheelTransform, RearLeftWheelTransform, RearRightWheelTransform;
    Ref<WheelController> FrontLeftWheelCollider, FrontRightWheelCollider, RearLeftWheelCollider, RearRightWheelCollider;
    std::vector<Drv_WheelCollider*> allWheelColliders;  // in tree order
    Vector2 WheelPowers;                                // share of the rear (x) and the front wheels (y)
    Ref<Object> chassis;                                // holds the visible body

    // Written by the car's values; see CarValueControl.
    Curve engineTorqueCurve;  // by km/h
    float engineTorque = 2000;
    float brakeTorque = 2000;
    float maxEngineRPM = 7000;
    float steerAngle = 40;  // of the front wheels at full lock, now
    float highspeedsteerAngle = 15;
    float highspeedsteerAngleAtspeed = 100;
    float downForce = 25;
    float maxspeed = 220;     // km/h
    float LowerMaxSpeed = 0;  // where OnDrvCarHitMaxspeed is raised
    Curve TurningSpeed;       // yaw rate by speed / 150 km/h
    float AiTurningSpeed = 2.5f;
    float CurrentAITurningSpeed = 1;
    float PlayerSteerEndStiffness = 5, AiSteerEndStiffness = 5;
    float WheelsSkiddingTurnSpeed = 0.1f;
    DrivingStyle CarDriving = DrivingStyle::Arcade;
    float BumpyEffect = 0;
    Curve OffRoadSlowDownForce, HillBoostCurve;
    float UpHillBoost = 1.8f, DownHillBoost = 1;
    std::vector<FrictionPreset> FrictionCurves;
    FrictionPreset ForwardFrictionPreset{"Forward", {12.5f, 2.05f, 0.92f, 0.97f}};
    FrictionPreset AiFrictionCurve{"Ai", {12.5f, 2.05f, 1, 0.97f}};
    std::vector<SpecialPerk> CarSpecialPerks;

    // Boost.
    float MaxNos = 100;
    int NosChuncks = 3;
    float NoSConsumption = 25;      // a second
    float NoSRegenerateSpeed = 1;   // a second and wheel
    float NoSAccelPower = 2;        // torque
    float NoSTopSpeedPower = 1.5f;  // km/h
    float SpecialBoostAccel = 1000;
    float SpecialBoostTopspeed = 40;

    // Drifts and jumps.
    float driftStopStresshold = 1, driftStartStresshold = 0.2f, airStopStresshold = 0.1f;  // seconds
    float DriftPointsIncreaseSpeed = 100, AirPointsIncreaseSpeed = 300;
    float InAirPoints = 0, DriftPoints = 0, airTime = 0;
    bool DriftingNow = false, AirNow = false;
    Ref<Particles> VFXDriftLeft, VFXDriftRight;

    float minimumCollisionForce = 5;    // metres a second
    float PlayerCollisionImpulse = 10;  // metres a second that the player's car gives to one it hits
    int maximumContactSparkle = 1;
    float TireSmokeStartSpeed = 8, TireSmokeEndSpeed = 5;
    Ref<AudioSource> inspCrashAudioSource, inspSkidAudioSource;
    Ref<vexa::CarExhaustSpot> CarExhaustSpot;
    Ref<vexa::TireSoundController> TireSoundController;
    Ref<vexa::EngineSoundController> EngineSoundController;

    float speed() const { return _speed; }  // km/h
    // In the car's own axes, metres a second.
    Vector3 LocalVelocity() const { return _localVelocity; }
    Body& rigid() const { return *_rigid; }
    bool engineRunning() const { return _engineRunning; }
    float HillSteep() const { return _hillSteep; }
    Drv_Chassis* ChassisScript() const { return _chassisScript; }
    CenterOfMass* COM() const;

    // Driving input counts. Giving control frees a body that was held in place.
    bool canControl() const { return _canControl; }
    void SetCanControl(bool can);
    bool AIController() const { return _aiController; }
    // Also switches the car's AI driver on or off, when it has one.
    void SetAIController(bool ai);
    // The component that drives an AI car; its room sets it.
    Ref<Component> AiCarController;
    WheelType WheelTypeChoise() const { return _wheelType; }
    void SetWheelTypeChoise(WheelType type);
    Drv_CarInputControls& Inputs() { return _inputs; }

    // On one second later.
    void StartEngine();
    void KillOrStartEngine();
    bool IsSkill(SpecialPerk perk) const;
    void AddSlowDownForce(float strength, Vector3 position);
    float GetOffRoadSlowDownForce() const { return OffRoadSlowDownForce.At(_speed / maxspeed); }
    void DisableCarManualEvent();

    float NosChuckSize();
    void SetNosChuckSize(float size) { _nosChuckSize = size < 0 ? MaxNos / static_cast<float>(NosChuncks) : size; }
    float NoS() const { return _noS; }
    void SetNoS(float amount);
    NosState NoSState() const { return _nosState; }
    void SetNoSState(NosState state);
    NosType NoSType() const { return _noSType; }
    void SetNoSType(NosType type) { _noSType = type; }
    bool useNOS() const { return _noSType != NosType::None; }
    bool IsBoosting() const { return _nosState == NosState::Using || _nosState == NosState::UsingSpecial; }
    void AddChuckBoost(float chunks);
    void StartSpecialBoost(float seconds);

    int GetSkiddingWheelsCount() const;
    int GetInAirWheelsCount() const;
    const std::vector<FrictionPresetEnum>& GetWheelsFrictionPresetEnums() const;
    std::string GetGroundTireSkidSound(FrictionPresetEnum ground) const;
    bool IsUpSideDown() const;
    // Any wheel touches the ground.
    bool IsGrounded() const;

    void OnCreated() override;
    void OnEnabled() override;
    void OnStart() override;
    void OnFixedStep() override;
    void OnFrame() override;
    void OnDisabled() override;
    void OnCollisionStarted(const Contact& contact) override;

    static void Describe(auto& type) {
        using C = Drv_CarControllerV3;
        type.Field("FrontLeftWheelCollider", &C::FrontLeftWheelCollider);
        type.Field("FrontRightWheelCollider", &C::FrontRightWheelCollider);
        type.Field("RearLeftWheelCollider", &C::RearLeftWheelCollider);
        type.Field("RearRightWheelCollider", &C::RearRightWheelCollider);
        type.Field("chassis", &C::chassis);
        type.Field("inspCrashAudioSource", &C::inspCrashAudioSource);
        type.Field("inspSkidAudioSource", &C::inspSkidAudioSource);
        type.Field("CarSpecialPerks", &C::CarSpecialPerks);
        type.Field("minimumCollisionForce", &C::minimumCollisionForce);
        type.Field("PlayerCollisionImpulse", &C::PlayerCollisionImpulse);
    }

private:
    mutable std::vector<FrictionPresetEnum> _groundsOfWheels;
    void Drive();
    void SteeringControl(int skidding);
    void ApplySteering(float input);
    float TurnAlongWall(float yaw) const;
    void LevelInAir(float steer);
    void UpdateHillSteep();
    void CatchFromTipping();
    void ResetWhenRolledOver();
    void CheckInAirTime(int wheelsInAir);
    void StopAir();
    void CountDriftPoints(int skidding);
    void CheckDriftEffects(int skidding);
    void UpdateSpeed(float kilometresPerHour);
    void CheckBoost();
    void PlayCrash(const std::string& clip);
    void FeelWall(const Contact& contact);
    void Audio(bool skidding);
    void PlayEngineSound();
    Routine RunEngineStart();
    Routine UseBoost();
    Routine UseSpecialBoost(float seconds);

    Body* _rigid = nullptr;
    Drv_Chassis* _chassisScript = nullptr;
    mutable Ref<CenterOfMass> _com;
    GroundPatch _ground;
    Drv_CarInputControls _inputs;
    WheelType _wheelType = WheelType::RWD;
    Vector3 _localVelocity;
    std::vector<Ref<Particles>> _contactSparks;
    float _speed = 0;
    float _orgSteerAngle = 40;
    float _hillSteep = 0;
    float _resetTime = 0;
    float _noS = 0;
    float _nosChuckSize = -1;
    float _driftStopTimer = 0, _driftStartTimer = 0, _airStopTimer = 0;
    NosType _noSType = NosType::None;
    NosState _nosState = NosState::NotReady;
    bool _aiController = false;
    bool _canControl = false;
    bool _engineRunning = false;
};

}  // namespace vexa
