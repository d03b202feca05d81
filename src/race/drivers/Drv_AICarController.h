#pragma once

#include "engine/shapes/NavMesh.h"
#include "race/drivers/AIStrategy.h"
#include "race/drivers/DriverNerve.h"
#include "race/drivers/Drv_AIWaypointsContainer.h"
#include "race/drivers/Duel.h"
#include "track/build/Track.h"
#include "vehicle/drive/CarBaseData.h"
#include "vehicle/drive/Drv_CarControllerV3.h"

namespace vexa {

// Drives an opponent's car, by the same inputs that keys or touches give.
// - The route is a row of points along the road. The driver heads for one after the other.
// - The agent is an unseen walker with a map of the road. It is held in front of the car, and tells in which direction
//   it would go to the next point. The driver steers in that direction.
// - The strategy looks ahead and to the sides, and steers away from what is near.
// - The rival is the one car that the driver fights with for his place.
class Drv_AICarController : public Component {
public:
    enum class AIType { FollowWaypoints, ChasePlayer };

    Ref<Drv_CarControllerV3> carController;
    AIType _AIType = AIType::FollowWaypoints;
    Ref<Object> targetChase;  // for ChasePlayer, instead of a route

    Ref<Track> track;
    Ref<Drv_AIWaypointsContainer> waypointsContainer;  // the route
    int currentWaypoint = 0;                           // the point that he heads for, from 0
    int nextWaypointPassRadius = 40;                   // metres from a point at which it counts as passed
    int totalWaypointPassed = 0;                       // in all laps together
    int lap = 0;                                       // laps that he has ended
    bool loopWaypoints = true;                         // after the last point he heads for the first one again

    Ref<NavAgent> navigator;         // the agent
    Ref<Object> navigatorObject;     // the object that it is on
    Ref<Object> NavigatorOrigin;     // the place in front of the car where the agent is held
    float NavigatorSpeed = 20;       // metres a second, of the agent
    float NavigatorInputFactor = 1;  // steering for each metre a second that the agent goes sideways

    const vexa::AIStrategy* AIStrategy = nullptr;
    LayerMask Avoidlayers = 0;       // what the strategy looks for
    float rayInput = 0;              // the steering away from what is near
    bool ignoreWaypointNow = false;  // rayInput alone steers

    float steerInput = 0;      // -1 is full lock to the left, 1 to the right
    float gasInput = 0;        // 0..1
    bool limitSpeed = false;   // to maximumSpeed
    float maximumSpeed = 100;  // km/h

    // A factor on the top speed, from RivalPace. OpponentCarBuilder notes it here when it builds the car for a career
    // race, and passes it to MeetRival before the start. Online it stays 0: there all drivers share one factor.
    float Pace = 0;
    // The car that the driver fights with. He chases it while it is ahead of him. Once it is behind him, he drives a
    // little slower, to spare his own car.
    Ref<CarBaseData> Rival;

    // Gives the driver its route and an agent to follow it with.
    NavAgent& InitializeNavigation(Track& onTrack, Drv_AIWaypointsContainer* route);
    void InitializeNavigation(Track& onTrack, Drv_AIWaypointsContainer* route, NavAgent& agent);

    // Call it before the start. Sets Rival and TopSpeed(). The top speed is `paceFactor` times the mean of what this
    // car and the player's car reach without parts and upgrades.
    void MeetRival(CarBaseData* rival, const CarBaseData* player, float paceFactor = 1);

    // The factor by which levels, parts and difficulty change the top speed of the car's model.
    float Tuning() const;
    // In km/h. At each moment the driver aims at a share of it.
    float TopSpeed() const { return _topSpeed > 0 ? _topSpeed : carController->Engine.maxspeed; }

    void Navigation();  // chooses steerInput and gasInput
    void FeedDrv();     // gives them to the car
    // Puts the agent back to its place in front of the car.
    void UpdateNavigatorTransform();

    void OnCreated() override;
    void OnFixedStep() override;

    static void Describe(auto& type) {
        using T = Drv_AICarController;
        type.Field("NavigatorInputFactor", &T::NavigatorInputFactor);
        type.Field("limitSpeed", &T::limitSpeed);
        type.Field("maximumSpeed", &T::maximumSpeed);
        type.Field("NavigatorSpeed", &T::NavigatorSpeed);
        type.Field("nextWaypointPassRadius", &T::nextWaypointPassRadius);
    }

private:
    // Metres from this car to another one.
    struct Offset {
        float Ahead;  // below 0 behind
        float Aside;  // to the right; below 0 to the left
    };
    Offset OffsetTo(const CarBaseData& car) const;

    // Finding the way.

    // What the driver lacks to drive anywhere; null when he lacks nothing.
    const char* MissingTarget() const;
    // Chooses a road where the track forks: `_ownWay`, or the main road when another car keeps him from his own.
    void ChooseWay();
    // How many metres `_ownWay` lies to the right of the main road; below 0 to the left. `point` is the index of the
    // route point at which the two are compared.
    float OwnWayAside(int point) const;
    bool HasCarBeside(float side) const;  // 1 to the right, -1 to the left
    // Sends the agent to the target, and returns the velocity with which it would go there.
    Vector3 AskNavigator(Vector3 target);
    // The steering along the velocity that the agent wants, past cars that are in the way.
    float SteerAlong(Vector3 wish);
    // Metres a second to the right, to get past a car that is in the way.
    float PullOut();
    // Metres a second to the right, away from cars beside this one. Without that, two cars that lean on each other
    // would stay together.
    float MakeRoom() const;
    // True when steering to that side, below 0 to the left, would take the wheels off the road.
    bool LeadsOffRoad(float side) const;
    void PassWaypoint();

    // Choosing the speed.

    void ChooseSpeed();      // sets maximumSpeed
    void JudgeLead();        // sets _isContent: whether the driver's lead is large enough for him
    float Progress() const;  // of the race, 0..1
    bool HasCarNear() const;
    // The share of TopSpeed that the fight with the rival asks for; 0 without a fight.
    float DuelPace();
    // True when `car` leads the race, and no car is close behind it except perhaps this driver's own.
    bool LeadsAlone(const CarBaseData& car) const;
    // Shows and plays a boost while the driver attacks. It doesn't make the car faster: DuelPace does that.
    void BoostInAttack();

    Ref<CarBaseData> _self;
    std::vector<Ref<CarBaseData>> _others;  // all cars but this one

    std::vector<Ref<Drv_AIWaypointsContainer>> _ways;  // on a track whose road forks; the first is the main road
    Ref<Drv_AIWaypointsContainer> _ownWay;             // the one that he takes if he can
    bool _hasLeftNavMesh = false;  // the agent has left its map at least once; only the first time is logged
    bool _looksNow = true;         // the strategy looks in this step; it does so in every second one
    float _passingSide = 0;        // on which he passes: -1 left, 1 right, 0 while the way is free

    float _topSpeed = 0;  // km/h, set by MeetRival; while it is 0, TopSpeed() gives the engine's
    DriverNerve _nerve;
    Duel _duel;
    bool _isContent = false;  // the driver is content with his lead, and spares his car
    float _sinceBoost = 60;   // seconds; the first boost needn't wait
};

}  // namespace vexa
