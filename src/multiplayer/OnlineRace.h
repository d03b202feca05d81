#pragma once

#include <memory>
#include <vector>

#include "career/RaceObject.h"
#include "multiplayer/RamWatch.h"
#include "race/flow/StateCountdown.h"
#include "race/flow/StateRaceAI.h"
#include "relay/room/Room.h"

namespace vexa {

class MultiplayerCar;

// Keeps a race in step with its room: one clock, one start, the same laps and the same result for everybody. The room
// usually lies on a relay. Without a link to a relay it is an offline room, which exists only in this game.
class OnlineRace : public Component {
public:
    Ref<StateRaceAI> State;
    Ref<StateCountdown> Countdown;
    // Each car has a RamWatch of its own, which looks for ramming and blocking by that car. The two RamWatches here add
    // up the time that the player loses behind several cars.
    RamWatch WatchOfBots;      // all bots: the person whose game drives them could block the player with each in turn
    RamWatch WatchOfBlockers;  // all cars that block the player: their drivers may have agreed to do so

    // Null outside online races.
    static OnlineRace* Current();

    // The relay's clock at this physics step.
    double Now() const { return _now; }
    // The relay's clock at the end of this physics step.
    double StepEnd() const { return _now + static_cast<double>(Time::FixedStep); }
    const std::shared_ptr<RaceObject>& GetRace() const { return _race; }
    // True once the lights are green, and also after the race is over.
    bool HasStarted() const { return _race && _race->Results.LapTimes; }
    bool IsOver() const { return _isOver; }
    // True when the player has finished, or the race is over.
    bool IsPlayerHome() const;
    // Called when the player leaves the race: what his car does from then on doesn't count.
    void Leave() { _isOver = true; }
    // All cars of the race. When there is no race, as on the developers' test field, all cars in the scene.
    std::vector<MultiplayerCar*> Cars() const;
    // Whole seconds until the race also ends for cars that haven't finished.
    int SecondsLeft() const;
    Track* GetTrack() const { return _race ? _race->BaseData.TrackInstance.Get() : nullptr; }

    // Called when all cars are there, each with its `Player` set.
    void Begin(std::shared_ptr<RaceObject> race);
    // Tells the room that the player has seen the start list and is ready.
    void SayReady();
    // True once everybody is ready and the start lights may begin. To be called in each frame until then.
    bool MayCountDown();
    // What the race's clock shows, from the countdown on; below 0 until the green light.
    double RaceTime() const { return _now - _greenLight; }

    void OnCreated() override;
    void OnFixedStep() override;
    void OnFrame() override;
    void OnPaused(bool paused) override;

    static void Describe(auto& type) {
        type.Field("State", &OnlineRace::State);
        type.Field("Countdown", &OnlineRace::Countdown);
    }

private:
    void CorrectClock();

    void LeaveForgetfulRelay();  // when it no longer knows of this race
    void ForgetLostFriends();
    void ShareLaps();
    void HearLaps(const relay::Player& driver, PlayerLapTimes& laps);
    static void TellLaps(relay::Player& driver, const PlayerLapTimes& laps);
    void WarnOfEnd();
    double TimeLeft() const;   // seconds
    bool IsPlaceSure() const;  // true when nobody can be placed before the player any more
    void SettleForPlayer(bool isSure);
    void Rank(const std::vector<relay::Room::Member>& placed);

    void OnPlayerLeft(relay::Player& player);
    Routine TellOnRoad(std::string message);  // shows a notice to a player who still drives
    void GoOnAlone();

    void EndOfflineRace();
    void OnGameFinished();
    void TakeResult();
    Routine EndWithoutWinner();

    std::shared_ptr<RaceObject> _race;  // null before Begin

    double _now = 0;           // seconds of the relay's clock
    bool _isClockSet = false;  // false while `_now` is still 0
    bool _isReady = false;     // the player has seen the start list
    double _greenLight = 0;    // the moment at which the race begins, on the same clock; 0 before the countdown

    std::size_t _finishersWhenNoted = 0;  // how many cars had finished when the player's reward was last noted
    bool _hasWarned = false;              // of the race's end
    bool _isOver = false;
    double _overdue = 0;  // seconds for which this game has waited for the relay's lights or results
};

}  // namespace vexa
