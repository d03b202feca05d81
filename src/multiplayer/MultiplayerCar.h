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

// A car of an online race. One game drives it, and tells the others ten times a second where it is. In those it is a
// remote car: nothing drives it, but it is put where its driver has told. What they hear is always a little old. So
// they guess where the car is by now, and let it glide there.
//
// A car can be a ghost for a while: it blinks, and others drive through it. So it is while it doesn't race along, while
// nobody knows well where it is, while it stands inside another car, and when it has rammed or blocked the player.
class MultiplayerCar : public Component {
public:
    std::shared_ptr<relay::Player> Player;  // the member of the room to whom the car belongs

    void Init(std::shared_ptr<relay::Player> player);
    // True when this device drives the car: that of the local player, and those of bots while he is the room's master.
    bool IsDrivenHere() const { return Player && Player->IsControllerByPlayer(); }
    // True on the road, at a place that its driver has told.
    bool IsSeen() const { return !_isOffRoad && (!_isRemote || _isPlaced) && Owner().IsActive(); }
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

    // For a car that is driven here.
    void TakeOver();   // it was remote until now
    void SoftenHit();  // corrects its speed after it has touched a remote car
    void PushOut();    // moves it aside when a remote car stands in it

    // For a remote car.
    void SetRemote(bool remote);
    void Follow();
    MultiplayerData Guess(double time) const;  // where its driver probably has it at that time
    double GuessReach() const;  // seconds after the last news for which it is thought to go on as it went then
    Vector3 Glide(Vector3 before, Vector3 target);  // the next place on its way to the target
    Vector3 KeepOff(Vector3 target) const;          // the target, moved away from cars that are driven here
    void Show(const MultiplayerData& data, Vector3 velocity);
    // Metres a second at which its driver goes. A game that stutters tells speeds that were never driven.
    float ToldSpeed() const { return std::min(Length(_velocity), _pace.Speed()); }
    void WatchForRams(const MultiplayerData& sample, double now);
    // Notes that this car has cost the player that many seconds.
    void BlameFor(float seconds);

    void SetGhost(bool ghost);
    bool IsInsideAnother() const;
    void Blink();

    Ref<CarBaseData> _car;
    int _layer = 0;                   // the physics layer in which others touch it
    float _sinceKill = BetweenKills;  // seconds
    Vector3 _velocity;                // a step ago; that of a remote car as its driver has told it

    bool _isRemote = false;
    bool _isPlaced = false;   // a remote car stands where its driver has told
    bool _isOffRoad = false;  // a remote car is hidden until its driver tells where it is put back
    FrameHistory _history;    // what its driver has told
    Vector3 _error;           // from where it should be to where it is shown; it fades
    Vector3 _step;            // the way that it went in the last step
    Quaternion _shownOrientation;
    RacePace _pace;  // how fast it goes along the road
    RamWatch _rams;  // watches it for foul play against the player

    bool _isGhost = false;
    bool _isGhostInside = false;  // a ghost only because it is inside another car
    double _ghostSince = 0;
    bool _isHidden = false;  // for the moment, by its blinking
};

}  // namespace vexa
