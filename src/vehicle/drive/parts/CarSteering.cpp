#include "vehicle/drive/parts/CarSteering.h"

#include "vehicle/drive/Drv_CarControllerV3.h"

namespace vexa {

// Steering does two things. It turns the front wheels, which then roll and grip in their new direction. And it turns
// the car's body directly: `yaw` is how fast the body turns, in radians a second. It is above 0 when the car turns
// right.

// How fast `steerAngle` grows back to its usual size after the car has touched a wall, in degrees a second.
static constexpr float GrowingBack = 80;

// Sets `steerAngle`, by which the front wheels turn at full lock. While the car touches a wall, the wheels stay
// straight: if they turned towards the wall, they would keep the car pressed against it.
void CarSteering::UpdateSteerAngle() {
    const Vector3 normal = _car.rigid().ContactNormal();
    const bool touchesWall = normal != Vector3::Zero && std::abs(normal.Y) < 0.5f;
    const float usual = Lerp(_slowSteerAngle, highspeedsteerAngle, _car.speed() / highspeedsteerAngleAtspeed);
    steerAngle = touchesWall ? 0 : std::min(usual, steerAngle + GrowingBack * Time::Delta());
}

void CarSteering::SteeringControl(int skiddingWheels) {
    const float steer = _car.Inputs().Get().SteerInput;
    if (_car.IsGrounded())
        ApplySteering(steer * (1 + WheelsSkiddingTurnSpeed * static_cast<float>(skiddingWheels)));
    else
        LevelInAir(steer);
}

// Degrees. Angles run from 0 to 360, so a car with an angle above 180 leans to the other side.
static constexpr float AIR_CONTROL_HALF = 180;
static constexpr float AIR_AUTOMATIC_CONTROL_SPEED = 3;  // radians a second
// A factor on how fast the driver can turn a car that is in the air. If it were larger, a key that is held during a
// jump would land the car across the road.
static constexpr float AIR_CONTROL_SPEED = 1;

void CarSteering::LevelInAir(float steer) {
    const Quaternion rotation = _car.rigid().StepRotation();
    const Vector3 angles = rotation.EulerAngles();
    const float turningRate = TurningSpeed.At(1);  // as on the road at 150 km/h
    const auto towardsLevel = [](float angle) {
        return angle > AIR_CONTROL_HALF ? AIR_AUTOMATIC_CONTROL_SPEED : -AIR_AUTOMATIC_CONTROL_SPEED;
    };
    Vector3 spin = rotation.Inverse() * _car.rigid().AngularVelocity();  // about the car's own axes
    spin.X = Lerp(spin.X, towardsLevel(angles.X), Time::Delta());
    spin.Y = Lerp(spin.Y, turningRate * steer * AIR_CONTROL_SPEED, Time::Delta());
    spin.Z = Lerp(spin.Z, towardsLevel(angles.Z), Time::Delta());
    _car.rigid().SetAngularVelocity(rotation * spin);
}

void CarSteering::ApplySteering(float input) {
    // `up` is the axis about which the car turns. A rival turns about the road's normal, because it turns very sharply:
    // on a banked road, a sharp turn about the vertical axis would lift it off the road.
    const Vector3 up = _car.IsPlayer ? Vector3::Up : _car.RoadNormal();
    const Vector3 spin = _car.rigid().AngularVelocity();
    const float before = Dot(spin, up);
    float yaw = SteeredYaw(before, input);
    yaw = CatchSlide(yaw);
    yaw = TurnAlongWall(yaw);
    _car.rigid().SetAngularVelocity(spin + up * (yaw - before));
}

float CarSteering::SteeredYaw(float before, float input) const {
    const float rate = TurningRate();
    switch (CarDriving) {
        case DrivingStyle::Arcade:
            return rate * input;
        case DrivingStyle::SemiArcade: {
            const bool mayTurnFaster = input != 0 && rate > std::abs(before);
            constexpr float AddedInStep = 0.6f;  // the share of `rate` that each step adds at full lock
            if (mayTurnFaster) return before + AddedInStep * rate * input;
            const float stiffness = _car.AIController() ? AiSteerEndStiffness : PlayerSteerEndStiffness;
            return Lerp(before, 0.0f, Time::Delta() * stiffness);
        }
        case DrivingStyle::Simulation: {
            const bool mayTurnFaster = input != 0 && std::abs(before) < 1;
            if (mayTurnFaster) return input > 0 ? 1.0f : -1.0f;
            break;
        }
    }
    return before;
}

float CarSteering::TurningRate() const {
    // CurrentAITurningSpeed is a factor, in spite of its name.
    if (!_car.IsPlayer) return AiTurningSpeed * CurrentAITurningSpeed;
    constexpr float EndOfCurve = 150;  // km/h; for faster cars the rate goes on rising
    const float at = _car.speed() / EndOfCurve;
    return at < 1 ? TurningSpeed.At(at) : TurningSpeed.At(1) + (at - 1);
}

static constexpr float TurnsFreely = 15;  // km/h; CatchSlide lets a slower car turn as it likes
// A slide is the angle between the car's nose and the direction in which the car moves, in degrees. Up to FreeSlide the
// car turns as the driver steers. Beyond it the car turns more and more slowly, and at LongestSlide it turns no
// further.
static constexpr float FreeSlide = 25, LongestSlide = 50;
// When a car comes off a wall, the angle between its nose and the wall is limited in the same way. Up to half of
// OffWall the car turns as the driver steers, and at OffWall it turns no further.
static constexpr float OffWall = 40;         // degrees
static constexpr float ComesOffWall = 1.2f;  // seconds after the last touch of a wall in which this limit holds

// Slows the turn of a car whose nose already points far away from the direction in which the car moves, or from the
// wall that it has just left. Otherwise a key that is held for too long, as happens after a wall, would put the car
// across the road.
float CarSteering::CatchSlide(float yaw) const {
    if (_car.speed() < TurnsFreely) return yaw;
    const float side = yaw < 0 ? -1.0f : 1.0f;
    // Degrees by which the nose has turned further to that side than the car goes.
    const Vector3 velocity = _car.LocalVelocity();
    const float slide = std::atan2(-velocity.X * side, std::abs(velocity.Z)) * RadiansToDegrees;
    const float slideExcess = (slide - FreeSlide) / (LongestSlide - FreeSlide);  // 0 at FreeSlide, 1 at LongestSlide
    // Degrees by which the nose has turned away from the wall; 0 when the car is turning towards the wall.
    const Vector3 outOfWall = _car.rigid().StepRotation().Inverse() * _car.Bumper.Wall(ComesOffWall);
    const bool turnsAway = outOfWall.X * side > 0;
    const float fromWall = turnsAway ? std::asin(std::clamp(outOfWall.Z, -1.0f, 1.0f)) * RadiansToDegrees : 0;
    const float wallExcess = 2 * fromWall / OffWall - 1;  // 0 at half of OffWall, 1 at OffWall
    // Up to an excess of 0 the car turns freely, from 1 on it turns no further.
    return yaw * (1 - Clamp01(std::max(slideExcess, wallExcess)));
}

static constexpr float StoppedByWall = 15;  // km/h
static constexpr float TurningOffWall = 4;  // radians a second; the most by which TurnAlongWall turns a car by itself

// Chooses the side to which a car turns when it stands square to a wall. From there, the way to the left is as short as
// the way to the right. The result is above 0 for the right, and below 0 for the left.
static float SideOfSquareCar(const Drv_CarControllerV3& car, float yaw, Vector3 outOfWall) {
    // In a slow car the driver chooses the side by steering.
    const bool isChosen = yaw != 0 && car.speed() < StoppedByWall;
    if (isChosen) return yaw;
    // A faster car, or one that isn't steered, turns to the side to which it moved before it met the wall.
    const Vector3 right = Cross(outOfWall, Vector3::Up);  // as seen by a driver who faces the wall
    return Dot(car.Bumper.Course(), right);
}

// Makes a car that has run into a wall turn until it stands along the wall. Steering alone would press the nose into
// the wall.
float CarSteering::TurnAlongWall(float yaw) const {
    const Vector3 outOfWall = _car.Bumper.Wall();  // zero without a wall
    const Vector3 forward = _car.rigid().StepRotation() * Vector3::Forward;
    const float into = -Dot(outOfWall, forward);  // 0 along the wall, 1 square to it
    if (into < 0.02f) return yaw;
    const Vector3 alongWall = forward + outOfWall * into;
    const float toTurn = SignedAngle(forward, alongWall, Vector3::Up) * DegreesToRadians;
    const bool isSquare = into > 0.9f;
    const float side = isSquare ? SideOfSquareCar(_car, yaw, outOfWall) : toTurn;  // above 0 for the right
    // The car turns by ten times the remaining angle in a second, so that the turn ends softly.
    const float rate = std::clamp(std::abs(toTurn) * 10, 0.0f, TurningOffWall);
    const float away = std::copysign(rate, side);
    const bool steersFaster = yaw * away > 0 && std::abs(yaw) > std::abs(away);  // to the same side
    return steersFaster ? yaw : away;
}

}  // namespace vexa
