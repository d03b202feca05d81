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

// A car of an online race. One game drives it, and tells the other games where it is; there, the car follows what it is
// told.
class MultiplayerCar : public Component {
public:
    std::shared_ptr<relay::Player> Player;  // the member to whom the car belongs

    void Init(std::shared_ptr<relay::Player> player);
    // True when this device drives the car: the local player's own, and those of bots while he is the room's master.
    bool IsDrivenHere() const { return Player && Player->IsControllerByPlayer(); }
    // True on the road, at a place that its driver has told.
    bool IsSeen() const { return !_isOffRoad && (!_isRemote || _isPlaced) && Owner().IsActive(); }
    // True while it takes no part in the race: others drive through it.
    bool IsGhost() const { return _isGhost; }
    std::string GetData() const;                                      // a MultiplayerData, for the other games
    void OnDataReceived(std::string_view bytes, std::size_t offset);  // reads one, from `offset` on
    // A car is killed when it is stuck or off the road: it disappears, and is then put back on the road.
    void OnReceiveCarKilled(int reason);
    void SendCarKillMessage(KillReason reason);

    void OnFixedStep() override;
    void OnFrame() override;

private:
    static constexpr float BetweenKills = 2;  // seconds: no game puts a car back again sooner

    void Follow();
    void TakeOver();
    void SoftenHit();
    void PushOut();
    void WatchForRams(const MultiplayerData& sample, double now);
    // Notes that this car has cost the player that many seconds.
    void BlameFor(float seconds);
    double GuessReach() const;                 // seconds without news for which the car is thought to go on as before
    MultiplayerData Guess(double time) const;  // where the driver probably has the car then
    // Metres a second at which the car's driver goes. A game that stutters tells speeds that were never driven.
    float ToldSpeed() const { return std::min(Length(_velocity), _pace.Speed()); }
    void SetRemote(bool remote);
    void SetGhost(bool ghost);
    bool IsInsideAnother() const;
    void Blink();
    void Show(const MultiplayerData& data, Vector3 velocity);
    Vector3 Glide(Vector3 before, Vector3 target);
    Vector3 KeepOff(Vector3 target) const;

    Ref<CarBaseData> _car;
    FrameHistory _history;
    Vector3 _error;  // from where it should be to where it is shown; it fades
    Vector3 _step;   // the way that it went in the last step
    Quaternion _shownOrientation;
    RacePace _pace;
    RamWatch _rams;               // watches it for foul play against the player
    int _layer = 0;               // the physics layer in which others touch it
    bool _isRemote = false;       // driven by another device
    bool _isPlaced = false;       // a remote car stands where its driver has told
    bool _isOffRoad = false;      // until its driver tells where it is put back
    bool _isGhost = false;        // it blinks, and others drive through it
    bool _isHidden = false;       // for the moment, by its blinking
    bool _isGhostInside = false;  // a ghost only because it is inside another car
    Vector3 _velocity;            // of the car a step ago, or as its driver has told it
    double _ghostSince = 0;
    float _sinceKill = BetweenKills;  // seconds
};

}  // namespace vexa
