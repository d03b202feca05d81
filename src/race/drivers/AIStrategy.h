#pragma once

#include "core/UseEngine.h"
#include "engine/physics/Physics.h"

namespace vexa {

class Drv_AICarController;

// How a driver keeps clear of what is near, by six short looks ahead and to the sides, and how hard he races. Several
// drivers share one strategy.
struct AIStrategy {
    std::string Name;
    int wideRayLength = 20;  // metres that the driver looks
    int tightRayLength = 20;
    int sideRayLength = 3;
    float wideAngle = 25;  // degrees off straight ahead
    float tightAngle = 7;
    float sideAngle = 90;
    bool avoidPlayerCar = true;
    bool avoidOtherAIs = true;
    bool useRaycastAll = false;         // also sees what is behind things that he needn't avoid
    bool drawRays = true;               // among the lines for developers
    float rayYoffset = 2;               // metres above the car's middle
    float rayZoffset = 0;               // a look begins 1 metre ahead of the car's middle, and this many more
    float NavigatorZOffset = 4;         // metres ahead, where the agent is held that finds the way
    float WideMaxSteeringInput = 0.5f;  // steering away from something at distance zero
    float TightMaxSteeringInput = 1;
    float SideMaxSteeringInput = 1;
    // Shares of the car's top speed that the driver is willing to drive: in pursuit, in the lead, and in a breather.
    float PursuitPace = 1;
    float LeadPace = 0.82f;
    float BreatherPace = 0.78f;
    // Nobody is equally good every day: by up to this share his pace differs from race to race.
    float Form = 0;
    // Seconds for which the driver follows a rival who leads alone. Then he attacks: he tries to pass the rival with
    // his boosts. 0: he never attacks.
    float Patience = 0;
    float Attack = 0.12f;   // share by which he then drives faster than the rival has lately
    float Defence = 14;     // seconds for which he defends the lead after such an attack, before he tires
    float Reserve = 0.04f;  // share by which he may exceed his pace in this fight
    // The boosts that he gets for all attacks of a race together, however quick the rival is.
    int Boosts = 5;
    // In races of one lap, which beginners drive: seconds of a gentle start, and the pace meanwhile.
    float GentleStart = 0;
    float GentlePace = 1;
    // In fights without such an attack: seconds that a driver can fight, and seconds of the breather after it.
    float Stamina = 20;
    float Breather = 4;

    // The steering away from what the looks meet. When that matters more than the route, it sets the driver's
    // `ignoreWaypointNow`.
    float CalculateRayInput(Drv_AICarController& car) const;

    struct Look {
        Vector3 Origin, Direction;
    };
    Look GetRay(const Object& car, float angle) const;
    bool RayCast(const Look& look, RayHit& hit, float length, LayerMask layers) const;
    bool Avoid(const RayHit& hit) const;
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
