#include <algorithm>
#include <map>

#include "app/Boot.h"
#include "benches/Bench.h"
#include "core/UseEngine.h"
#include "engine/base/Files.h"
#include "reports/Apart.h"
#include "reports/Trial.h"
#include "server/Clock.h"
#include "server/Ghosts.h"
#include "server/events/HotLapEvents.h"
#include "track/records/LoadTrack.h"

using namespace vexa;

namespace {

using Races = std::vector<TrialResult>;

struct Driver {
    const char* Hands;
    bool Upgrades = true;
    auto operator<=>(const Driver&) const = default;
};

}  // namespace

// Thirty races of each seed, in the order in which the menu offers them.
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

// The mean over those races, counted from 1. The last one counts, too.
static double MeanOf(Driver driver, std::size_t first, std::size_t last, double (*value)(const TrialResult&)) {
    double sum = 0, races = 0;
    for (const Races& career : Careers(driver))
        for (std::size_t race = first; race <= std::min(last, career.size()); ++race, ++races)
            sum += value(career[race - 1]);
    return races > 0 ? sum / races : 0;
}

static double Place(const TrialResult& race) { return race.Place; }
static double Won(const TrialResult& race) { return race.Place == 1; }

// The mean place after the first cup of somebody who weaves, reacts late and never boosts.
static Bench beginner("career-beginner-place", "th", "2.6..3.4", [] { return MeanOf({"beginner"}, 4, 30, Place); },
                      {.Shares = "careers"});
// The same for a driver who boosts whenever he can.
static Bench booster("career-booster-place", "th", "1.7..2.4", [] { return MeanOf({"booster"}, 4, 30, Place); },
                     {.Shares = "careers"});
// How many races somebody with practice wins.
static Bench expert("career-expert-won-percent", "%", "55..75", [] { return 100 * MeanOf({"expert"}, 4, 30, Won); },
                    {.Shares = "careers"});
// How many places it costs to leave all upgrades in the garage.
static Bench idle("career-idle-garage-places", "places", ">0.7",
                  [] {
                      return MeanOf({.Hands = "booster", .Upgrades = false}, 14, 30, Place) -
                             MeanOf({"booster"}, 14, 30, Place);
                  },
                  {.Shares = "careers"});

// Where that lap stands on the board of a day that is over on that track; 0 is its top.
static double StandingOf(const HotLapResult& best, const std::string& track, const server::HotLapEvents& events) {
    const std::int64_t today = server::Clock::Now();
    for (int ago = 1; ago <= 60; ++ago)
        for (const auto& event : events.EventsAt(today - ago * 86400)) {
            if (event.Track != track || event.IsVip) continue;
            const Json::List laps = events.Laps(event.Pool(), best.Trophies, today);
            const auto ahead = std::ranges::count_if(
                laps, [&](const Json& lap) { return FromJson<GhostDTO>(lap).Time < best.Seconds; });
            return 100.0 * static_cast<double>(ahead) / static_cast<double>(laps.size());
        }
    return 100;
}

static double MeanStanding(HotLapTrial trial) {
    const std::vector<std::string> tracks = ShippedTracks();
    std::vector<std::function<std::string()>> jobs;
    for (const std::string& track : tracks) {
        trial.Track = track;
        ++trial.Seed;  // each another player: one alone may have a lucky car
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
    server::Ghosts ghosts(database);
    const server::HotLapEvents events(database, people, mail);
    double sum = 0;
    for (std::size_t i = 0; i < tracks.size(); ++i)
        sum += StandingOf(FromJson<HotLapResult>(ParseJson(answers[i]).Value), tracks[i], events);
    return sum / static_cast<double>(tracks.size());
}

// Where the best of a beginner's five hot laps stands on the day's board, in percent from its top.
static Bench hotLaps("hot-lap-beginner-percent", "%", "40..65", [] { return MeanStanding({.Hands = "beginner"}); });
// The same for somebody with practice.
static Bench expertsLaps("hot-lap-expert-percent", "%", "1..10", [] { return MeanStanding({.Hands = "expert"}); });
// The same for the best of three laps on the tenth day, in the car that he has then, by somebody who boosts.
static Bench tenthDay("hot-lap-day-10-percent", "%", "15..50",
                      [] { return MeanStanding({.Hands = "booster", .Laps = 3, .Days = 9}); });

namespace {

// Seconds, in the mean of a new player's races on all tracks.
struct MeanTimes {
    double Player = 0, Rivals = 0;
};

}  // namespace

static MeanTimes TimesOf(const char* hands, int level) {
    std::vector<std::function<std::string()>> jobs;
    for (const std::string& track : ShippedTracks())
        for (int seed = 1; seed <= 2; ++seed)
            jobs.push_back([track, hands, level, seed] {
                ConnectRooms();
                return RunTrial({.Track = track, .Hands = hands, .Seed = seed, .Level = level});
            });
    MeanTimes times;
    double players = 0, rivals = 0;
    for (const std::string& answer : RunApart(jobs)) {
        const auto race = FromJson<TrialResult>(ParseJson(answer).Value);
        for (const TrialResult::Driver& driver : race.Field) {
            const bool isPlayer = driver.Name.empty();
            (isPlayer ? times.Player : times.Rivals) += static_cast<double>(race.Seconds * (1 + driver.Behind));
            ++(isPlayer ? players : rivals);
        }
    }
    return {times.Player / players, times.Rivals / rivals};
}

// What the first level of his car gains a new player in a race.
static Bench upgrade("first-upgrade-gain-s", "s", ">0.5",
                     [] { return TimesOf("booster", 1).Player - TimesOf("booster", 2).Player; });
// How much later the same rivals come home when a beginner drives against them, and not somebody with practice.
static Bench independence("rivals-follow-player-s", "s", "<1",
                          [] { return TimesOf("beginner", 1).Rivals - TimesOf("expert", 1).Rivals; });
