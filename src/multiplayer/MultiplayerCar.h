#pragma once

#include <algorithm>
#include <memory>

#include "multiplayer/MultiplayerData.h"
#include "multiplayer/RacePace.h"
#include "multiplayer/RamWatch.h"
#include "relay/room/Player.h"
#include "track/build/Killzone.h"
#include "vehicle/drive/CarBaseData.h"

namespace vexa {

// A car of an online race. One game drives the car, and tells the other games ten times a second where it is. In the
// other games it is a remote car: it glides to the place where it probably is by now.
//
// A ghost is a car that blinks, and that other cars drive through. A car is a ghost while it would be unfair to hit it,
// as when it stands on the road or when its place is doubtful.
class MultiplayerCar : public Component {
public:
    std::shared_ptr<relay::Player> Player;  // the member of the room to whom the car belongs

    void Init(std::shared_ptr<relay::Player> player);
    // True when this device drives the car. It drives the local player's car, and also the cars of the bots while the
    // local player is the room's master.
    bool IsDrivenHere() const { return Player && Player->IsControllerByPlayer(); }
    // True while the car is on the road. A remote car isn't there before its driver's game has told a place.
    bool IsSeen() const { return !_isOffRoad && (!_isRemote || _isPlaced) && Owner().IsActive(); }
    bool IsGhost() const { return _isGhost; }
    // The car's state for the other games, as the bytes of a MultiplayerData.
    std::string GetData() const;
    // Takes over the state of a remote car: a MultiplayerData that begins at `offset`.
    void OnDataReceived(std::string_view bytes, std::size_t offset);
    // A car is killed when it is stuck or off the road: it disappears, and is then put back on the road.
    void OnReceiveCarKilled(int reason);
    void SendCarKillMessage(KillReason reason);

    void OnFixedStep() override;
    void OnFrame() override;

private:
    static constexpr float BetweenKills = 2;  // seconds; a message that kills the car again sooner is ignored

    // For a car that is driven here.
    void TakeOver();   // called when this device begins to drive a car that was remote
    void SoftenHit();  // corrects its speed after it has touched a remote car
    void PushOut();    // moves it aside when a remote car stands in it

    // For a remote car.
    void SetRemote(bool remote);
    void Follow();
    MultiplayerData Guess(double time) const;  // where the car probably is at that time in its driver's game
    // The most seconds for which Guess lets the car go on as it was moving. After that, the car follows the road.
    double GuessReach() const;
    // The next place on the car's way from `before`, where it is shown now, to the target.
    Vector3 Glide(Vector3 before, Vector3 target);
    Vector3 KeepOff(Vector3 target) const;  // the target, moved away from cars that are driven here
    // Shows how the car drives: its wheels turn, and they raise dust and leave skid marks as `data` tells.
    void Show(const MultiplayerData& data, Vector3 velocity);
    // In metres a second, by the places that the driver's game has told. When that game stutters, these places lie too
    // far apart, so the smoothed pace is the limit.
    float ToldSpeed() const { return std::min(Length(_velocity), _pace.Speed()); }
    // Looks whether the car rams the player. `sample` is what its driver's game has just told.
    void WatchForRams(const MultiplayerData& sample, double now);
    // Notes that this car has cost the player that many seconds.
    void BlameFor(float seconds);

    void SetGhost(bool ghost);
    bool IsInsideAnother() const;
    void Blink();

    Ref<CarBaseData> _car;
    int _layer = 0;                   // the car's physics layer while it isn't a ghost
    float _sinceKill = BetweenKills;  // seconds
    Vector3 _velocity;                // after the last step; of a remote car, as its driver's game last told

    bool _isRemote = false;
    bool _isPlaced = false;   // a remote car has been put onto the road, and glides on from there
    bool _isOffRoad = false;  // a remote car is hidden until its driver tells where it is put back
    FrameHistory _history;    // what its driver has told
    Vector3 _error;           // from where the car should be to where it is shown; shrinks in each step
    Vector3 _step;            // the way that it went in the last step
    Quaternion _shownOrientation;
    RacePace _pace;  // how fast it goes along the road
    RamWatch _rams;  // watches it for foul play against the player

    bool _isGhost = false;
    bool _isGhostInside = false;  // a ghost only because it is inside another car
    double _ghostSince = 0;
    bool _isBlinkedOut = false;  // a blinking ghost can't be seen at this moment
};

}  // namespace vexa
