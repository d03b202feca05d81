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

// The wheel that a car stands on. The upper end of its spring is fixed to the car, at the place of this object. The
// lower end carries the hub, the middle of the wheel.
//
// In each physics step the wheel sends a grid of rays down to the ground. The mean of the places that they meet is the
// wheel's contact, a WheelHit. It decides how hard the spring, the damper and the tyre push the car's body.
class WheelController : public Component {
public:
    enum class Side { Left = -1, Center = 0, Right = 1, Auto = 2 };

    struct Wheel {
        float mass = 25;                    // kilograms
        float tireRadius = 0.4f;            // metres
        float width = 0.25f;                // metres
        float rimOffset = 0;                // metres from the spring outwards to the hub
        Curve camberCurve{{0, 0}, {1, 0}};  // from spring.length / spring.maxLength to degrees of camber

        // What the car asks for.
        float motorTorque = 0;  // newton metres
        float brakeTorque = 0;  // newton metres, never negative
        float steerAngle = 0;   // degrees

        Vector3 prevWorldPosition, worldPosition;  // of the hub
        Vector3 velocity;                          // of the car at the hub
        Vector3 up = Vector3::Up, forward = Vector3::Forward, right = Vector3::Right;
        float camberAngle = 0;  // degrees
        float tireLoad = 0;     // newtons with which the tyre is pressed to the ground

        float angularVelocity = 0, prevAngularVelocity = 0;  // radians a second by which it turns
        float freeRollingAngularVelocity = 0;                // radians a second of a wheel that only rolls
        float residualAngularVelocity = 0;                   // by how much the wheel spins faster than it would roll
        float rpm = 0;                                       // turns a minute

        Ref<Object> visual;       // the wheel that is seen
        float rotationAngle = 0;  // degrees that the visible wheel has rolled
    };

    struct Spring {
        float maxLength = 0.3f;            // metres
        float maxForce = 22000;            // newtons
        Curve forceCurve{{0, 0}, {1, 1}};  // from compressionPercent to the share of maxForce

        Vector3 targetPoint;               // where its lower end must be for the tyre to touch the ground
        float length = 0, prevLength = 0;  // metres; less than 0 where the ground presses it beyond its end
        float compressionPercent = 0;      // in truth a share: 0 extended, 1 fully compressed
        float velocity = 0;                // metres a second by which it gets longer
        float force = 0;                   // newtons
        bool bottomedOut = false;          // pressed beyond its end
        bool overExtended = false;         // too short to reach the ground
    };

    // Brakes the spring's movement.
    struct Damper {
        Curve dampingCurve{{0, 0}, {100, 400}};  // by the metres a second at which the spring's length changes
        float unitBumpForce = 800;               // factor on the curve while the spring gets shorter
        float unitReboundForce = 1000;           // factor on the curve while it gets longer
        float force = 0;                         // newtons; negative while the spring gets longer
    };

    // The friction between the tyre and the ground in one direction: forward or sideways.
    struct Friction {
        float forceCoefficient = 1;  // factor on the force that the tyre can hold
        float slipCoefficient = 1;   // factor on `slip`
        float maxForce = 0;          // newtons; 0: no limit
        float speed = 0;             // metres a second over the ground
        float slip = 0;              // 0 while it only rolls
        float force = 0;             // newtons
    };

    // Where the tyre touches the ground.
    struct WheelHit {
        Vector3 groundPoint, normal;      // the place that the tyre touches, and the ground's normal there
        Vector3 forwardDir, sidewaysDir;  // along the ground
        Collider* collider = nullptr;     // touched in the last step; later it may be gone
        Vector3 point;                    // above groundPoint, as high as the hub is when the tyre stands there
        float curvatureOffset = 0;        // metres by which `point` lies above groundPoint
        Vector2 offset;                   // metres from the hub to `point`: to the right, and forward
        float angleForward = 0;           // the place on the tyre's edge, in radians: 0 at its bottom, more in front
        float distanceFromTire = 0;       // metres of air below the tyre; negative when the ground reaches into it
        float forwardSlip = 0, sidewaysSlip = 0;
        float force = 0;  // newtons, the tyre's load
    };

    static constexpr float MAX_WHEELSPINSPEED = 47;  // the most that the visible wheel rolls in a step, in degrees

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
    WheelPlace wheelPlace = WheelPlace::FL;
    FrictionPresetEnum activeFrictionPresetEnum = FrictionPresetEnum::TarmacDry;
    const FrictionPreset* activeFrictionPreset = &FrictionPreset::FrictionPresetList()[0];
    float DefaultForwardFriction = 1, BoostForwardFriction = 2;  // forceCoefficient of fFriction without and with boost
    float FakeWheelSteering = 0;                                 // degrees by which the visible wheel is steered
    // A wheel that is pressed far up is drawn smaller, so that it doesn't stick out of its arch.
    float VisualScaleZone = 0.7f;              // the compressionPercent at which the visible wheel begins to shrink
    float VisualScaleDistanceTreshold = 0.3f;  // by how much compressionPercent then grows until the wheel is smallest
    bool IsOffroad = false;
    float BumpyValue = 0;     // newtons with which rough ground pushes the wheel up or down in this step
    float BumpyForce = 1000;  // the most that BumpyValue can be at a speed of 1 metre a second

    // Call after every change of the wheel's size, or of its place on the car.
    void MyStart();
    // The region of the next step's rays, for gathering the ground of all wheels at once.
    Bounds ScanRegion() const;
    // What the rays can find. Never another car: a wheel on top of one would throw both cars into the air.
    LayerMask ScanLayers() const { return RayLayers & ~(1u << scanIgnoreLayer) & ~NoGround(); }
    // Cars, walls and fences: tyres rub along them, but don't roll up them.
    static LayerMask NoGround();
    void MyFixedUpdate(const GroundPatch& ground);
    // Called instead of MyFixedUpdate for a car that another device drives. The spring reaches down to the ground, but
    // doesn't push the car.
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
    // Sets the same camber for every length of the spring, in degrees.
    void SetCamber(float angle) { SetCamber(angle, angle); }
    // Sets the camber for a compressed and for an extended spring. Between the two it changes evenly.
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
    struct Motion;  // the car as this step finds it
    Motion ReadMotion() const;

    void PlaceRays();
    // Called when the car has been put somewhere else: what the wheel has measured at the old place no longer counts.
    void ForgetOldPlace();

    // The stages of a step.
    void CalculateWheelDirectionsAndRotations(const Motion& car);
    void ShakeOnRoughGround();
    void HitUpdate(const Motion& car, const GroundPatch& ground);  // finds the contact
    void SuspensionUpdate(const Motion& car);                      // presses the spring
    void UpdateDamper();
    void WheelUpdate(const Motion& car);     // moves the hub
    void FrictionUpdate(const Motion& car);  // works out the tyre's forces
    void UpdateForces(const Motion& car);    // pushes the car with all of them

    // Sets the contact to the mean of the places where the rays met the ground. Returns false when the wheel can't
    // reach the ground.
    bool TakeMeanContact(const RayBundle& rays, std::span<const GroundHit> hits, const GroundPatch& ground);
    void SmoothContact(const WheelHit& before, const Motion& car);
    // False in the air, and on ground that is too steep to stand on.
    bool HasFooting(const Motion& car) const;

    // The parts of FrictionUpdate, in their order. Speeds are in metres a second, forces in newtons.
    void MeasureSpeed(const Motion& car);
    void SideFriction(float pace);  // `pace` is the speed forward or back, but never 0
    void SpinUp(float hold);        // `hold` is the greatest force with which the tyre can pull forward or brake
    float BrakeSpin();              // returns the force of the brake
    // `brake` is what BrakeSpin has returned, and `speedBefore` is the wheel's forward speed in the step before.
    void ForwardFriction(float hold, float brake, float speedBefore);
    // The radians a second that one newton at the tyre's edge adds in a second.
    float SpinPerNewton() const { return 1 / (wheel.mass * wheel.tireRadius); }

    // The force with which a kerb pushes the car forward, or back when it is negative. `support` is the force with
    // which the wheel holds the car up.
    float PushOfKerb(float support) const;

    Ref<Body> _bodyRef;     // the car's body; null once that is destroyed
    Body* _body = nullptr;  // what _bodyRef points to, for quick use in each step
    Vector3 _placeOnCar;    // where this object stands, relative to the car
    Quaternion _turnOnCar;  // how this object is turned, relative to the car
    float _side = 0;        // vehicleSide as a number: -1 left, 1 right
    bool _initialized = false;
    mutable Ref<Drv_WheelCollider> _wheelCollider;

    // One value for each ray.
    std::vector<float> _offsetRight, _offsetForward;  // metres from the hub
    std::vector<float> _angle;                        // where the ray comes out of the tyre, as WheelHit::angleForward
    std::vector<float> _edgeBelowHub;  // metres from the height of the hub down to where the ray comes out of the tyre
    std::vector<float> _length;        // metres, in this step
    float _mostRight = 0, _mostForward = 0, _lowestEdge = 0;  // the greatest of these values, without their signs

    bool _hasHit = false, _prevHasHit = false;  // in this step, and in the one before
    Vector3 _lastSpringTop;
    float _prevSideSpeed = 0;
    // Metres from the spring's upper end down to the hub. Less than spring.length when the wheel hops on rough ground.
    float _hubDepth = 0;
    Random _random;
};

}  // namespace vexa
