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

    Signal<Vector3, bool> OnDrvPlayerDisapled;  // where; false for the car of the player who sits here
    Signal<> OnDrvNosStartUse;
    Signal<Vector3> OnDrvNosStopUse;  // the vector is always zero and means nothing
    Signal<> OnDrvStartDrift;
    Signal<float> OnDrvStopDrift;  // points
    Signal<> OnDrvCarStartAir;
    Signal<float, float> OnDrvCarLanding;  // points, seconds
    Signal<bool> OnDrvCarHitMaxspeed;      // true when it gets there, false when it falls below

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
    // Degrees of the slope that the car is on, times the engine's factor for the way up or down.
    float HillSteep() const { return _hillSteep; }
    Drv_Chassis* ChassisScript() const { return _chassisScript; }
    CenterOfMass* COM() const;

    // Whether driving input counts. Giving control frees a body that was held in place.
    bool canControl() const { return _canControl; }
    void SetCanControl(bool can);
    // Without control a car brakes hard. One that rolls out is steered and braked by its inputs until it gets control.
    bool RollsOut = false;
    bool AIController() const { return _aiController; }
    // Also switches the car's AI driver on or off, when it has one.
    void SetAIController(bool ai);
    // The component that drives an AI car; Drv_AICarController puts itself here.
    Ref<Component> AiCarController;
    WheelType WheelTypeChoise() const { return _wheelType; }
    void SetWheelTypeChoise(WheelType type);
    Drv_CarInputControls& Inputs() { return _inputs; }

    // Starts the engine, which takes a second.
    void StartEngine();
    void KillOrStartEngine();  // kills it when it runs
    bool IsSkill(SpecialPerk perk) const;
    // Pushes against the car's motion: an impulse of `strength` times its velocity. The position has no effect.
    void AddSlowDownForce(float strength, Vector3 position);
    float GetOffRoadSlowDownForce() const { return Grip.OffRoadSlowDownForce.At(_speed / Engine.maxspeed); }
    // Tells displays, cameras and sounds that the car is there. Call it again for a display that was hidden before.
    void Announce();
    // Sends OnDrvPlayerDisapled for a car that is taken off the road, but not switched off.
    void DisableCarManualEvent();
    static constexpr float SharpestShown = 25;  // degrees that ShowDriving turns the front wheels at most
    // Called in each step, instead of driving, for a car that another device drives: how it looks and sounds. Something
    // else moves its body. `speed` is in metres a second, `steering` in degrees of the shown front wheels.
    void ShowDriving(float speed, float steering, bool boosting);
    // Shows flames and plays the sound, however much boost the car has left.
    void ShowBoosting(bool boosting);

    int GetSkiddingWheelsCount() const;
    int GetInAirWheelsCount() const;
    const std::vector<FrictionPresetEnum>& GetWheelsFrictionPresetEnums() const;
    std::string GetGroundTireSkidSound(FrictionPresetEnum ground) const;
    // Any wheel touches the ground.
    bool IsGrounded() const;
    // The way straight up from the road below the wheels; in the air, from where they last touched it.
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
    // 1 when an axle slides as far as its ground forgives.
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
    float _heardSlip = 0;  // SlipOfWorseAxle, which the squealing tyres follow with a delay
    bool _aiController = false;
    bool _canControl = false;
    bool _engineRunning = false;
};

}  // namespace vexa
