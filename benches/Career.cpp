#include <algorithm>
#include <map>

#include "app/Boot.h"
#include "benches/Bench.h"
#include "core/UseEngine.h"
#include "engine/base/Files.h"
#include "reports/Apart.h"
#include "reports/Trial.h"
#include "server/Clock.h"
#include "server/events/HotLapEvents.h"
#include "track/records/LoadTrack.h"

using namespace vexa;

namespace {

using Races = std::vector<TrialResult>;

struct Driver {
    std::string_view Hands;  // how well he drives
    bool Upgrades = true;    // false: he never upgrades a car
    auto operator<=>(const Driver&) const = default;
};

}  // namespace

// Eight careers of this driver, each with another seed. A career is the thirty races of his first two days.
static const std::vector<Races>& Careers(Driver driver) {
    static std::map<Driver, std::vector<Races>> known;
    std::vector<Races>& careers = known[driver];
    if (!careers.empty()) return careers;
    std::vector<std::function<std::string()>> jobs;
    for (int seed = 1; seed <= 8; ++seed)
        jobs.push_back([driver, seed] {
            ConnectRooms();
            return RunCareer({.Hands = driver.Hands, .Seed = seed, .Upgrades = driver.Upgrades});
        });
    for (const std::string& answer : RunApart(jobs)) careers.push_back(FromJson<Races>(ParseJson(answer).Value));
    return careers;
}

// The mean of `value` over the races `first` to `last` of all careers. Races count from 1, and `last` is included.
static double MeanOf(Driver driver, std::size_t first, std::size_t last, double (*value)(const TrialResult&)) {
    double sum = 0, races = 0;
    for (const Races& career : Careers(driver))
        for (std::size_t race = first; race <= std::min(last, career.size()); ++race, ++races)
            sum += value(career[race - 1]);
    return races > 0 ? sum / races : 0;
}

static double Place(const TrialResult& race) { return race.Place; }
static double Won(const TrialResult& race) { return race.Place == 1; }

// The first three races are the first cup. They don't count in these figures. As the figures share a process, each
// career is driven only once.
//
// The mean place of a beginner, who weaves, reacts late and never boosts.
static Bench beginner("career-beginner-place", "th", "2.6..3.4", [] { return MeanOf({"beginner"}, 4, 30, Place); },
                      {.SharedProcess = "careers"});
// The same for a beginner who boosts whenever he can.
static Bench booster("career-booster-place", "th", "1.7..2.4", [] { return MeanOf({"booster"}, 4, 30, Place); },
                     {.SharedProcess = "careers"});
// How many of his races an expert wins.
static Bench expert("career-expert-won-percent", "%", "55..75", [] { return 100 * MeanOf({"expert"}, 4, 30, Won); },
                    {.SharedProcess = "careers"});
// How many places a beginner who boosts loses when he never upgrades his car, from his 14th race on.
static Bench idle("career-idle-garage-places", "places", ">0.7",
                  [] {
                      return MeanOf({.Hands = "booster", .Upgrades = false}, 14, 30, Place) -
                             MeanOf({"booster"}, 14, 30, Place);
                  },
                  {.SharedProcess = "careers"});

// Where the lap `best` would stand on the leaderboard of the last event on this track: 0 is the top, 100 the bottom.
static double StandingOf(const HotLapResult& best, const std::string& track, const server::HotLapEvents& events) {
    const std::int64_t today = server::Clock::Now();
    constexpr int SecondsADay = 86400;
    for (int daysAgo = 1; daysAgo <= 60; ++daysAgo)
        for (const auto& event : events.EventsAt(today - daysAgo * SecondsADay)) {
            if (event.Track != track || event.IsVip) continue;
            // The more trophies the player has, the better are the cars of the others on the leaderboard.
            const Json::List laps = events.Laps(event.Pool(), best.Trophies, today);
            const auto ahead = std::ranges::count_if(
                laps, [&](const Json& lap) { return FromJson<GhostDTO>(lap).Time < best.Seconds; });
            return 100.0 * static_cast<double>(ahead) / static_cast<double>(laps.size());
        }
    return 100;
}

// The mean of StandingOf over all tracks, for the best lap that this player drives on each.
static double MeanStanding(HotLapTrial trial) {
    const std::vector<std::string> tracks = ShippedTracks();
    std::vector<std::function<std::string()>> jobs;
    for (const std::string& track : tracks) {
        trial.Track = track;
        ++trial.Seed;  // another player on each track: a single one might have a lucky car
        jobs.push_back([trial] {
            ConnectRooms();
            return RunHotLaps(trial);
        });
    }
    const std::vector<std::string> answers = RunApart(jobs);
    const std::filesystem::path folder = Files::Data() / "hot-laps";
    std::filesystem::create_directories(folder);
    server::Database database(folder / "server.db");
    const server::People people(folder);
    server::Mail mail(database);
    const server::HotLapEvents events(database, people, mail);
    double sum = 0;
    for (std::size_t i = 0; i < tracks.size(); ++i)
        sum += StandingOf(FromJson<HotLapResult>(ParseJson(answers[i]).Value), tracks[i], events);
    return sum / static_cast<double>(tracks.size());
}

// Where the best of a beginner's five hot laps stands on the day's leaderboard, in percent from its top.
static Bench hotLaps("hot-lap-beginner-percent", "%", "40..65", [] { return MeanStanding({.Hands = "beginner"}); });
// The same for an expert.
static Bench expertsLaps("hot-lap-expert-percent", "%", "1..10", [] { return MeanStanding({.Hands = "expert"}); });
// The same for a beginner who boosts: the best of his three laps on the tenth day, in the best car that he has then.
static Bench tenthDay("hot-lap-day-10-percent", "%", "15..50",
                      [] { return MeanStanding({.Hands = "booster", .Laps = 3, .Days = 9}); });

namespace {

// How many seconds a race takes the player and each of his rivals, in the mean of all tracks.
struct MeanTimes {
    double Player = 0, Rivals = 0;
};

}  // namespace

static MeanTimes TimesOf(const char* hands, int carLevel) {
    std::vector<std::function<std::string()>> jobs;
    for (const std::string& track : ShippedTracks())
        for (int seed = 1; seed <= 2; ++seed)
            jobs.push_back([track, hands, carLevel, seed] {
                ConnectRooms();
                return RunTrial({.Track = track, .Hands = hands, .Seed = seed, .Level = carLevel});
            });
    MeanTimes times;
    double players = 0, rivals = 0;
    for (const std::string& answer : RunApart(jobs)) {
        const auto race = FromJson<TrialResult>(ParseJson(answer).Value);
        for (const TrialResult::Driver& driver : race.Field) {
            const bool isPlayer = driver.Name.empty();  // only rivals have a name here
            // `Behind` is a share of the winner's time, which is `race.Seconds`.
            (isPlayer ? times.Player : times.Rivals) += static_cast<double>(race.Seconds * (1 + driver.Behind));
            ++(isPlayer ? players : rivals);
        }
    }
    return {times.Player / players, times.Rivals / rivals};
}

// How many seconds a new player gains in a race by his first upgrade, which brings his car to level 2.
static Bench upgrade("first-upgrade-gain-s", "s", ">0.5",
                     [] { return TimesOf("booster", 1).Player - TimesOf("booster", 2).Player; });
// How many seconds later the same rivals finish when they race a beginner than when they race an expert.
static Bench independence("rivals-follow-player-s", "s", "<1",
                          [] { return TimesOf("beginner", 1).Rivals - TimesOf("expert", 1).Rivals; });
