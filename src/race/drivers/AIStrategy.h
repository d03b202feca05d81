#pragma once

#include "core/UseEngine.h"
#include "engine/physics/Physics.h"

namespace vexa {

class Drv_AICarController;

// How an opponent of the player drives: how he keeps clear of what is near, and how hard he races. Several drivers
// share one strategy.
struct AIStrategy {
    std::string Name;

    // The driver looks along six short lines. There are three pairs, each with a line to the left and one to the right:
    // the tight pair nearly straight ahead, the wide one, and the side pair. He steers away from what a line meets.
    int wideRayLength = 20;  // metres
    int tightRayLength = 20;
    int sideRayLength = 3;
    float wideAngle = 25;  // degrees between a line and straight ahead
    float tightAngle = 7;
    float sideAngle = 90;
    // How far he steers away from something that is very close. The farther away it is, the less he steers. 1 is full
    // lock.
    float WideMaxSteeringInput = 0.5f;
    float TightMaxSteeringInput = 1;
    float SideMaxSteeringInput = 1;
    float rayYoffset = 2;        // metres above the car's middle, where the lines begin
    float rayZoffset = 0;        // the lines begin 1 + rayZoffset metres ahead of the car's middle
    bool avoidPlayerCar = true;  // false: he doesn't steer away from the player
    bool avoidOtherAIs = true;   // false: he doesn't steer away from the player's other opponents
    bool useRaycastAll = false;  // true: he also sees what is behind a car that he doesn't avoid
    bool drawRays = true;        // the lines are drawn on the screen when a developer has switched on DebugLines

    // An invisible agent finds the driver's way past other cars. The agent is kept this many metres ahead of his car.
    float NavigatorZOffset = 4;

    // His pace is a share of his car's top speed.
    float PursuitPace = 1;   // while somebody is ahead of him
    float LeadPace = 0.82f;  // in a safe lead
    float Form = 0;          // nobody is equally good every day: his pace in a race differs by up to this share

    // When other cars are near, he fights. After some seconds of that he needs a breather.
    float Stamina = 20;          // seconds that he can fight
    float Breather = 4;          // seconds of the breather
    float BreatherPace = 0.78f;  // his pace during the breather

    // Each driver has one other car as his rival. When the rival leads alone, the driver follows for a while, and then
    // he attacks: he tries to pass. Once he is ahead he defends the lead, until he tires.
    float Patience = 0;     // seconds until he attacks; 0: he never does
    float Attack = 0.12f;   // in an attack he drives faster than the rival's recent speed by this share
    float Defence = 14;     // seconds for which he defends the lead
    float Reserve = 0.04f;  // while he fights with the rival, his pace may exceed PursuitPace by this share
    int Boosts = 5;         // how often he may use the boost in a race, in all his attacks together

    // Beginners drive races of one lap. There the opponents start gently.
    float GentleStart = 0;  // seconds for which the driver keeps to GentlePace
    float GentlePace = 1;   // a share of his car's top speed

    // Returns the steering away from what the lines meet; a value below 0 steers to the left. Also sets the driver's
    // `ignoreWaypointNow`. It is true when this steering is strong: then he doesn't steer along his route.
    float CalculateRayInput(Drv_AICarController& car) const;

    struct Look {
        Vector3 Origin, Direction;
    };
    // The line at that angle, in degrees to the right of straight ahead.
    Look GetRay(const Object& car, float angle) const;
    // False when the line meets nothing that the driver avoids.
    bool RayCast(const Look& look, RayHit& hit, float length, LayerMask layers) const;
    bool Avoid(const RayHit& hit) const;  // true when he steers away from that
    static bool IsPlayerHit(const RayHit& hit);
    static bool IsAiPlayerHit(const RayHit& hit);

    static void Describe(auto& type) {
        type.Field("Name", &AIStrategy::Name);
        type.Field("wideRayLength", &AIStrategy::wideRayLength);
        type.Field("tightRayLength", &AIStrategy::tightRayLength);
        type.Field("sideRayLength", &AIStrategy::sideRayLength);
        type.Field("wideAngle", &AIStrategy::wideAngle);
        type.Field("tightAngle", &AIStrategy::tightAngle);
        type.Field("sideAngle", &AIStrategy::sideAngle);
        type.Field("avoidPlayerCar", &AIStrategy::avoidPlayerCar);
        type.Field("avoidOtherAIs", &AIStrategy::avoidOtherAIs);
        type.Field("useRaycastAll", &AIStrategy::useRaycastAll);
        type.Field("drawRays", &AIStrategy::drawRays);
        type.Field("rayYoffset", &AIStrategy::rayYoffset);
        type.Field("rayZoffset", &AIStrategy::rayZoffset);
        type.Field("NavigatorZOffset", &AIStrategy::NavigatorZOffset);
        type.Field("WideMaxSteeringInput", &AIStrategy::WideMaxSteeringInput);
        type.Field("TightMaxSteeringInput", &AIStrategy::TightMaxSteeringInput);
        type.Field("SideMaxSteeringInput", &AIStrategy::SideMaxSteeringInput);
        type.Field("PursuitPace", &AIStrategy::PursuitPace);
        type.Field("LeadPace", &AIStrategy::LeadPace);
        type.Field("BreatherPace", &AIStrategy::BreatherPace);
        type.Field("Form", &AIStrategy::Form);
        type.Field("Patience", &AIStrategy::Patience);
        type.Field("Attack", &AIStrategy::Attack);
        type.Field("Defence", &AIStrategy::Defence);
        type.Field("Reserve", &AIStrategy::Reserve);
        type.Field("Boosts", &AIStrategy::Boosts);
        type.Field("GentleStart", &AIStrategy::GentleStart);
        type.Field("GentlePace", &AIStrategy::GentlePace);
        type.Field("Stamina", &AIStrategy::Stamina);
        type.Field("Breather", &AIStrategy::Breather);
    }
};

}  // namespace vexa
