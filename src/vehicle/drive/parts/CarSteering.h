#pragma once

#include <span>
#include <string_view>

#include "core/UseEngine.h"
#include "engine/base/Curve.h"

namespace vexa {

class Drv_CarControllerV3;

enum class DrivingStyle { Arcade, SemiArcade, Simulation };
inline constexpr std::string_view DrivingStyleNames[] = {"Arcade", "SemiArcade", "Simulation"};
constexpr std::span<const std::string_view> NamesOf(DrivingStyle) { return DrivingStyleNames; }

// How a car turns: on the road, along walls and in the air.
class CarSteering {
public:
    explicit CarSteering(Drv_CarControllerV3& car) : _car(car) {}

    float steerAngle = 40;                   // degrees of the front wheels at full lock, at the present speed
    float highspeedsteerAngle = 15;          // degrees at full lock, at highspeedsteerAngleAtspeed
    float highspeedsteerAngleAtspeed = 100;  // km/h
    // How fast the body of a person's car turns at full lock, in radians a second. The curve goes by the car's speed: 0
    // is a standing car, 1 is 150 km/h.
    Curve TurningSpeed;
    float AiTurningSpeed = 2.5f;      // how fast a rival's body turns at full lock, in radians a second
    float CurrentAITurningSpeed = 1;  // factor on AiTurningSpeed
    // How quickly a SemiArcade car stops turning when nobody steers.
    float PlayerSteerEndStiffness = 5, AiSteerEndStiffness = 5;
    float WheelsSkiddingTurnSpeed = 0.1f;  // share by which a skidding wheel makes the car turn more
    DrivingStyle CarDriving = DrivingStyle::Arcade;

    // Turns the body as the driver steers; each skidding wheel makes it turn more.
    void SteeringControl(int skiddingWheels);
    // The faster the car, the less the wheels turn.
    void UpdateSteerAngle();

private:
    void LevelInAir(float steer);
    void ApplySteering(float input);
    // These handle `yaw`: how fast the body turns, in radians a second. Above 0 it turns to the right.
    float SteeredYaw(float before, float input) const;
    float TurningRate() const;          // the yaw at full lock
    float CatchSlide(float yaw) const;  // less than `yaw` when the car is about to stand across the road
    float TurnAlongWall(float yaw) const;

    Drv_CarControllerV3& _car;
    float _slowSteerAngle = steerAngle;  // degrees at full lock, of a car that hardly moves
};

}  // namespace vexa
