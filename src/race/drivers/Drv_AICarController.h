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

// Drives a car by the same samples that keys or touches give. An agent is held in front of the car's nose and
// asked where it would walk; the strategy adds what keeps the car clear of others.
class Drv_AICarController : public Component {
public:
    enum class AIType { FollowWaypoints, ChasePlayer };

    Ref<Drv_CarControllerV3> carController;
    const vexa::AIStrategy* AIStrategy = nullptr;
    Ref<Drv_AIWaypointsContainer> waypointsContainer;
    int currentWaypoint = 0;
    float NavigatorInputFactor = 1;  // from the agent's sideways speed to steering
    Ref<Object> targetChase;
    AIType _AIType = AIType::FollowWaypoints;
    float rayInput = 0;  // the steering away from what is near
    float steerInput = 0;
    float gasInput = 0;
    bool limitSpeed = false;    // to maximumSpeed
    float maximumSpeed = 100;   // km/h
    float NavigatorSpeed = 20;  // metres a second, of the agent
    int lap = 0;
    int totalWaypointPassed = 0;
    int nextWaypointPassRadius = 40;  // metres from a waypoint at which it counts as passed
    bool ignoreWaypointNow = false;   // rayInput alone steers
    Ref<NavAgent> navigator;          // the agent
    Ref<Object> navigatorObject;      // the object that it is on
    bool loopWaypoints = true;
    LayerMask Avoidlayers = 0;
    Ref<Object> NavigatorOrigin;  // the place in front of the car where the agent is held
    Ref<Track> track;
    // How fast the rivals of a career race drive (see RivalPace): a factor of MeetRival's `pace`. 0 in other races.
    float Pace = 0;
    // The car that he races against. He chases it while it is ahead, and saves his own car once it is behind.
    Ref<CarBaseData> Rival;

    // Gives the driver its route and an agent to follow it with.
    NavAgent& InitializeNavigation(Track& onTrack, Drv_AIWaypointsContainer* route);
    void InitializeNavigation(Track& onTrack, Drv_AIWaypointsContainer* route, NavAgent& agent);

    // To be called before the start. Sets TopSpeed to the mean top speed of two untuned cars, the driver's and the
    // player's, times `pace`. So the driving and the player's upgrades decide the race, rather than the draw of the
    // cars.
    void MeetRival(CarBaseData* rival, const CarBaseData* player, float pace = 1);

    // The factor by which levels, parts and difficulty change the top speed of the car's model.
    float Tuning() const;
    // In km/h. At each moment the driver aims at a share of it.
    float TopSpeed() const { return _topSpeed > 0 ? _topSpeed : carController->Engine.maxspeed; }

    void Navigation();  // chooses steerInput and gasInput
    void FeedDrv();     // gives them to the car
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
    // What the driver lacks to drive anywhere; null when he lacks nothing.
    const char* MissingTarget() const;
    // Sends the agent to the target, and returns the velocity with which it would go there.
    Vector3 AskNavigator(Vector3 target);
    void ChoosePace();       // sets maximumSpeed
    float Progress() const;  // of the race, 0..1
    void JudgeLead();        // sets _isContent
    bool HasCarNear() const;
    // The share of the driver's own top speed that the fight with his rival asks for; 0 without a fight.
    float DuelPace();
    bool LeadsAlone(const CarBaseData& car) const;
    // Metres a second to the right, to get past a car that is in the way.
    float PullOut();
    // Metres a second to the right, away from cars beside this one. Without that, two cars that lean on each other
    // would stay together.
    float MakeRoom() const;
    // True when steering to that side, below 0 to the left, would take the wheels off the road.
    bool LeadsOffRoad(float side) const;
    void BoostInAttack();  // flames and sound: it is DuelPace that makes him faster
    void PassWaypoint();
    // Chooses a road at a fork. The driver stays on the main road when another car keeps him from taking `_ownWay`.
    // When he is pushed onto another road later, he drives on along that one.
    void ChooseWay();
    bool IsBeside(float side) const;  // another car: 1 to the right, -1 to the left

    bool _hasLeftNavMesh = false;
    Ref<CarBaseData> _self;
    bool _looksNow = false;  // in this step he looks ahead; he does so in every second one
    DriverNerve _nerve;
    Duel _duel;
    float _sinceBoost = 60;                            // seconds; the first boost needn't wait
    float _topSpeed = 0;                               // km/h, as set by MeetRival; 0 for that of the engine
    bool _isContent = false;                           // the driver is content with his lead, and saves his car
    std::vector<Ref<CarBaseData>> _others;             // all cars but this one
    std::vector<Ref<Drv_AIWaypointsContainer>> _ways;  // on a track whose road forks; the first is the main road
    Ref<Drv_AIWaypointsContainer> _ownWay;             // the one that he takes if he can
    float _passingSide = 0;                            // -1 left, 1 right, 0 while the way is free
};

}  // namespace vexa
