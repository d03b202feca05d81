#include "vehicle/drive/parts/CarSteering.h"

#include "vehicle/drive/Drv_CarControllerV3.h"

namespace vexa {

static constexpr float AIR_CONTROL_HALF = 180;           // degrees; a larger angle is nearer to level the other way
static constexpr float AIR_AUTOMATIC_CONTROL_SPEED = 3;  // radians a second
// A factor. With more, a key held in a jump would land the car across the road.
static constexpr float AIR_CONTROL_SPEED = 1;
static constexpr float StoppedByWall = 15;  // km/h
static constexpr float TurningOffWall = 4;  // radians a second
static constexpr float TurningBack = 80;    // degrees a second, of the front wheels after a wall
// Degrees between nose and course: up to the first a car turns freely, at the second no further.
static constexpr float FreeSlide = 25, LongestSlide = 50;
static constexpr float OffWall = 40;         // degrees between nose and wall, at most
static constexpr float ComesOffWall = 1.2f;  // seconds for which OffWall holds after the last touch
static constexpr float TurnsFreely = 15;     // km/h; slower cars may turn round

// Sets how far the front wheels turn at full lock. Turned towards a wall they would hold the car there: the wall
// straightens them.
void CarSteering::UpdateSteerAngle() {
    const Vector3 normal = _car.rigid().ContactNormal();
    const bool touchesWall = normal != Vector3::Zero && std::abs(normal.Y) < 0.5f;
    const float free = Lerp(_slowSteerAngle, highspeedsteerAngle, _car.speed() / highspeedsteerAngleAtspeed);
    steerAngle = touchesWall ? 0 : std::min(free, steerAngle + TurningBack * Time::Delta());
}

void CarSteering::SteeringControl(int skiddingWheels) {
    const float steer = _car.Inputs().Get().SteerInput;
    if (!_car.IsGrounded()) {
        LevelInAir(steer);
        return;
    }
    ApplySteering(steer * (1 + WheelsSkiddingTurnSpeed * static_cast<float>(skiddingWheels)));
}

void CarSteering::LevelInAir(float steer) {
    const Quaternion rotation = _car.rigid().StepRotation();
    const Vector3 angles = rotation.EulerAngles();
    const auto towardsLevel = [](float angle) {
        return angle > AIR_CONTROL_HALF ? AIR_AUTOMATIC_CONTROL_SPEED : -AIR_AUTOMATIC_CONTROL_SPEED;
    };
    Vector3 spin = rotation.Inverse() * _car.rigid().AngularVelocity();
    spin.X = Lerp(spin.X, towardsLevel(angles.X), Time::Delta());
    spin.Y = Lerp(spin.Y, TurningSpeed.At(1) * steer * AIR_CONTROL_SPEED, Time::Delta());
    spin.Z = Lerp(spin.Z, towardsLevel(angles.Z), Time::Delta());
    _car.rigid().SetAngularVelocity(rotation * spin);
}

// Radians a second with the wheel fully turned. Past the end of the curve, at 150 km/h, the rate goes on rising.
float CarSteering::TurningRate() const {
    if (!_car.IsPlayer) return AiTurningSpeed * CurrentAITurningSpeed;
    const float pace = _car.speed() / 150;
    return pace < 1 ? TurningSpeed.At(pace) : TurningSpeed.At(1) + (pace - 1);
}

void CarSteering::ApplySteering(float input) {
    // Rivals turn so sharply that about the world's axis they would lift themselves off a banked road.
    const Vector3 up = _car.IsPlayer ? Vector3::Up : _car.RoadNormal(), spin = _car.rigid().AngularVelocity();
    const float before = Dot(spin, up), rate = TurningRate();
    float yaw = before;
    switch (CarDriving) {
        case DrivingStyle::Arcade:
            yaw = rate * input;
            break;
        case DrivingStyle::SemiArcade:
            if (input != 0 && rate > std::abs(yaw))
                yaw += 0.6f * rate * input;
            else
                yaw = Lerp(yaw, 0.0f,
                           Time::Delta() * (_car.AIController() ? AiSteerEndStiffness : PlayerSteerEndStiffness));
            break;
        case DrivingStyle::Simulation:
            if (input != 0 && std::abs(yaw) < 1) yaw = input > 0 ? 1.0f : -1.0f;
            break;
    }
    _car.rigid().SetAngularVelocity(spin + up * (TurnAlongWall(CatchSlide(yaw)) - before));
}

// A key that is held for too long, as happens after a wall, must not put the car across the road: the further its nose
// is from the way that it goes, or from the wall that it has just left, the less it turns on.
float CarSteering::CatchSlide(float yaw) const {
    if (_car.speed() < TurnsFreely) return yaw;
    const float side = yaw < 0 ? -1.0f : 1.0f;
    const Vector3 velocity = _car.LocalVelocity();
    const float slide = std::atan2(-velocity.X * side, std::abs(velocity.Z)) * RadiansToDegrees;
    const Vector3 wall = _car.rigid().StepRotation().Inverse() * _car.Bumper.Wall(ComesOffWall);
    // Degrees by which the nose points away from the wall, when the car turns away from it.
    const float off = wall.X * side > 0 ? std::asin(std::clamp(wall.Z, -1.0f, 1.0f)) * RadiansToDegrees : 0;
    const float tooFarOff = 2 * off / OffWall - 1;  // above 0 from half of OffWall on
    const float tooFar = std::max((slide - FreeSlide) / (LongestSlide - FreeSlide), tooFarOff);
    return yaw * (1 - Clamp01(tooFar));
}

// Turns the car along a wall: steering alone would set the yaw whatever the body touches, and press the nose into it.
float CarSteering::TurnAlongWall(float yaw) const {
    const Vector3 normal = _car.Bumper.Wall();
    const Vector3 forward = _car.rigid().StepRotation() * Vector3::Forward;
    const float into = -Dot(normal, forward);  // 0 along the wall, 1 square to it
    if (into < 0.02f) return yaw;
    // Radians from the nose to the way along the wall.
    const float off = SignedAngle(forward, forward + normal * into, Vector3::Up) * DegreesToRadians;
    float side = off;
    if (into > 0.9f) {
        // Square to the wall both ways are as near: the driver chooses, or else the car goes on as it came.
        const float came = Dot(_car.Bumper.Course(), Cross(normal, Vector3::Up));
        side = yaw != 0 && _car.speed() < StoppedByWall ? yaw : came;
    }
    // Radians a second: ten times the angle that is left, so that the turn ends softly.
    const float away = std::copysign(std::clamp(std::abs(off) * 10, 0.0f, TurningOffWall), side);
    const bool turnsFaster = yaw * away > 0 && std::abs(yaw) > std::abs(away);  // the same way
    return turnsFaster ? yaw : away;
}

}  // namespace vexa
