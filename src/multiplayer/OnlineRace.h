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

// Keeps a race in step with its room: one clock, one start, the same laps and the same result for everybody. In an
// offline room this game drives all the others.
class OnlineRace : public Component {
public:
    Ref<StateRaceAI> State;
    Ref<StateCountdown> Countdown;
    // All bots count as one car: the player whose game drives them could ram with each of them in turn.
    RamWatch WatchOfBots;
    RamWatch WatchOfBlockers;  // all cars that stop the player: several may belong together

    // Null outside online races.
    static OnlineRace* Current();

    // The relay's clock at this physics step.
    double Now() const { return _now; }
    // The relay's clock at the end of this physics step.
    double StepEnd() const { return _now + static_cast<double>(Time::FixedStep); }
    const std::shared_ptr<RaceObject>& GetRace() const { return _race; }
    // True once the lights are green.
    bool IsRunning() const { return _race && _race->Results.LapTimes; }
    bool IsOver() const { return _isOver; }
    // True when the player has finished, or the race is over.
    bool IsPlayerHome() const;
    // Called when the player leaves the race: what his car does from then on doesn't count.
    void Leave() { _isOver = true; }
    // All cars of the race; on a bare field without a race, all that there are.
    std::vector<MultiplayerCar*> Cars() const;
    // Whole seconds until the race also ends for cars that haven't finished.
    int SecondsLeft() const;
    Track* GetTrack() const { return _race ? _race->BaseData.TrackInstance.Get() : nullptr; }

    // Called when all cars are there, each with its `Player` set.
    void Begin(std::shared_ptr<RaceObject> race);
    // Tells the others that the player has seen the start list.
    void SayReady();
    // True once everybody is ready: the lights begin.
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
    bool TellLaps(MultiplayerCar& car, PlayerLapTimes& laps);
    void HearLaps(MultiplayerCar& car, PlayerLapTimes& laps);
    bool IsPlaceSure() const;
    void SettleForPlayer(bool isSure);
    void WarnOfEnd();
    void GoOnAlone();
    Routine TellOnRoad(std::string message);
    Routine EndWithoutWinner();
    void LeaveForgetfulRelay();  // when it no longer knows of this race
    double TimeLeft() const;
    void EndOfflineRace();
    void Rank(const std::vector<relay::Room::Member>& placed);
    void OnGameFinished();
    void OnPlayerLeft(relay::Player& player);
    void ForgetLostFriends();

    std::shared_ptr<RaceObject> _race;
    double _now = 0;
    double _greenLight = 0;         // when it comes, by the relay's clock; 0 before the countdown
    std::size_t _promisedWith = 0;  // cars that had finished when the player's reward was last worked out
    double _overdue = 0;            // seconds for which this game has waited for the relay's lights or results
    bool _isClockSet = false, _isOver = false, _hasWarned = false, _isReady = false;
};

}  // namespace vexa
