#include "vehicle/drive/WheelController.h"

#include <array>
#include <cmath>

#include "engine/base/Log.h"
#include "engine/base/Require.h"
#include "vehicle/drive/Drv_CarControllerV3.h"
#include "vehicle/drive/SteeredWheel.h"

namespace vexa {

static RegisterComponent<WheelController> registered("WheelController");

// The height at which tyres push a car aside, as a share of the way from the road up to its centre of mass. Tyres hold
// with several times the car's weight: at the ground, that would roll it over when it slides or another car pushes it.
static constexpr float SidePushHeight = 0.8f;

// Cosine between the ground's upward direction and the car's: a wheel doesn't stand on anything steeper.
static constexpr float SteepestGround = 0.1f;

static float SignOf(float value) { return value < 0 ? -1.0f : 1.0f; }

struct WheelController::Motion {
    Vector3 Node;  // where the spring is fixed
    Quaternion Rotation;
    Vector3 Up, Forward, Right;
    Vector3 Velocity, Spin, Center;
    float Step;

    Vector3 VelocityAt(Vector3 point) const { return Velocity + Cross(Spin, point - Center); }
};

void WheelController::OnCreated() {
    _parent = Owner().GetInParents<Body>();
    _body = _parent;
    _random = Random(Random::Shared().Next());
    if (vehicleSide == Side::Auto && _body)
        vehicleSide = _body->Owner().ToLocal(Owner().Position()).X >= 0 ? Side::Right : Side::Left;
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

void WheelController::MyStart() {
    _body = _parent;  // null when the body is gone by now
    if (!_body) return;
    const Object& car = _body->Owner();
    _nodePosition = car.ToLocal(Owner().Position());
    _nodeRotation = car.Rotation().Inverse() * Owner().Rotation();
    _side = static_cast<float>(vehicleSide);
    wheel.up = Owner().Up();
    wheel.forward = Owner().Forward();
    wheel.right = Owner().Right();

    KeepOneRay(forwardScanResolution, "Forward");
    KeepOneRay(sideToSideScanResolution, "Side to side");
    _offsetRight.clear();
    _offsetForward.clear();
    _angle.clear();
    _curvature.clear();
    const auto addRay = [this](float right, float forward) {
        const float angle = std::asin(std::clamp(forward / (wheel.tireRadius + 1e-6f), -1.0f, 1.0f));
        _offsetRight.push_back(right);
        _offsetForward.push_back(forward);
        _angle.push_back(angle);
        _curvature.push_back(std::cos(angle) * wheel.tireRadius);
    };
    if (singleRay) {
        addRay(0, 0);
    } else {
        for (int i = 0; i < sideToSideScanResolution; ++i)
            for (int j = 0; j < forwardScanResolution; ++j)
                addRay(Spread(i, sideToSideScanResolution, wheel.width / 2),
                       Spread(j, forwardScanResolution, wheel.tireRadius));
    }
    _length.resize(_angle.size());
    Require(_length.size() <= GroundPatch::MostRays, "a wheel has no more rays than a bundle can hold");

    _shownLength = spring.length = spring.prevLength = 0.7f * spring.maxLength;  // as at rest
    wheel.worldPosition = wheel.prevWorldPosition = Owner().Position() - wheel.up * spring.length;
    _initialized = true;
}

Bounds WheelController::ScanRegion() const {
    Bounds region;
    if (!_body) return region;
    const Vector3 node = _body->StepPosition() + _body->StepRotation() * _nodePosition;
    const float reach = 2 * wheel.tireRadius + spring.maxLength + wheel.width;
    region.Add(node - Vector3::One * reach);
    region.Add(node + Vector3::One * reach);
    return region;
}

void WheelController::MyFixedUpdate(const GroundPatch& ground) {
    if (!_initialized || !_body || _body->IsSleeping()) return;
    Motion car;
    car.Rotation = _body->StepRotation() * _nodeRotation;
    car.Node = _body->StepPosition() + _body->StepRotation() * _nodePosition;
    car.Up = car.Rotation * Vector3::Up;
    car.Forward = car.Rotation * Vector3::Forward;
    car.Right = car.Rotation * Vector3::Right;
    car.Velocity = _body->Velocity();
    car.Spin = _body->AngularVelocity();
    car.Center = _body->WorldCenterOfMass();
    car.Step = Time::FixedStep;

    const bool wasPutElsewhere = Distance(car.Node, _lastNode) > Length(car.Velocity) * car.Step + 0.5f;
    if (wasPutElsewhere) ForgetOldPlace();
    _lastNode = car.Node;
    CalculateWheelDirectionsAndRotations(car);
    ShakeOnRoughGround();
    HitUpdate(car, ground);
    SuspensionUpdate(car);
    WheelUpdate(car);
    FrictionUpdate(car);
    UpdateForces(car);
    _prevHasHit = _hasHit;
}

void WheelController::StandOnGround() {
    if (!_initialized || !_body) return;
    const Vector3 up = _body->Owner().Up();
    const Vector3 top = _body->Owner().ToWorld(_nodePosition) + up * wheel.tireRadius;
    const float diameter = 2 * wheel.tireRadius;
    const RayHit ground = Physics::Ray(top, -up, diameter + spring.maxLength, ScanLayers());
    _hasHit = static_cast<bool>(ground);
    const float length = ground ? std::clamp(ground.Distance - diameter, 0.0f, spring.maxLength) : spring.maxLength;
    // The wheel follows the ground softly, a part of the way in each call.
    _shownLength = spring.length = spring.prevLength = Lerp(spring.length, length, 0.3f);
    spring.compressionPercent = (spring.maxLength - spring.length) / spring.maxLength;
}

void WheelController::ForgetOldPlace() {
    _prevHasHit = false;
    _prevSideSpeed = 0;
    fFriction.speed = 0;
    wheel.angularVelocity = wheel.residualAngularVelocity = 0;
    spring.length = spring.prevLength = 0.9f * spring.maxLength;  // nearly extended, until it finds the new ground
    _hasNewPlace = true;
}

void WheelController::ShakeOnRoughGround() {
    BumpyValue = 0;
    if (IsOffroad && _prevHasHit && fFriction.speed > 5)
        BumpyValue = _random.Range(-BumpyForce, BumpyForce) * fFriction.speed;
}

void WheelController::HitUpdate(const Motion& car, const GroundPatch& ground) {
    const float travel = spring.maxLength - spring.length;  // how much further the spring can reach
    const float rayLength = travel + wheel.tireRadius;
    for (std::size_t i = 0; i < _length.size(); ++i) _length[i] = rayLength + _curvature[i];

    // The rays start at the top of the tyre.
    const Vector3 hub = car.Node - car.Up * spring.length + wheel.right * (_side * wheel.rimOffset);
    const RayBundle rays{hub + wheel.up * wheel.tireRadius,
                         wheel.right,
                         wheel.forward,
                         -wheel.up,
                         _offsetRight,
                         _offsetForward,
                         _length};
    std::array<GroundHit, GroundPatch::MostRays> hits;
    const std::span<GroundHit> found(hits.data(), _length.size());
    ground.Cast(rays, found);

    // The contact is the mean of what the rays met. The deeper a ray reaches into the tyre, the more it counts.
    struct Sum {
        float Weight = 0, Nearest = 1e9f;
        int NearestFace = -1;
        Vector3 Point, Normal;
        Vector2 Offset;
        float Angle = 0, Curvature = 0;
    } sum;
    for (std::size_t i = 0; i < found.size(); ++i) {
        if (found[i].Face < 0) continue;
        // How far below the tyre the ground lies there; less than 0 where it reaches into the tyre.
        const float fromTire = found[i].Distance - _curvature[i] - wheel.tireRadius;
        if (fromTire > travel) continue;
        if (fromTire < sum.Nearest) {
            sum.Nearest = fromTire;
            sum.NearestFace = found[i].Face;
        }
        const float depth = wheel.tireRadius - fromTire;
        const float weight = depth * depth * depth * depth * depth;
        sum.Weight += weight;
        sum.Point +=
            (wheel.right * _offsetRight[i] + wheel.forward * _offsetForward[i] - wheel.up * found[i].Distance) * weight;
        sum.Normal += ground.NormalOf(found[i].Face) * weight;
        sum.Offset += Vector2{_offsetRight[i], _offsetForward[i]} * weight;
        sum.Angle += _angle[i] * weight;
        sum.Curvature += _curvature[i] * weight;
    }
    _hasHit = sum.NearestFace >= 0 && sum.Weight != 0;
    if (!_hasHit) return;

    // `point` lies straight above the spot where the tyre touches the ground, as high as the hub of a tyre that stands
    // there.
    wheelHit.curvatureOffset = sum.Curvature / sum.Weight;
    wheelHit.point = rays.Origin + sum.Point / sum.Weight + wheel.up * wheelHit.curvatureOffset;
    wheelHit.normal = Normalized(sum.Normal);
    wheelHit.offset = sum.Offset / sum.Weight;
    wheelHit.angleForward = sum.Angle / sum.Weight;
    wheelHit.distanceFromTire = sum.Nearest;
    wheelHit.collider = ground.OwnerOf(sum.NearestFace);
    SmoothHit(car);
    wheelHit.groundPoint = wheelHit.point - wheel.up * wheelHit.curvatureOffset;
    wheelHit.forwardDir = Normalized(Cross(wheelHit.normal, -wheel.right));
    wheelHit.sidewaysDir = Cross(wheelHit.normal, wheelHit.forwardDir);
}

// The slower the tyre rolls, the more slowly its contact moves on: else it would jump from ray to ray.
void WheelController::SmoothHit(const Motion& car) {
    if (_prevHasHit) {
        const Vector3 velocity = car.VelocityAt(wheelHit.point);
        const float blend = std::clamp(
            static_cast<float>(forwardScanResolution) / wheel.tireRadius * Dot(velocity, velocity) * car.Step, 0.15f,
            1.0f);
        wheelHit.point = Lerp(_smoothed.point, wheelHit.point, blend);
        wheelHit.normal = Normalized(Lerp(_smoothed.normal, wheelHit.normal, blend));
        wheelHit.offset = Lerp(_smoothed.offset, wheelHit.offset, blend);
        wheelHit.angleForward = Lerp(_smoothed.angleForward, wheelHit.angleForward, blend);
    }
    _smoothed = wheelHit;
}

void WheelController::SuspensionUpdate(const Motion& car) {
    if (_hasHit && Dot(wheelHit.normal, car.Up) > SteepestGround) {
        spring.overExtended = spring.bottomedOut = false;
        spring.targetPoint = wheelHit.point - wheel.right * (wheel.rimOffset * _side);
        if (!singleRay)
            spring.targetPoint =
                spring.targetPoint - wheel.forward * wheelHit.offset.Y - wheel.right * wheelHit.offset.X;
        spring.length = Dot(car.Node - spring.targetPoint, car.Up);
        if (spring.length < 0) {
            spring.bottomedOut = true;
        } else if (spring.length > spring.maxLength) {
            _hasHit = false;
            spring.length = spring.maxLength;
            spring.overExtended = true;
        }
    } else {
        spring.length = Lerp(spring.length, spring.maxLength, car.Step * 10);
    }
    // The first length at a new place says nothing about the spring's speed.
    if (std::exchange(_hasNewPlace, false)) spring.prevLength = spring.length;
    spring.velocity = (spring.length - spring.prevLength) / car.Step;
    spring.compressionPercent = (spring.maxLength - spring.length) / spring.maxLength;
    spring.force = spring.maxForce * spring.forceCurve.At(spring.compressionPercent);
    if (spring.bottomedOut)
        damper.force = 0;
    else if (spring.length > spring.prevLength)
        damper.force = -damper.unitReboundForce * damper.dampingCurve.At(std::abs(spring.velocity));
    else
        damper.force = damper.unitBumpForce * damper.dampingCurve.At(std::abs(spring.velocity));
    spring.prevLength = spring.length;
}

void WheelController::CalculateWheelDirectionsAndRotations(const Motion& car) {
    _steer = Quaternion::AngleAxis(wheel.steerAngle, car.Up);
    Quaternion turn = _steer;
    if (wheel.camberAngle != 0) turn = _steer * Quaternion::AngleAxis(wheel.camberAngle * -_side, car.Forward);
    wheel.up = turn * car.Up;
    wheel.forward = turn * car.Forward;
    wheel.right = turn * car.Right;
}

void WheelController::WheelUpdate(const Motion& car) {
    wheel.prevWorldPosition = wheel.worldPosition;
    _shownLength = spring.length;
    // On rough ground the shown wheel hops.
    if (IsOffroad && _hasHit && BumpyValue != 0)
        _shownLength = Lerp(0.5f * spring.length, spring.length,
                            std::abs(BumpyValue) / std::max(1e-3f, BumpyForce * fFriction.speed));
    wheel.worldPosition = car.Node - car.Up * _shownLength + wheel.right * (_side * wheel.rimOffset);
    wheel.velocity = car.VelocityAt(wheel.worldPosition);
    wheel.camberAngle = wheel.camberCurve.At(spring.length / spring.maxLength);
    wheel.tireLoad = std::max(0.0f, spring.force + damper.force);
    if (_hasHit) wheelHit.force = wheel.tireLoad;
    // The visible wheel turns twice as fast as the real one, up to a limit.
    const float spin = std::min(2 * wheel.angularVelocity * RadiansToDegrees * car.Step, MAX_WHEELSPINSPEED);
    wheel.rotationAngle = std::fmod(wheel.rotationAngle, 360.0f) + spin;
}

// The tyre's model, up to UpdateForces. It holds the road with a share of its load that follows from its slip by
// Pacejka's formula (FrictionPreset); what the motor pulls beyond that spins the wheel up. Speeds are in metres a
// second, forces in newtons, torques in newton metres, spin in radians a second. The load comes from the spring, the
// presets and coefficients from the car's file. The numbers here were tuned for cars that forgive, not measured on
// tyres: `./play --handling` shows what a change of one does to every car.
static constexpr float LeastPace = 0.25f;   // m/s; slips divide by it, and a car that stands has no speed
static constexpr float FullSideSlip = 200;  // degrees off the course that make a slip of 1; dry tarmac holds best at 22
static constexpr float LeastForwardSlip = 0.05f;  // a tyre that only rolls must be able to pull, too
static constexpr float TurnedBackBrake = 500;     // N, on a wheel whose spin has changed its direction
static constexpr float MostResidualSpin = 500;    // rad/s beyond rolling
static constexpr float RpmOfSpin = 9.55f;         // 60 seconds / 2 pi

void WheelController::FrictionUpdate(const Motion& car) {
    const float speedBefore = fFriction.speed;
    SideFriction(car);
    const float pace = std::max(std::abs(fFriction.speed), LeastPace);
    fFriction.slip =
        _hasHit ? (wheel.angularVelocity * wheel.tireRadius - fFriction.speed) / pace * fFriction.slipCoefficient : 0;
    const float slip = std::clamp(std::abs(fFriction.slip), LeastForwardSlip, 1.0f);
    const float peak =
        Drv_wheelcollider()->ForwardFrictionPreset().At(slip) * wheel.tireLoad * fFriction.forceCoefficient;
    const float brake = Spin(peak, car.Step);
    // The blend stays close to the speed before: a step is only 0.02.
    ForwardFriction(peak, brake, SmoothStep(speedBefore, fFriction.speed, car.Step));
    if (fFriction.maxForce > 0) fFriction.force = std::clamp(fFriction.force, -fFriction.maxForce, fFriction.maxForce);
    if (sFriction.maxForce > 0) sFriction.force = std::clamp(sFriction.force, -sFriction.maxForce, sFriction.maxForce);
    const bool slips = _hasHit && !_body->Kinematic;
    wheelHit.forwardSlip = slips ? fFriction.slip : 0;
    wheelHit.sidewaysSlip = slips ? sFriction.slip : 0;
}

// Also measures the tyre's speed over the ground, forward and sideways.
void WheelController::SideFriction(const Motion& car) {
    fFriction.speed = sFriction.speed = sFriction.slip = sFriction.force = 0;
    if (!_hasHit) return;
    const Vector3 velocity = car.VelocityAt(wheelHit.point);
    fFriction.speed = Dot(velocity, wheelHit.forwardDir);
    const float pace = std::max(std::abs(fFriction.speed), LeastPace);
    // The slower the car, the longer a tyre takes to follow: it would tremble where it nearly stands.
    const float blend = std::abs(fFriction.speed) * 0.5f / (sFriction.slipCoefficient * sFriction.slipCoefficient);
    sFriction.speed = SmoothStep(_prevSideSpeed, Dot(velocity, wheelHit.sidewaysDir), blend + 0.1f);
    _prevSideSpeed = sFriction.speed;
    if (fFriction.speed != 0)
        sFriction.slip =
            std::atan(sFriction.speed / pace) * RadiansToDegrees / FullSideSlip * sFriction.slipCoefficient;
    sFriction.force = SignOf(sFriction.slip) * activeFrictionPreset->At(std::abs(sFriction.slip)) * wheel.tireLoad *
                      sFriction.forceCoefficient;
}

// The wheel spins up while the motor pulls harder than the tyre holds, and falls back to rolling otherwise. Returns the
// force of its brake.
float WheelController::Spin(float peak, float step) {
    const float radius = wheel.tireRadius;
    const float perInertia = 1 / (wheel.mass * radius);  // radius over inertia
    const float motor = wheel.motorTorque / radius;
    const float remaining = std::max(0.0f, peak - std::abs(motor));
    const float excess = std::max(0.0f, std::abs(motor) - peak);
    float& residual = wheel.residualAngularVelocity;
    residual += step * SignOf(motor) * perInertia * (excess - remaining);
    residual = motor >= 0 ? std::max(residual, 0.0f) : std::min(residual, 0.0f);
    wheel.freeRollingAngularVelocity = fFriction.speed / radius;
    wheel.prevAngularVelocity = wheel.angularVelocity;
    wheel.angularVelocity = wheel.freeRollingAngularVelocity + residual;

    float brake = std::abs(wheel.brakeTorque / radius);
    // A wheel that stood has no direction of its own: the car's counts.
    const float before = wheel.prevAngularVelocity == 0 ? fFriction.speed : wheel.prevAngularVelocity;
    if (SignOf(wheel.angularVelocity) != SignOf(before)) {
        brake = TurnedBackBrake;
        wheel.angularVelocity = 0;
    }
    const float slowed = wheel.angularVelocity - SignOf(wheel.angularVelocity) * brake * perInertia * step;
    wheel.angularVelocity = wheel.angularVelocity < 0 ? std::min(slowed, 0.0f) : std::max(slowed, 0.0f);
    residual = std::clamp(residual, -MostResidualSpin, MostResidualSpin);
    wheel.rpm = wheel.angularVelocity * RpmOfSpin;
    return brake;
}

void WheelController::ForwardFriction(float peak, float brake, float smoothedSpeed) {
    fFriction.force = 0;
    if (!_hasHit) return;
    // The brake lets go little by little as the car comes to a stand.
    const float braking = brake * SignOf(fFriction.speed) * Clamp01(3 * std::abs(smoothedSpeed));
    // The coefficient counts a second time: `peak` has it too, and the cars were tuned with both.
    fFriction.force =
        std::clamp(wheel.motorTorque / wheel.tireRadius - braking, -peak, peak) * fFriction.forceCoefficient;
    // Holds a car that stands, by one newton for each kilogram. It fades with the last bit of speed, else the wheels
    // would turn it on the spot.
    if (wheel.brakeTorque > 0 && std::abs(fFriction.speed) < 1)
        fFriction.force = SignOf(fFriction.force) * _body->Mass * Clamp01(std::abs(fFriction.speed) * 10);
}

void WheelController::UpdateForces(const Motion& car) {
    if (!_hasHit || Dot(wheelHit.normal, car.Up) <= SteepestGround) return;
    const float support = std::max(0.0f, spring.force + damper.force + BumpyValue);
    // A spring that is pressed to its end can't push harder: a part of the wheel's speed is thrown back.
    if (spring.bottomedOut && spring.velocity < 0)
        _body->PushAt(car.Up * (std::abs(wheel.velocity.Y) / 4), wheel.worldPosition, Push::Velocity);

    // A kerb ahead of the axle pushes back, one behind it pushes on. Only a slow car feels it.
    static constexpr float FeelsKerbs = 8;  // m/s
    float obstacle = 0;
    if (std::abs(fFriction.speed) < FeelsKerbs) {
        const Vector3 normal = Normalized(ProjectOnPlane(wheelHit.normal, wheel.right));
        const Vector3 toHub = Normalized(ProjectOnPlane(wheel.worldPosition - wheelHit.groundPoint, wheel.right));
        obstacle = -(1 - std::abs(Dot(normal, toHub))) * support * SignOf(wheelHit.angleForward);
    }
    const Vector3 force = wheel.forward * obstacle + wheelHit.normal * support + wheelHit.forwardDir * fFriction.force;
    const Vector3 aside = wheelHit.sidewaysDir * -sFriction.force;
    // A quarter of the way up from the ground to the hub: pushed lower, the car would nod more as it brakes.
    const Vector3 at = (wheelHit.groundPoint * 3 + spring.targetPoint) / 4;
    _body->PushAt(force, at);
    // The push acts straight above the contact, not along the car's own axis: on a leaning car that point would lie
    // lower, and tip it over.
    _body->PushAt(aside, at + wheelHit.normal * (Dot(car.Center - at, wheelHit.normal) * SidePushHeight));
    if (applyForceToOthers && wheelHit.collider)
        if (Body* other = wheelHit.collider->AttachedBody()) other->PushAt(-force - aside, at);
}

static constexpr float LeastShownLength = 0.4f;  // of spring.maxLength; at rest it is 0.7

void WheelController::ShowVisual() {
    Object* visual = wheel.visual;
    if (!visual || !_body) return;
    // Relative to the car, so that it moves as smoothly as the body that is drawn.
    const Object& car = _body->Owner();
    const Quaternion steer = Quaternion::AngleAxis(FakeWheelSteering, Vector3::Up);
    const Quaternion camber = Quaternion::AngleAxis(wheel.camberAngle * -_side, Vector3::Forward);
    const Quaternion spin = Quaternion::AngleAxis(wheel.rotationAngle, Vector3::Right);
    // A spring that is pressed harder would lift the tyre through the bonnet.
    const float length = std::max(_shownLength, LeastShownLength * spring.maxLength);
    Vector3 hub = _nodePosition - _nodeRotation * Vector3{-_side * wheel.rimOffset, length, 0};
    // A steered or lifted wheel would stand out of its arch: it is drawn farther in, or smaller.
    hub.X -= std::copysign(SteeredReach(FakeWheelSteering, wheel.tireRadius, wheel.width), _nodePosition.X);
    visual->SetPlace(car.ToWorld(hub), car.Rotation() * _nodeRotation * steer * camber * spin);
    const float shrink = (spring.compressionPercent - VisualScaleZone) / VisualScaleDistanceTreshold;
    visual->SetLocalScale(Vector3::One * Lerp(1.0f, 0.9f, shrink));
}

bool WheelController::GetGroundHit(WheelHit& hit) const {
    hit = wheelHit;
    return _hasHit;
}

void WheelController::GetWorldPose(Vector3& position, Quaternion& rotation) const {
    const Quaternion node = _body->StepRotation() * _nodeRotation;
    const Quaternion camber = Quaternion::AngleAxis(wheel.camberAngle * -_side, node * Vector3::Forward);
    position = wheel.worldPosition;
    rotation = _steer * camber * Quaternion::AngleAxis(wheel.rotationAngle, node * Vector3::Right) * node;
}

Vector3 WheelController::springTravelPoint() const {
    const Vector3 node = _body->StepPosition() + _body->StepRotation() * _nodePosition;
    return node - _body->StepRotation() * _nodeRotation * Vector3{0, spring.length, 0};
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
    if (!_driver) _driver = Owner().Get<Drv_WheelCollider>();
    return _driver;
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
