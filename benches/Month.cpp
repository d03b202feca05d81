#include <algorithm>
#include <map>
#include <set>

#include "app/Boot.h"
#include "benches/Bench.h"
#include "core/UseEngine.h"
#include "gamedata/MasterCatalog.h"
#include "gamedata/RacingLeague.h"
#include "reports/Apart.h"
#include "reports/Trial.h"
#include "track/records/LoadTrack.h"

using namespace vexa;

// A "month" is a career of twenty days with fifteen races each, from the first cup on. The player wins cards on the way
// and upgrades his cars. Every second player stays with his first car, the others change to the car and the league
// whose crate they can win.
static constexpr int Days = 20;
static constexpr std::size_t Block = 30;  // races: a career is judged block by block
// How many months are tried, each with another seed. On paper, races are guessed and not driven.
static constexpr int DrivenMonths = 8, PaperMonths = 24;

namespace {

using Races = std::vector<TrialResult>;

struct Player {
    std::string_view Hands;  // how well he drives: "beginner", "booster" (a beginner who boosts) or "expert"
    bool OnPaper;            // his places are guessed from the figures of the cars, without driving
    bool Upgrades = true;    // false: he never upgrades a car
    auto operator<=>(const Player&) const = default;
};

}  // namespace

static bool ChangesCars(int seed) { return seed % 2 != 0; }

static const std::vector<Races>& Months(Player player) {
    static std::map<Player, std::vector<Races>> known;
    std::vector<Races>& careers = known[player];
    if (!careers.empty()) return careers;
    std::vector<std::function<std::string()>> jobs;
    for (int seed = 1; seed <= (player.OnPaper ? PaperMonths : DrivenMonths); ++seed)
        jobs.push_back([player, seed] {
            ConnectRooms();
            return RunCareer({.Hands = player.Hands,
                              .Seed = seed,
                              .Days = Days,
                              .DaysOnPaper = player.OnPaper ? Days : 0,
                              .Upgrades = player.Upgrades,
                              .ChangesCars = ChangesCars(seed)});
        });
    for (const std::string& answer : RunApart(jobs)) careers.push_back(FromJson<Races>(ParseJson(answer).Value));
    return careers;
}

// For each block: in how many percent of its races the player reached `place` or a better one, over all careers.
static std::vector<double> SharesOf(Player player, int place) {
    std::vector<double> shares;
    for (std::size_t from = 0;; from += Block) {
        double reached = 0, races = 0;
        for (const Races& career : Months(player))
            for (std::size_t race = from; race < std::min(from + Block, career.size()); ++race, ++races)
                reached += career[race].Place <= place;
        if (races == 0) return shares;
        shares.push_back(100 * reached / races);
    }
}

static double WorstShare(Player player, int place) { return std::ranges::min(SharesOf(player, place)); }

// The share of the block that differs most from `ideal`.
static double OddestShare(Player player, int place, double ideal) {
    return std::ranges::max(SharesOf(player, place), {}, [=](double share) { return std::abs(share - ideal); });
}

// A drought is a row of races without a place among the first three. Returns the 95th percentile of the careers'
// longest droughts, in races.
static double LongestDrought(Player player) {
    std::vector<int> longest;
    for (const Races& career : Months(player)) {
        int now = 0, most = 0;
        for (const TrialResult& race : career) {
            now = race.Place > 3 ? now + 1 : 0;
            most = std::max(most, now);
        }
        longest.push_back(most);
    }
    std::ranges::sort(longest);
    return longest[(longest.size() * 95 - 1) / 100];
}

// The mean place in all races from the race `from` on, counted from 0.
static double MeanPlace(Player player, std::size_t from) {
    double places = 0, races = 0;
    for (const Races& career : Months(player))
        for (std::size_t race = from; race < career.size(); ++race, ++races) places += career[race].Place;
    return places / races;
}

// How many places a player loses when he leaves all upgrades in the garage. The first 60 races don't count.
static double PlacesLostWithoutUpgrades(bool onPaper) {
    constexpr std::size_t from = 60;
    return MeanPlace({.Hands = "booster", .OnPaper = onPaper, .Upgrades = false}, from) -
           MeanPlace({"booster", onPaper}, from);
}

// The mean place in the first ten races of each league that opens on the way.
static double PlaceInNewLeagues(bool onPaper) {
    constexpr int FirstRaces = 10;
    double places = 0, races = 0;
    for (const Races& career : Months({"booster", onPaper})) {
        std::map<std::string, int> driven;
        for (const TrialResult& race : career) {
            const std::string& league = MasterCatalog::GetCarAssetData(race.Car).League->Id;
            if (league == "street" || ++driven[league] > FirstRaces) continue;
            places += race.Place;
            ++races;
        }
    }
    return races > 0 ? places / races : 0;
}

namespace {

struct Figure {
    std::string Name, Unit, Goal;
    double (*Measure)(bool onPaper);
};

}  // namespace

static const Figure Figures[] = {
    // How many races a beginner who boosts wins in his worst block.
    {"month-booster-won-percent", "%", ">=20", [](bool onPaper) { return WorstShare({"booster", onPaper}, 1); }},
    {"month-booster-drought", "races", "<=8", [](bool onPaper) { return LongestDrought({"booster", onPaper}); }},
    // In how many races of his worst block a beginner who never boosts comes among the first three.
    {"month-beginner-podium-percent", "%", ">=35", [](bool onPaper) { return WorstShare({"beginner", onPaper}, 3); }},
    {"month-expert-won-percent", "%", "50..80", [](bool onPaper) { return OddestShare({"expert", onPaper}, 1, 65); }},
    {"month-idle-places", "places", ">=0.7", PlacesLostWithoutUpgrades},
    {"new-league-place", "th", "1.5..3", PlaceInNewLeagues},
};

// Each figure is measured twice: on paper, which takes seconds, and in driven races, which takes hours. Figures that
// share a process come from the same careers.
static const bool areRegistered = [] {
    for (const Figure& figure : Figures) {
        Bench(figure.Name, figure.Unit, figure.Goal, [&figure] { return figure.Measure(true); },
              {.SharedProcess = "months"});
        Bench("driven-" + figure.Name, figure.Unit, figure.Goal, [&figure] { return figure.Measure(false); },
              {.SharedProcess = "driven-months", .TakesLong = true});
    }
    return true;
}();

// The places of driven races are guessed on paper, too. Returns by how many places the guesses are wrong, in the mean
// of the days 3, 8, 14 and 20. Guesses that are too high and too low make up for each other.
static double ErrorOnPaper(const char* hands) {
    std::vector<std::function<std::string()>> jobs;
    for (const int daysBefore : {2, 7, 13, 19})
        for (int seed = 1; seed <= 4; ++seed)
            jobs.push_back([=] {
                ConnectRooms();
                return RunCareer({.Hands = hands,
                                  .Seed = seed,
                                  .Days = daysBefore + 1,
                                  .DaysOnPaper = daysBefore,
                                  .ChangesCars = ChangesCars(seed)});
            });
    double error = 0, races = 0;
    for (const std::string& answer : RunApart(jobs))
        for (const TrialResult& race : FromJson<Races>(ParseJson(answer).Value))
            // Only the last day is driven. The races before it were never driven, and so have no guess to compare.
            if (race.Guess > 0) error += static_cast<double>(race.Guess) - race.Place, ++races;
    return std::abs(error / races);
}

// For the player whose places are guessed worst.
static Bench paper("month-paper-off-places", "places", "<0.35", [] {
    return std::max({ErrorOnPaper("beginner"), ErrorOnPaper("booster"), ErrorOnPaper("expert")});
});

namespace {

// What changes when the player fits a common part into each of his car's five slots.
struct Upgraded {
    double Gain = 0;     // the places that he gains
    double Follows = 0;  // by how many seconds the rivals' mean time changes, either way
};

}  // namespace

// Measured at three stages of the career: at 500, 1,200 and 3,000 trophies.
static const std::vector<Upgraded>& FiveParts() {
    static std::vector<Upgraded> known;
    if (!known.empty()) return known;
    constexpr int seeds = 5;
    struct Mean {
        double Place = 0, Rivals = 0;
    };
    for (const auto& [trophies, level] : {std::pair(500, 2), std::pair(1200, 3), std::pair(3000, 5)}) {
        std::vector<std::function<std::string()>> jobs;
        for (const int partsLevel : {0, 1})  // 0: without parts
            for (const std::string& track : ShippedTracks())
                for (int seed = 1; seed <= seeds; ++seed)
                    jobs.push_back([=, trophies = trophies, level = level] {
                        ConnectRooms();
                        return RunTrial({.Track = track,
                                         .Hands = "booster",
                                         .Seed = seed,
                                         .Level = level,
                                         .PartLevel = partsLevel,
                                         .Trophies = trophies});
                    });
        Mean means[2];  // without parts, and with them: each is half of the answers
        const std::vector<std::string> answers = RunApart(jobs);
        for (std::size_t i = 0; i < answers.size(); ++i) {
            const auto race = FromJson<TrialResult>(ParseJson(answers[i]).Value);
            Mean& mean = means[i * 2 / answers.size()];
            mean.Place += race.Place * 2.0 / static_cast<double>(answers.size());
            const float winnersTime = race.Seconds;
            for (const TrialResult::Driver& driver : race.Field)
                if (!driver.Name.empty())  // the player has no name here
                    mean.Rivals += static_cast<double>(winnersTime * (1 + driver.Behind)) * 2 /
                                   static_cast<double>(answers.size() * (race.Field.size() - 1));
        }
        known.push_back({means[0].Place - means[1].Place, std::abs(means[0].Rivals - means[1].Rivals)});
    }
    return known;
}

// How many places five common parts gain, at the stage of the career where they gain least.
static Bench gain("upgrade-gain-places", "places", ">=0.6",
                  [] { return std::ranges::min(FiveParts(), {}, &Upgraded::Gain).Gain; },
                  {.SharedProcess = "five-parts"});
// By how many seconds the same parts change the rivals' time, at the stage where they change it most.
static Bench follows("rival-follows-s", "s", "<=0.5",
                     [] { return std::ranges::max(FiveParts(), {}, &Upgraded::Follows).Follows; },
                     {.SharedProcess = "five-parts"});

// For each track: how much earlier than his rivals the player finishes, as a share of the winner's time. That is a mean
// over all rivals, two kinds of players and four stages of the career.
static std::vector<double> LeadsByTrack() {
    constexpr int seeds = 6;
    const std::vector<std::string> tracks = ShippedTracks();
    std::vector<std::function<std::string()>> jobs;
    for (const std::string& track : tracks)
        for (const char* hands : {"booster", "expert"})
            for (const auto& [trophies, level] :
                 {std::pair(500, 2), std::pair(1500, 4), std::pair(4000, 6), std::pair(7000, 8)})
                for (int seed = 1; seed <= seeds; ++seed)
                    jobs.push_back([=, trophies = trophies, level = level] {
                        ConnectRooms();
                        return RunTrial({.Track = track,
                                         .Hands = hands,
                                         .Seed = seed,
                                         .Level = level,
                                         .PartLevel = 1,
                                         .Trophies = trophies});
                    });
    std::vector<double> leads(tracks.size());
    const std::vector<std::string> answers = RunApart(jobs);
    const std::size_t races = answers.size() / tracks.size();
    for (std::size_t i = 0; i < answers.size(); ++i) {
        const auto race = FromJson<TrialResult>(ParseJson(answers[i]).Value);
        double behind = 0;
        for (const TrialResult::Driver& driver : race.Field) behind += driver.Name.empty() ? 0 : driver.Behind;
        const auto rivals = static_cast<double>(race.Field.size() - 1);
        leads[i / races] += (behind / rivals - race.Behind) / static_cast<double>(races);
    }
    return leads;
}

// How much the player's lead differs between the track that suits him best and the one that suits him worst. A player
// shouldn't know his place from the name of the track.
static Bench favours("track-favours-percent", "%", "<2.5", [] {
    const auto [least, most] = std::ranges::minmax(LeadsByTrack());
    return 100 * (most - least);
});
