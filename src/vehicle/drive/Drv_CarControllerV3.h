#pragma once

#include <functional>

#include "engine/base/Curve.h"
#include "engine/scene/Signal.h"
#include "engine/sound/AudioSource.h"
#include "gamedata/parts/Perks.h"
#include "vehicle/drive/Drv_CarInputControls.h"
#include "vehicle/drive/Drv_Settings.h"
#include "vehicle/drive/Drv_WheelCollider.h"
#include "vehicle/drive/parts/CarBalance.h"
#include "vehicle/drive/parts/CarBoost.h"
#include "vehicle/drive/parts/CarBumper.h"
#include "vehicle/drive/parts/CarEngine.h"
#include "vehicle/drive/parts/CarGrip.h"
#include "vehicle/drive/parts/CarSteering.h"
#include "vehicle/drive/parts/CarStunts.h"

namespace vexa {

class CarExhaustSpot;
class CenterOfMass;
class Drv_Chassis;
class EngineSoundController;
class TireSoundController;

// Every race car: the player's, an opponent's, the one in the garage. Owns the body, its wheels and the parts
// listed below, says in which order they act, and tells the rest of the game what the car does. All that moves the car
// happens in physics steps, so it drives the same at every frame rate.
class Drv_CarControllerV3 : public Component {
public:
    static inline Signal<Drv_CarControllerV3&> OnDrvPlayerSpawned;
    static inline Signal<Drv_CarControllerV3&> OnDrvAISpawned;

    Signal<Vector3, bool> OnDrvPlayerDisapled;  // the car's position; false for the local player's car, true for others
    Signal<> OnDrvNosStartUse;
    Signal<Vector3> OnDrvNosStopUse;  // the vector is always zero and means nothing
    Signal<> OnDrvStartDrift;
    Signal<float> OnDrvStopDrift;  // points
    Signal<> OnDrvCarStartAir;
    Signal<float, float> OnDrvCarLanding;  // points, seconds
    Signal<bool> OnDrvCarHitMaxspeed;      // true when the car reaches its top speed, false when it gets slower again

    bool IsPlayer = true;  // a person drives it, here or elsewhere
    bool IsLocal = false;  // that person sits here: he feels, hears and counts what the car does
    Ref<Object> FrontLeftWheelTransform, FrontRightWheelTransform, RearLeftWheelTransform, RearRightWheelTransform;
    Ref<WheelController> FrontLeftWheelCollider, FrontRightWheelCollider, RearLeftWheelCollider, RearRightWheelCollider;
    std::vector<Drv_WheelCollider*> allWheelColliders;  // in tree order
    Ref<Object> chassis;                                // holds the visible body

    // The car's parts; most of their values are written by CarValueControl.
    CarEngine Engine;
    CarGrip Grip;
    CarSteering Steering{*this};
    CarBoost Boost{*this};
    CarBalance Balance{*this};
    CarStunts Stunts{*this};
    CarBumper Bumper{*this};
    std::vector<SpecialPerk> CarSpecialPerks;

    Ref<AudioSource> inspCrashAudioSource, inspSkidAudioSource;
    Ref<vexa::CarExhaustSpot> CarExhaustSpot;
    Ref<vexa::TireSoundController> TireSoundController;
    Ref<vexa::EngineSoundController> EngineSoundController;

    float speed() const { return _speed; }  // km/h
    // In the car's own axes, metres a second.
    Vector3 LocalVelocity() const { return _localVelocity; }
    Body& rigid() const { return *_rigid; }
    bool engineRunning() const { return _engineRunning; }
    // How steeply the car drives up or down, in degrees, times the engine's UpHillBoost or DownHillBoost.
    float HillSteep() const { return _hillSteep; }
    Drv_Chassis* ChassisScript() const { return _chassisScript; }
    CenterOfMass* COM() const;

    // Whether driving input counts. Giving control frees a body that was held in place.
    bool canControl() const { return _canControl; }
    void SetCanControl(bool can);
    // A car without control brakes hard. While `RollsOut` is true, such a car follows its steering and brake inputs
    // instead, so that it can roll on behind the finish. SetCanControl(true) ends that.
    bool RollsOut = false;
    // True while the game drives the car. That can also be the player's own car, when he lets it race by itself.
    bool AIController() const { return _aiController; }
    // True lets the game drive the car, and switches AiCarController on. False leaves the car to a person, and switches
    // AiCarController off.
    void SetAIController(bool ai);
    // The component that drives an AI car; Drv_AICarController puts itself here.
    Ref<Component> AiCarController;
    WheelType WheelTypeChoise() const { return _wheelType; }
    void SetWheelTypeChoise(WheelType type);
    Drv_CarInputControls& Inputs() { return _inputs; }

    // Starts the engine, which takes a second.
    void StartEngine();
    void KillOrStartEngine();              // kills it when it runs
    bool IsSkill(SpecialPerk perk) const;  // whether the car has this perk
    // Pushes against the car's motion: an impulse of `strength` times its velocity. The position has no effect.
    void AddSlowDownForce(float strength, Vector3 position);
    float GetOffRoadSlowDownForce() const { return Grip.OffRoadSlowDownForce.At(_speed / Engine.maxspeed); }
    // Tells displays, cameras and sounds that the car is there, and ends the effects of a boost. Called again when
    // there may be displays that haven't heard of the car yet.
    void Announce();
    // Sends OnDrvPlayerDisapled. Called when the car disappears from the road for a moment while its object stays
    // active, as after an explosion.
    void DisableCarManualEvent();
    static constexpr float SharpestSteering = 25;  // degrees: the largest `steering` for ShowDriving
    // Called in each step for a car that another device drives. Turns the wheels and prepares the sound of the engine,
    // but doesn't move the car: the caller does that. `speed` is in metres a second. `steering` is the angle at which
    // the front wheels are shown, in degrees.
    void ShowDriving(float speed, float steering, bool boosting);
    // Shows flames and plays the sound, however much boost the car has left.
    void ShowBoosting(bool boosting);

    int GetSkiddingWheelsCount() const;
    int GetInAirWheelsCount() const;
    const std::vector<FrictionPresetEnum>& GetWheelsFrictionPresetEnums() const;
    std::string GetGroundTireSkidSound(FrictionPresetEnum ground) const;
    // True when at least one wheel touches the ground.
    bool IsGrounded() const;
    // The direction that points straight up from the road under the wheels. While the car is in the air, this is taken
    // from the places where its wheels touched the ground last.
    Vector3 RoadNormal() const;

    void OnCreated() override;
    void OnEnabled() override { Announce(); }
    void OnStart() override;
    void OnFixedStep() override;
    void OnFrame() override;
    void OnDisabled() override;
    void OnCollisionStarted(const Contact& contact) override { Bumper.Hit(contact); }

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
    }

private:
    void Drive();
    void UpdateHillSteep();
    void UpdateSpeed(float kilometresPerHour);
    // The slip of the axle that slips more, as a multiple of the slip that the ground forgives. Above 1 the tyres
    // squeal.
    float SlipOfWorseAxle() const;
    void SquealTyres();
    void PlayEngineSound();
    Routine RunEngineStart();

    mutable std::vector<FrictionPresetEnum> _groundsOfWheels;
    Body* _rigid = nullptr;
    Drv_Chassis* _chassisScript = nullptr;
    mutable Ref<CenterOfMass> _com;
    GroundPatch _ground;  // around the car, for its wheels
    Drv_CarInputControls _inputs;
    WheelType _wheelType = WheelType::RWD;
    Vector3 _localVelocity;
    float _speed = 0;
    float _hillSteep = 0;
    float _heardSlip = 0;  // follows SlipOfWorseAxle with a delay; the sound of squealing tyres depends on it
    bool _aiController = false;
    bool _canControl = false;
    bool _engineRunning = false;
};

}  // namespace vexa
