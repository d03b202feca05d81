#pragma once

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "core/UseEngine.h"

namespace vexa {

class GameEventListener;

// One of the things that the game counts about what the player does. It is changed by an update: an object of the same
// kind that carries only what is new.
struct Stat {
    std::string Id;
    float Amount = 0;
    std::string InfoForAnalytics;  // in an update: more about what the player did, such as which advertisement he saw

    Stat() = default;
    explicit Stat(std::string id, float amount = 0, std::string info = {})
        : Id(std::move(id)), Amount(amount), InfoForAnalytics(std::move(info)) {}
    virtual ~Stat() = default;

    // Takes over what is new, and tells the listeners.
    virtual void UpdateStat(Stat& update) = 0;

    void RegisterListener(GameEventListener* listener);
    void UnRegisterListener(GameEventListener* listener);
    // Tells every listener, in the order in which they registered.
    void Raise(const Stat& update);

    static void Describe(auto& type) {
        type.Field("Id", &Stat::Id);
        type.Field("Amount", &Stat::Amount);
        type.Field("InfoForAnalytics", &Stat::InfoForAnalytics);
    }

private:
    std::vector<Ref<GameEventListener>> _listeners;
};

// Keeps the sum of all updates.
struct CumulativeStat : Stat {
    using Stat::Stat;
    void UpdateStat(Stat& update) override;
};

// Keeps the greatest value.
struct MaxStat : Stat {
    using Stat::Stat;
    void UpdateStat(Stat& update) override;
};

// Keeps the smallest value. An Amount of 0 means that there is none yet.
struct MinStat : Stat {
    using Stat::Stat;
    void UpdateStat(Stat& update) override;
};

// Done once and for good.
struct CompletableStat : Stat {
    using Stat::Stat;
    bool Completed = false;

    void UpdateStat(Stat& update) override;

    static void Describe(auto& type) {
        Stat::Describe(type);
        type.Field("Completed", &CompletableStat::Completed);
    }
};

// What is counted for cars and for leagues alike. Times are in seconds.
struct DrivingStat : Stat {
    using Stat::Stat;
    int RacesLaunched = 0;  // counted when a race of the career is loaded
    int RacesStarted = 0;   // counted when its countdown begins
    int RacesFinished = 0;
    int RacesWon = 0;

    float DistanceDriven = 0;
    float DistanceDrifted = 0;
    float DistanceJumped = 0;
    int TotalDriftPoints = 0;
    float TotalAirTime = 0;
    int TotalJumps = 0;
    int TotalAirPoints = 0;

    // Called with each update. It adds the update to a second statistic, which counts all cars or all leagues together.
    // Set by StatsManager.
    std::function<void(Stat&)> OverallUpdateAction;

    // UpdateStat adds up what is listed here.
    static void DescribeCounters(auto& type) {
        type.Field("RacesLaunched", &DrivingStat::RacesLaunched);
        type.Field("RacesStarted", &DrivingStat::RacesStarted);
        type.Field("RacesFinished", &DrivingStat::RacesFinished);
        type.Field("RacesWon", &DrivingStat::RacesWon);
        type.Field("DistanceDriven", &DrivingStat::DistanceDriven);
        type.Field("DistanceDrifted", &DrivingStat::DistanceDrifted);
        type.Field("DistanceJumped", &DrivingStat::DistanceJumped);
        type.Field("TotalDriftPoints", &DrivingStat::TotalDriftPoints);
        type.Field("TotalAirTime", &DrivingStat::TotalAirTime);
        type.Field("TotalJumps", &DrivingStat::TotalJumps);
        type.Field("TotalAirPoints", &DrivingStat::TotalAirPoints);
    }
};

// What was done with one car.
struct CarStat : DrivingStat {
    using DrivingStat::DrivingStat;
    int BoostsUsed = 0;
    int MedalsEarned = 0;
    int EventsDriven = 0;  // daily hot laps
    float TotalRaceTime = 0;

    void UpdateStat(Stat& update) override;

    static void Describe(auto& type) {
        Stat::Describe(type);
        DescribeCounters(type);
    }
    static void DescribeCounters(auto& type) {
        DrivingStat::DescribeCounters(type);
        type.Field("BoostsUsed", &CarStat::BoostsUsed);
        type.Field("MedalsEarned", &CarStat::MedalsEarned);
        type.Field("EventsDriven", &CarStat::EventsDriven);
        type.Field("TotalRaceTime", &CarStat::TotalRaceTime);
    }
};

// What was done in one league.
struct LeagueStat : DrivingStat {
    using DrivingStat::DrivingStat;
    int CupsStarted = 0;
    int CupsFinished = 0;
    int CupsWon = 0;
    float TotalRaceTime = 0;
    int BoostsUsed = 0;

    int TrophiesEarned = 0;
    int MedalsEarned = 0;
    // Several times a day, the player can take cards for the medals that he has earned in the league.
    int CardDropsEarned = 0;     // how often he has taken cards
    int AllCardDropsEarned = 0;  // on how many days he has taken all cards that the day had for him

    int PartsUpgraded = 0;
    int CarsUpgraded = 0;

    // The game doesn't count these two. They are here because stored records have them.
    int ChestDropsEarned = 0;
    int CareerRankEarned = 0;

    void UpdateStat(Stat& update) override;

    static void Describe(auto& type) {
        Stat::Describe(type);
        DescribeCounters(type);
    }
    static void DescribeCounters(auto& type) {
        DrivingStat::DescribeCounters(type);
        type.Field("CupsStarted", &LeagueStat::CupsStarted);
        type.Field("CupsWon", &LeagueStat::CupsWon);
        type.Field("CupsFinished", &LeagueStat::CupsFinished);
        type.Field("TrophiesEarned", &LeagueStat::TrophiesEarned);
        type.Field("ChestDropsEarned", &LeagueStat::ChestDropsEarned);
        type.Field("CardDropsEarned", &LeagueStat::CardDropsEarned);
        type.Field("AllCardDropsEarned", &LeagueStat::AllCardDropsEarned);
        type.Field("CareerRankEarned", &LeagueStat::CareerRankEarned);
        type.Field("MedalsEarned", &LeagueStat::MedalsEarned);
        type.Field("BoostsUsed", &LeagueStat::BoostsUsed);
        type.Field("PartsUpgraded", &LeagueStat::PartsUpgraded);
        type.Field("CarsUpgraded", &LeagueStat::CarsUpgraded);
        type.Field("TotalRaceTime", &LeagueStat::TotalRaceTime);
    }
};

// Calls ResponseAction whenever one of the statistics in `Stats` changes. It begins to listen with RegisterListeners.
// In spite of its name, the listener doesn't hear of a GameEvent, which is sent by an EventManager.
class GameEventListener : public Component {
public:
    std::vector<Stat*> Stats;
    std::function<void(const Stat& update, const Stat& total)> ResponseAction;

    void RegisterListeners();
    void UnRegisterListeners();
    // Called by a statistic that has changed.
    void Response(const Stat& update, const Stat& total) { ResponseAction(update, total); }
    // Another name for Response. Nothing calls it yet.
    void OnEventRaised(const Stat& update, const Stat& total) { Response(update, total); }
};

}  // namespace vexa
