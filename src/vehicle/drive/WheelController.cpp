#include "vehicle/drive/WheelController.h"

#include <array>
#include <cmath>

#include "engine/base/Log.h"
#include "engine/base/Require.h"
#include "vehicle/drive/Drv_CarControllerV3.h"
#include "vehicle/drive/SteeredWheel.h"

namespace vexa {

static RegisterComponent<WheelController> registered("WheelController");

// The upper end of the spring is fixed to the car. The lower end carries the hub, the middle of the wheel. In each
// physics step a grid of rays looks for the ground below the tyre, and the mean of what they meet is the contact,
// `wheelHit`.
//
// The contact has two points. The tyre touches the ground at `groundPoint`. `point` lies straight above it, as high as
// the hub must be for the tyre to stand there.

// Cosine between the ground's upward direction and the car's: a wheel doesn't stand on anything steeper.
static constexpr float SteepestGround = 0.1f;

static float SignOf(float value) { return value < 0 ? -1.0f : 1.0f; }

struct WheelController::Motion {
    Vector3 SpringTop;           // the upper end of the spring, in the world
    Vector3 Up, Forward, Right;  // the directions of the wheel while it isn't steered: they turn only with the car
    Vector3 Velocity, Spin;      // of the body: metres and radians a second
    Vector3 Center;              // the body's centre of mass
    bool WasPutElsewhere;        // since the last step

    Vector3 VelocityAt(Vector3 point) const { return Velocity + Cross(Spin, point - Center); }
};

void WheelController::OnCreated() {
    _bodyRef = Owner().GetInParents<Body>();
    _body = _bodyRef;
    _random = Random(Random::Shared().Next());
    if (vehicleSide == Side::Auto && _body)
        vehicleSide = _body->Owner().ToLocal(Owner().Position()).X >= 0 ? Side::Right : Side::Left;
}

void WheelController::MyStart() {
    _body = _bodyRef;  // null if the body has been destroyed since OnCreated
    if (!_body) return;
    const Object& car = _body->Owner();
    _placeOnCar = car.ToLocal(Owner().Position());
    _turnOnCar = car.Rotation().Inverse() * Owner().Rotation();
    _side = static_cast<float>(vehicleSide);
    wheel.up = Owner().Up();
    wheel.forward = Owner().Forward();
    wheel.right = Owner().Right();
    PlaceRays();
    _hubDepth = spring.length = spring.prevLength = 0.7f * spring.maxLength;  // as at rest
    wheel.worldPosition = wheel.prevWorldPosition = Owner().Position() - wheel.up * spring.length;
    _initialized = true;
}

// Without a ray the car would fall through the ground.
static void KeepOneRay(int& resolution, const char* way) {
    if (resolution > 0) return;
    LogError(std::string(way) + " scan resolution must be > 0.");
    resolution = 1;
}

// Spreads rays from edge to edge; a single one stands in the middle.
static float Spread(int index, int count, float edge) {
    return count > 1 ? -edge + 2 * edge / static_cast<float>(count - 1) * static_cast<float>(index) : 0;
}

void WheelController::PlaceRays() {
    KeepOneRay(forwardScanResolution, "Forward");
    KeepOneRay(sideToSideScanResolution, "Side to side");
    _offsetRight.clear();
    _offsetForward.clear();
    _angle.clear();
    _edgeBelowHub.clear();
    const auto addRay = [this](float right, float forward) {
        // The ray comes out of the round tyre at this angle from the tyre's lowest point.
        const float angle = std::asin(std::clamp(forward / (wheel.tireRadius + 1e-6f), -1.0f, 1.0f));
        _offsetRight.push_back(right);
        _offsetForward.push_back(forward);
        _angle.push_back(angle);
        _edgeBelowHub.push_back(std::cos(angle) * wheel.tireRadius);
    };
    if (singleRay) {
        addRay(0, 0);
    } else {
        for (int i = 0; i < sideToSideScanResolution; ++i)
            for (int j = 0; j < forwardScanResolution; ++j)
                addRay(Spread(i, sideToSideScanResolution, wheel.width / 2),
                       Spread(j, forwardScanResolution, wheel.tireRadius));
    }
    const auto mostOf = [](const std::vector<float>& values) {
        float most = 0;
        for (const float value : values) most = std::max(most, std::abs(value));
        return most;
    };
    _mostRight = mostOf(_offsetRight);
    _mostForward = mostOf(_offsetForward);
    _lowestEdge = mostOf(_edgeBelowHub);
    _length.resize(_angle.size());
    Require(_length.size() <= GroundPatch::MostRays, "a wheel has no more rays than a bundle can hold");
}

Bounds WheelController::ScanRegion() const {
    Bounds region;
    if (!_body) return region;
    const Vector3 springTop = _body->StepPosition() + _body->StepRotation() * _placeOnCar;
    const float reach = 2 * wheel.tireRadius + spring.maxLength + wheel.width;
    region.Add(springTop - Vector3::One * reach);
    region.Add(springTop + Vector3::One * reach);
    return region;
}

// For a car that another device drives: its wheels are seen to touch the ground, but push nothing.
void WheelController::StandOnGround() {
    if (!_initialized || !_body) return;
    // The ray is longer than the spring by the tyre's diameter: it begins a radius higher, and the tyre reaches down a
    // radius lower.
    const float diameter = 2 * wheel.tireRadius;
    const Vector3 up = _body->Owner().Up();
    const Vector3 start = _body->Owner().ToWorld(_placeOnCar) + up * wheel.tireRadius;
    const RayHit ground = Physics::Ray(start, -up, diameter + spring.maxLength, ScanLayers());
    _hasHit = static_cast<bool>(ground);
    const float length = ground ? std::clamp(ground.Distance - diameter, 0.0f, spring.maxLength) : spring.maxLength;
    // The wheel follows the ground softly, a part of the way in each call.
    _hubDepth = spring.length = spring.prevLength = Lerp(spring.length, length, 0.3f);
    spring.compressionPercent = (spring.maxLength - spring.length) / spring.maxLength;
}

void WheelController::MyFixedUpdate(const GroundPatch& ground) {
    if (!_initialized || !_body || _body->IsSleeping()) return;
    const Motion car = ReadMotion();
    _lastSpringTop = car.SpringTop;
    if (car.WasPutElsewhere) ForgetOldPlace();
    CalculateWheelDirectionsAndRotations(car);
    ShakeOnRoughGround();
    HitUpdate(car, ground);
    SuspensionUpdate(car);
    UpdateDamper();
    WheelUpdate(car);
    FrictionUpdate(car);
    UpdateForces(car);
    _prevHasHit = _hasHit;
}

WheelController::Motion WheelController::ReadMotion() const {
    const Quaternion rotation = _body->StepRotation() * _turnOnCar;
    Motion car;
    car.SpringTop = _body->StepPosition() + _body->StepRotation() * _placeOnCar;
    car.Up = rotation * Vector3::Up;
    car.Forward = rotation * Vector3::Forward;
    car.Right = rotation * Vector3::Right;
    car.Velocity = _body->Velocity();
    car.Spin = _body->AngularVelocity();
    car.Center = _body->WorldCenterOfMass();
    // Nothing drives half a metre farther than its speed carries it.
    const float farthest = Length(car.Velocity) * Time::FixedStep + 0.5f;
    car.WasPutElsewhere = Distance(car.SpringTop, _lastSpringTop) > farthest;
    return car;
}

void WheelController::ForgetOldPlace() {
    _prevHasHit = false;
    _prevSideSpeed = 0;
    fFriction.speed = 0;
    wheel.angularVelocity = wheel.residualAngularVelocity = 0;
    spring.length = spring.prevLength = 0.9f * spring.maxLength;  // nearly extended, until it finds the new ground
}

void WheelController::CalculateWheelDirectionsAndRotations(const Motion& car) {
    Quaternion turn = Quaternion::AngleAxis(wheel.steerAngle, car.Up);
    if (wheel.camberAngle != 0) turn = turn * Quaternion::AngleAxis(wheel.camberAngle * -_side, car.Forward);
    wheel.up = turn * car.Up;
    wheel.forward = turn * car.Forward;
    wheel.right = turn * car.Right;
}

void WheelController::ShakeOnRoughGround() {
    BumpyValue = 0;
    if (IsOffroad && _prevHasHit && fFriction.speed > 5)
        BumpyValue = _random.Range(-BumpyForce, BumpyForce) * fFriction.speed;
}

void WheelController::HitUpdate(const Motion& car, const GroundPatch& ground) {
    // Each ray begins at the height of the tyre's top. It goes down to the tyre's lower edge, and on as far as the
    // spring can still stretch.
    const float stretch = spring.maxLength - spring.length;
    for (std::size_t i = 0; i < _length.size(); ++i) _length[i] = stretch + wheel.tireRadius + _edgeBelowHub[i];
    const Vector3 hub = car.SpringTop - car.Up * spring.length + wheel.right * (_side * wheel.rimOffset);
    const RayBundle rays{.Origin = hub + wheel.up * wheel.tireRadius,
                         .Right = wheel.right,
                         .Forward = wheel.forward,
                         .Direction = -wheel.up,
                         .OffsetRight = _offsetRight,
                         .OffsetForward = _offsetForward,
                         .Length = _length,
                         .MostRight = _mostRight,
                         .MostForward = _mostForward,
                         .Longest = stretch + wheel.tireRadius + _lowestEdge};
    std::array<GroundHit, GroundPatch::MostRays> space;
    const std::span<GroundHit> hits(space.data(), _length.size());
    ground.Cast(rays, hits);

    const WheelHit before = wheelHit;
    _hasHit = TakeMeanContact(rays, hits, ground);
    if (!_hasHit) return;
    if (_prevHasHit) SmoothContact(before, car);
    wheelHit.groundPoint = wheelHit.point - wheel.up * wheelHit.curvatureOffset;
    wheelHit.forwardDir = Normalized(Cross(wheelHit.normal, -wheel.right));
    wheelHit.sidewaysDir = Cross(wheelHit.normal, wheelHit.forwardDir);
}

bool WheelController::TakeMeanContact(const RayBundle& rays, std::span<const GroundHit> hits,
                                      const GroundPatch& ground) {
    const float stretch = spring.maxLength - spring.length;
    Vector3 toGround, normal;  // toGround leads from the rays' origin to the place that is touched
    Vector2 offset;
    float angle = 0, edgeBelowHub = 0, weights = 0;
    float leastGap = 1e9f;
    int nearestFace = -1;
    for (std::size_t i = 0; i < hits.size(); ++i) {
        const auto [distance, face] = hits[i];
        if (face < 0) continue;
        // Metres between the tyre's edge and the ground; negative where the ground reaches into the tyre.
        const float gap = distance - _edgeBelowHub[i] - wheel.tireRadius;
        if (gap > stretch) continue;  // only by a rounding error: the ray ends where the spring can't stretch further
        if (gap < leastGap) {
            leastGap = gap;
            nearestFace = face;
        }
        // The smaller the gap, the more the ray counts.
        const float depth = wheel.tireRadius - gap;
        const float weight = depth * depth * depth * depth * depth;
        weights += weight;
        toGround += (wheel.right * _offsetRight[i] + wheel.forward * _offsetForward[i] - wheel.up * distance) * weight;
        normal += ground.NormalOf(face) * weight;
        offset += Vector2{_offsetRight[i], _offsetForward[i]} * weight;
        angle += _angle[i] * weight;
        edgeBelowHub += _edgeBelowHub[i] * weight;
    }
    if (nearestFace < 0 || weights == 0) return false;
    wheelHit.curvatureOffset = edgeBelowHub / weights;
    wheelHit.point = rays.Origin + toGround / weights + wheel.up * wheelHit.curvatureOffset;
    wheelHit.normal = Normalized(normal);
    wheelHit.offset = offset / weights;
    wheelHit.angleForward = angle / weights;
    wheelHit.distanceFromTire = leastGap;
    wheelHit.collider = ground.OwnerOf(nearestFace);
    return true;
}

// The rays stand apart, so the contact would jump from one ray to the next. Instead it goes a part of the way in each
// step: the slower the car, the smaller the part.
void WheelController::SmoothContact(const WheelHit& before, const Motion& car) {
    const Vector3 velocity = car.VelocityAt(wheelHit.point);
    const float raysPerMetre = static_cast<float>(forwardScanResolution) / wheel.tireRadius;
    const float part = std::clamp(raysPerMetre * Dot(velocity, velocity) * Time::FixedStep, 0.15f, 1.0f);
    wheelHit.point = Lerp(before.point, wheelHit.point, part);
    wheelHit.normal = Normalized(Lerp(before.normal, wheelHit.normal, part));
    wheelHit.offset = Lerp(before.offset, wheelHit.offset, part);
    wheelHit.angleForward = Lerp(before.angleForward, wheelHit.angleForward, part);
}

bool WheelController::HasFooting(const Motion& car) const {
    return _hasHit && Dot(wheelHit.normal, car.Up) > SteepestGround;
}

void WheelController::SuspensionUpdate(const Motion& car) {
    if (HasFooting(car)) {
        const Vector3 fromSpringToHub = wheel.right * (wheel.rimOffset * _side);
        spring.targetPoint = wheelHit.point - fromSpringToHub;  // `point` is as high as the hub
        // A single ray meets the ground straight under the hub, a grid mostly a little beside it.
        if (!singleRay)
            spring.targetPoint =
                spring.targetPoint - wheel.forward * wheelHit.offset.Y - wheel.right * wheelHit.offset.X;
        spring.length = Dot(car.SpringTop - spring.targetPoint, car.Up);
        spring.bottomedOut = spring.length < 0;
        spring.overExtended = spring.length > spring.maxLength;
        if (spring.overExtended) {
            _hasHit = false;
            spring.length = spring.maxLength;
        }
    } else {
        spring.length = Lerp(spring.length, spring.maxLength, Time::FixedStep * 10);
    }
    // The first length at a new place says nothing about the spring's speed.
    if (car.WasPutElsewhere) spring.prevLength = spring.length;
    spring.velocity = (spring.length - spring.prevLength) / Time::FixedStep;
    spring.prevLength = spring.length;
    spring.compressionPercent = (spring.maxLength - spring.length) / spring.maxLength;
    spring.force = spring.maxForce * spring.forceCurve.At(spring.compressionPercent);
}

void WheelController::UpdateDamper() {
    const float damping = damper.dampingCurve.At(std::abs(spring.velocity));
    if (spring.bottomedOut)
        damper.force = 0;
    else if (spring.velocity > 0)
        damper.force = -damper.unitReboundForce * damping;
    else
        damper.force = damper.unitBumpForce * damping;
}

void WheelController::WheelUpdate(const Motion& car) {
    _hubDepth = spring.length;
    // On rough ground the wheel hops to a random height. BumpyValue is the random number.
    if (IsOffroad && _hasHit && BumpyValue != 0) {
        const float strongest = std::max(1e-3f, BumpyForce * fFriction.speed);
        const float randomShare = std::abs(BumpyValue) / strongest;  // 0 lifts the wheel highest, 1 not at all
        const float depthInHighestHop = 0.5f * spring.length;
        _hubDepth = Lerp(depthInHighestHop, spring.length, randomShare);
    }
    wheel.prevWorldPosition = wheel.worldPosition;
    wheel.worldPosition = car.SpringTop - car.Up * _hubDepth + wheel.right * (_side * wheel.rimOffset);
    wheel.velocity = car.VelocityAt(wheel.worldPosition);
    wheel.camberAngle = wheel.camberCurve.At(spring.length / spring.maxLength);
    wheel.tireLoad = std::max(0.0f, spring.force + damper.force);
    if (_hasHit) wheelHit.force = wheel.tireLoad;
    // The visible wheel rolls twice as fast as the real one, up to a limit.
    const float roll = std::min(2 * wheel.angularVelocity * RadiansToDegrees * Time::FixedStep, MAX_WHEELSPINSPEED);
    wheel.rotationAngle = std::fmod(wheel.rotationAngle, 360.0f) + roll;
}

// The forces of the tyre, from here to ForwardFriction. A tyre holds at most a share of its load. A FrictionPreset
// gives this share for each slip: forwards, the car has one preset for all grounds; sideways, each ground has its own.
//
// Speeds are in metres a second, forces in newtons, torques in newton metres, spin in radians a second. The numbers
// were tuned for cars that forgive, not measured on tyres: `./play --handling` shows what a change does to every car.
static constexpr float LeastPace = 0.25f;  // slips are divided by the speed: a car that stands counts as this fast
static constexpr float LeastForwardSlip = 0.05f;  // a tyre that only rolls must be able to pull, too
static constexpr float TurnedBackBrake = 500;     // newtons, on a wheel whose spin has changed its direction
static constexpr float MostResidualSpin = 500;    // radians a second beyond rolling
static constexpr float RpmOfSpin = 9.55f;         // 60 seconds / 2 pi
// Degrees between where the wheel points and where it moves, for a sideways slip of 1. Tarmac holds best at 22 degrees.
static constexpr float DegreesPerSideSlip = 200;

static void Limit(float& force, float most) {
    if (most > 0) force = std::clamp(force, -most, most);
}

void WheelController::FrictionUpdate(const Motion& car) {
    const float speedBefore = fFriction.speed;
    MeasureSpeed(car);
    const float pace = std::max(std::abs(fFriction.speed), LeastPace);
    SideFriction(pace);

    const float speedOfEdge = wheel.angularVelocity * wheel.tireRadius;
    fFriction.slip = _hasHit ? (speedOfEdge - fFriction.speed) / pace * fFriction.slipCoefficient : 0;
    const float slip = std::clamp(std::abs(fFriction.slip), LeastForwardSlip, 1.0f);
    // The most with which the tyre can pull forward or brake.
    const float hold =
        Drv_wheelcollider()->ForwardFrictionPreset().At(slip) * wheel.tireLoad * fFriction.forceCoefficient;
    SpinUp(hold);
    const float brake = BrakeSpin();
    ForwardFriction(hold, brake, speedBefore);

    Limit(fFriction.force, fFriction.maxForce);
    Limit(sFriction.force, sFriction.maxForce);
    const bool slips = _hasHit && !_body->Kinematic;
    wheelHit.forwardSlip = slips ? fFriction.slip : 0;
    wheelHit.sidewaysSlip = slips ? sFriction.slip : 0;
}

void WheelController::MeasureSpeed(const Motion& car) {
    fFriction.speed = sFriction.speed = 0;
    if (!_hasHit) return;
    const Vector3 velocity = car.VelocityAt(wheelHit.point);
    fFriction.speed = Dot(velocity, wheelHit.forwardDir);
    // The sideways speed is smoothed, most of all in a slow car. Otherwise the tyre would tremble when the car nearly
    // stands.
    const float blend = std::abs(fFriction.speed) * 0.5f / (sFriction.slipCoefficient * sFriction.slipCoefficient);
    sFriction.speed = SmoothStep(_prevSideSpeed, Dot(velocity, wheelHit.sidewaysDir), blend + 0.1f);
    _prevSideSpeed = sFriction.speed;
}

void WheelController::SideFriction(float pace) {
    sFriction.slip = sFriction.force = 0;
    if (!_hasHit) return;
    // A car that stands doesn't slip, although its smoothed sideways speed may not have reached 0 yet.
    if (fFriction.speed != 0) {
        const float degreesOffCourse = std::atan(sFriction.speed / pace) * RadiansToDegrees;
        sFriction.slip = degreesOffCourse / DegreesPerSideSlip * sFriction.slipCoefficient;
    }
    sFriction.force = SignOf(sFriction.slip) * activeFrictionPreset->At(std::abs(sFriction.slip)) * wheel.tireLoad *
                      sFriction.forceCoefficient;
}

// The wheel spins up while the motor pulls harder than the tyre holds, and falls back to rolling otherwise.
void WheelController::SpinUp(float hold) {
    const float motor = wheel.motorTorque / wheel.tireRadius;
    const float excess = std::max(0.0f, std::abs(motor) - hold);
    const float unusedHold = std::max(0.0f, hold - std::abs(motor));
    float& residual = wheel.residualAngularVelocity;
    residual += Time::FixedStep * SignOf(motor) * SpinPerNewton() * (excess - unusedHold);
    residual = motor >= 0 ? std::max(residual, 0.0f) : std::min(residual, 0.0f);
    wheel.freeRollingAngularVelocity = fFriction.speed / wheel.tireRadius;
    wheel.prevAngularVelocity = wheel.angularVelocity;
    wheel.angularVelocity = wheel.freeRollingAngularVelocity + residual;
    residual = std::clamp(residual, -MostResidualSpin, MostResidualSpin);  // the limit counts from the next step on
}

float WheelController::BrakeSpin() {
    float brake = std::abs(wheel.brakeTorque / wheel.tireRadius);
    // A wheel that stood still had no direction, so the car's direction counts.
    const float before = wheel.prevAngularVelocity == 0 ? fFriction.speed : wheel.prevAngularVelocity;
    const bool hasTurnedBack = SignOf(wheel.angularVelocity) != SignOf(before);
    if (hasTurnedBack) {  // the wheel stands still for this step, and brakes the car a little
        brake = TurnedBackBrake;
        wheel.angularVelocity = 0;
    }
    const float slowed =
        wheel.angularVelocity - SignOf(wheel.angularVelocity) * brake * SpinPerNewton() * Time::FixedStep;
    wheel.angularVelocity = wheel.angularVelocity < 0 ? std::min(slowed, 0.0f) : std::max(slowed, 0.0f);
    wheel.rpm = wheel.angularVelocity * RpmOfSpin;
    return brake;
}

void WheelController::ForwardFriction(float hold, float brake, float speedBefore) {
    fFriction.force = 0;
    if (!_hasHit) return;
    // The brake lets go little by little as the car comes to a stand. The speed before this step decides, mixed with a
    // little of the new speed: the cars were tuned with that.
    const float blended = SmoothStep(speedBefore, fFriction.speed, Time::FixedStep);
    const float braking = brake * SignOf(fFriction.speed) * Clamp01(3 * std::abs(blended));
    const float pull = wheel.motorTorque / wheel.tireRadius - braking;
    // The coefficient counts a second time: `hold` has it too, and the cars were tuned with both.
    fFriction.force = std::clamp(pull, -hold, hold) * fFriction.forceCoefficient;
    // A car that brakes and nearly stands is held by one newton for each kilogram. That fades with the last bit of
    // speed, else the wheels would turn the car on the spot.
    const bool nearlyStands = std::abs(fFriction.speed) < 1;
    if (wheel.brakeTorque > 0 && nearlyStands)
        fFriction.force = SignOf(fFriction.force) * _body->Mass * Clamp01(std::abs(fFriction.speed) * 10);
}

void WheelController::UpdateForces(const Motion& car) {
    if (!HasFooting(car)) return;
    // A spring that is pressed to its end can't push harder: a part of the wheel's speed is thrown back.
    if (spring.bottomedOut && spring.velocity < 0)
        _body->PushAt(car.Up * (std::abs(wheel.velocity.Y) / 4), wheel.worldPosition, Push::Velocity);

    const float support = std::max(0.0f, spring.force + damper.force + BumpyValue);
    const Vector3 force =
        wheel.forward * PushOfKerb(support) + wheelHit.normal * support + wheelHit.forwardDir * fFriction.force;
    // The force acts a quarter of the way up from the ground to the hub. Further down, it would make the car nod more
    // when it brakes.
    const Vector3 place = (wheelHit.groundPoint * 3 + spring.targetPoint) / 4;
    _body->PushAt(force, place);

    // Sideways, the tyres push near the height of the car's centre of mass. At the ground, their strong hold would roll
    // a sliding car over.
    static constexpr float SidePushHeight = 0.8f;  // 0: at `place`, 1: as high as the centre
    const Vector3 aside = wheelHit.sidewaysDir * -sFriction.force;
    const float heightOfCenter = Dot(car.Center - place, wheelHit.normal);
    _body->PushAt(aside, place + wheelHit.normal * (heightOfCenter * SidePushHeight));

    if (!applyForceToOthers || !wheelHit.collider) return;
    if (Body* other = wheelHit.collider->AttachedBody()) other->PushAt(-force - aside, place);
}

// A kerb in front of the hub pushes the car back, one behind it pushes the car on. Only a slow car feels it.
float WheelController::PushOfKerb(float support) const {
    static constexpr float FeelsNoKerbs = 8;  // metres a second
    if (std::abs(fFriction.speed) >= FeelsNoKerbs) return 0;
    const Vector3 normal = Normalized(ProjectOnPlane(wheelHit.normal, wheel.right));
    const Vector3 toHub = Normalized(ProjectOnPlane(wheel.worldPosition - wheelHit.groundPoint, wheel.right));
    const float steepness = 1 - std::abs(Dot(normal, toHub));
    return -steepness * support * SignOf(wheelHit.angleForward);
}

void WheelController::ShowVisual() {
    Object* visual = wheel.visual;
    if (!visual || !_body) return;
    // The wheel is never drawn closer to the spring's upper end than this. Otherwise a tyre would come through the
    // bonnet when its spring is pressed hard.
    static constexpr float LeastShown = 0.4f;  // as a share of spring.maxLength; a car at rest has 0.7
    const float depth = std::max(_hubDepth, LeastShown * spring.maxLength);
    // All places are relative to the car, so that the wheel moves as smoothly as the body that is drawn.
    const Vector3 fromSpringTop{_side * wheel.rimOffset, -depth, 0};  // outwards and down to the hub
    Vector3 hub = _placeOnCar + _turnOnCar * fromSpringTop;
    // A steered wheel would stand out of its arch: it is drawn nearer to the car's middle.
    hub.X -= std::copysign(SteeredReach(FakeWheelSteering, wheel.tireRadius, wheel.width), _placeOnCar.X);
    const Quaternion steer = Quaternion::AngleAxis(FakeWheelSteering, Vector3::Up);
    const Quaternion camber = Quaternion::AngleAxis(wheel.camberAngle * -_side, Vector3::Forward);
    const Quaternion roll = Quaternion::AngleAxis(wheel.rotationAngle, Vector3::Right);
    const Object& car = _body->Owner();
    visual->SetPlace(car.ToWorld(hub), car.Rotation() * _turnOnCar * steer * camber * roll);
    // A wheel that is pressed far up would stand out of its arch, too: it is drawn smaller. Lerp takes a `shrink` below
    // 0 as 0.
    const float shrink = (spring.compressionPercent - VisualScaleZone) / VisualScaleDistanceTreshold;
    visual->SetLocalScale(Vector3::One * Lerp(1.0f, 0.9f, shrink));
}

bool WheelController::GetGroundHit(WheelHit& hit) const {
    hit = wheelHit;
    return _hasHit;
}

void WheelController::GetWorldPose(Vector3& position, Quaternion& rotation) const {
    const Quaternion straight = _body->StepRotation() * _turnOnCar;
    const auto turn = [&](float degrees, Vector3 axis) { return Quaternion::AngleAxis(degrees, straight * axis); };
    position = wheel.worldPosition;
    rotation = turn(wheel.steerAngle, Vector3::Up) * turn(wheel.camberAngle * -_side, Vector3::Forward) *
               turn(wheel.rotationAngle, Vector3::Right) * straight;
}

Vector3 WheelController::springTravelPoint() const {
    const Vector3 springTop = _body->StepPosition() + _body->StepRotation() * _placeOnCar;
    return springTop - _body->StepRotation() * _turnOnCar * Vector3{0, spring.length, 0};
}

void WheelController::SetBrakeTorque(float torque) {
    if (torque < 0) Log("Brake torque must be positive and so was set to 0.");
    wheel.brakeTorque = std::max(torque, 0.0f);
}

void WheelController::SetActiveFrictionPreset(FrictionPresetEnum preset) {
    activeFrictionPreset = &FrictionPreset::FrictionPresetList().at(static_cast<std::size_t>(preset));
    activeFrictionPresetEnum = preset;
}

Drv_WheelCollider* WheelController::Drv_wheelcollider() const {
    if (!_wheelCollider) _wheelCollider = Owner().Get<Drv_WheelCollider>();
    return _wheelCollider;
}

LayerMask WheelController::NoGround() {
    static const LayerMask layers = [] {
        LayerMask found = 0;
        for (const char* name : {"PlayerCar", "Opponent1", "Opponent2", "Opponent3", "Opponent4", "Opponent5",
                                 "Opponent6", "GhostCar", "LevelObjectCollider"})
            found |= 1u << Physics::Layer(name);
        return found;
    }();
    return layers;
}

}  // namespace vexa
