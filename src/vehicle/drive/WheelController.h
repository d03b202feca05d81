#pragma once

#include <vector>

#include "core/UseEngine.h"
#include "engine/base/Random.h"
#include "engine/physics/GroundPatch.h"
#include "vehicle/drive/FrictionPreset.h"

namespace vexa {

class Drv_WheelCollider;

enum class WheelPlace { FL, FR, RL, RR };
inline constexpr std::string_view WheelPlaceNames[] = {"FL", "FR", "RL", "RR"};
constexpr std::span<const std::string_view> NamesOf(WheelPlace) { return WheelPlaceNames; }
constexpr bool IsFront(WheelPlace place) { return place == WheelPlace::FL || place == WheelPlace::FR; }

// The wheel that a car stands on. In each physics step it feels for the ground with a grid of rays, works out spring,
// damper, tyre and spin, and pushes the car's body.
class WheelController : public Component {
public:
    enum class Side { Left = -1, Center = 0, Right = 1, Auto = 2 };

    struct Wheel {
        float mass = 25;          // kilograms
        float rimOffset = 0;      // metres outwards from the node, where the spring is fixed
        float tireRadius = 0.4f;  // metres
        float width = 0.25f;      // metres
        float rpm = 0;
        Vector3 prevWorldPosition, worldPosition;  // of the hub
        Curve camberCurve{{0, 0}, {1, 0}};         // degrees by spring length; 0 is fully compressed
        float camberAngle = 0;
        float angularVelocity = 0, prevAngularVelocity = 0;  // radians a second
        // The spin with which the wheel would roll without slipping, and its spin beyond that.
        float freeRollingAngularVelocity = 0, residualAngularVelocity = 0;
        float steerAngle = 0;     // degrees
        float rotationAngle = 0;  // degrees, as shown
        Vector3 up = Vector3::Up, forward = Vector3::Forward, right = Vector3::Right;
        Vector3 velocity;  // of the car at the hub
        float tireLoad = 0;
        float motorTorque = 0;
        float brakeTorque = 0;  // never negative
        Ref<Object> visual;
    };

    struct Spring {
        float maxLength = 0.3f;  // metres
        Curve forceCurve{{0, 0}, {1, 1}};
        float maxForce = 22000;  // newtons
        float length = 0, prevLength = 0;
        float compressionPercent = 0;  // in truth a share: 0 extended, 1 fully compressed
        float force = 0;
        float velocity = 0;
        Vector3 targetPoint;  // where its lower end must be for the tyre to touch the ground
        bool bottomedOut = false, overExtended = false;
    };

    struct Damper {
        Curve dampingCurve{{0, 0}, {100, 400}};  // by the speed at which the spring's length changes
        float unitBumpForce = 800;               // factor on the curve, while the spring is pressed
        float unitReboundForce = 1000;           // the same, while it stretches
        float force = 0;
    };

    struct Friction {
        float forceCoefficient = 1;  // factor on what the tyre holds
        float slipCoefficient = 1;   // factor on how much it slips
        float maxForce = 0;          // 0: no limit
        float slip = 0, speed = 0, force = 0;
    };

    struct WheelHit {
        Vector3 groundPoint, normal;
        Vector3 point;                 // above groundPoint, as high as the hub
        Collider* collider = nullptr;  // of the last step only
        float angleForward = 0;        // where on the tyre's circumference, in radians
        float distanceFromTire = 0;
        Vector2 offset;             // sideways and forward from the hub
        float curvatureOffset = 0;  // metres from the axle down to the tyre's edge there
        Vector3 forwardDir, sidewaysDir;
        float forwardSlip = 0, sidewaysSlip = 0;
        float force = 0;
    };

    static constexpr float MAX_WHEELSPINSPEED = 47;  // the most that the shown wheel turns in a step, in degrees

    Wheel wheel;
    Spring spring;
    Damper damper;
    Friction fFriction, sFriction;
    WheelHit wheelHit;
    int scanIgnoreLayer = 20;          // the layer of the car itself, which the rays leave out
    int forwardScanResolution = 8;     // rays in a row from front to back
    int sideToSideScanResolution = 3;  // rays in a row from left to right
    bool singleRay = false;            // one ray in place of the grid
    bool applyForceToOthers = false;   // also pushes back what the wheel stands on
    Side vehicleSide = Side::Auto;
    vexa::WheelPlace wheelPlace = vexa::WheelPlace::FL;
    FrictionPresetEnum activeFrictionPresetEnum = FrictionPresetEnum::TarmacDry;
    const FrictionPreset* activeFrictionPreset = &FrictionPreset::FrictionPresetList()[0];
    float DefaultForwardFriction = 1, BoostForwardFriction = 2;  // forceCoefficient of fFriction without and with boost
    float FakeWheelSteering = 0;                                 // degrees, as shown
    // A wheel is drawn smaller when its spring is pressed by more than the share VisualScaleZone, and smallest when it
    // is pressed by VisualScaleDistanceTreshold more.
    float VisualScaleDistanceTreshold = 0.3f;
    float VisualScaleZone = 0.7f;
    bool IsOffroad = false;
    float BumpyForce = 1000;  // the most that BumpyValue can be for each metre a second
    float BumpyValue = 0;     // newtons with which rough ground pushes the wheel up or down in this step

    // Call after every change of the wheel's size, or of its place on the car.
    void MyStart();
    // The region of the next step's rays, for gathering the ground of all wheels at once.
    Bounds ScanRegion() const;
    // What the rays can find. Never another car: a wheel on top of one would throw both cars into the air.
    LayerMask ScanLayers() const { return RayLayers & ~(1u << scanIgnoreLayer) & ~NoGround(); }
    // Cars, walls and fences: tyres rub along them, but don't roll up them.
    static LayerMask NoGround();
    void MyFixedUpdate(const GroundPatch& ground);
    // Instead of a step, for a car that another device drives: the spring reaches for the ground, but pushes nothing.
    void StandOnGround();
    // Places the visible wheel on the drawn car, with the steering and spring length of the last step.
    void ShowVisual();

    bool isGrounded() const { return _hasHit; }
    // Metres a second along the ground.
    float speed() const { return fFriction.speed; }
    // The contact of the last step; false in the air.
    bool GetGroundHit(WheelHit& hit) const;
    // The place of the hub and the turn of the wheel: steering, camber and spin.
    void GetWorldPose(Vector3& position, Quaternion& rotation) const;
    // The car's velocity at the hub.
    Vector3 pointVelocity() const { return _body->PointVelocity(wheel.worldPosition); }
    // In truth how far the spring is extended: 1 for fully.
    float springCompression() const { return 1 - spring.compressionPercent; }
    // The lower end of the spring.
    Vector3 springTravelPoint() const;
    Body* parentRigidbody() const { return _body; }
    void SetBrakeTorque(float torque);
    // In degrees: one angle for all, one each for a compressed and an extended spring, or a curve between them.
    void SetCamber(float angle) { SetCamber(angle, angle); }
    void SetCamber(float atBump, float atDroop) { SetCamber(Curve{{0, atBump}, {1, atDroop}}); }
    void SetCamber(Curve camber) { wheel.camberCurve = std::move(camber); }
    void SetActiveFrictionPreset(FrictionPresetEnum preset);
    Drv_WheelCollider* Drv_wheelcollider() const;

    void OnCreated() override;

    static void Describe(auto& type) {
        using W = WheelController;
        type.Field("wheelPlace", &W::wheelPlace);
        type.Field("scanIgnoreLayer", &W::scanIgnoreLayer);
        type.Field("forwardScanResolution", &W::forwardScanResolution);
        type.Field("sideToSideScanResolution", &W::sideToSideScanResolution);
        type.Field("singleRay", &W::singleRay);
        type.Field("applyForceToOthers", &W::applyForceToOthers);
    }

private:
    struct Motion;  // the car's body as this step sees it
    // After the car was put somewhere else, where nothing of the old place may act.
    void ForgetOldPlace();
    void ShakeOnRoughGround();
    void HitUpdate(const Motion& car, const GroundPatch& ground);
    void SmoothHit(const Motion& car);
    void SuspensionUpdate(const Motion& car);
    void CalculateWheelDirectionsAndRotations(const Motion& car);
    void WheelUpdate(const Motion& car);
    void FrictionUpdate(const Motion& car);
    void SideFriction(const Motion& car);
    // Returns the brake's force. `peak` is the force that the tyre holds at most. Both are newtons.
    float Spin(float peak, float step);
    void ForwardFriction(float peak, float brake, float smoothedSpeed);
    void UpdateForces(const Motion& car);

    Ref<Body> _parent;
    Body* _body = nullptr;
    mutable Ref<Drv_WheelCollider> _driver;
    Vector3 _lastNode;
    bool _hasNewPlace = false;  // the car was put there just now
    Vector3 _nodePosition;      // on the car
    Quaternion _nodeRotation;
    // For each ray: where it stands under the hub, where it leaves the tyre (the angle on its circumference, and the
    // tyre's height over the axle there), and how long it is in this step.
    std::vector<float> _offsetRight, _offsetForward, _angle, _curvature, _length;
    WheelHit _smoothed;  // the contact of the last step
    Quaternion _steer;
    float _side = 0;  // vehicleSide as a sign
    float _prevSideSpeed = 0;
    float _shownLength = 0;
    bool _hasHit = false, _prevHasHit = false;
    bool _initialized = false;
    Random _random;
};

}  // namespace vexa
