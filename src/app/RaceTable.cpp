#include "app/RaceTable.h"

#include <algorithm>
#include <cstdio>
#include <numeric>
#include <optional>

#include "app/Boot.h"
#include "app/FirstCup.h"
#include "core/UseEngine.h"
#include "protocol/CompactText.h"
#include "reports/Apart.h"
#include "reports/Trial.h"
#include "track/records/LoadTrack.h"

namespace vexa {

// Races are driven here without a picture, by simulated drivers of known skill. "beginner" and "expert" are what their
// names say, "booster" is a beginner who boosts, and "nobody" touches no key. All that happens by chance in a race
// follows from a number, the seed. Each driver drives a race several times, each time with another seed.
//
// RunApart runs each race or career in a process of its own. If that process dies, the answer is an empty text.

// How many seeds each driver gets, unless the arguments say it.
static constexpr int Cups = 20, Careers = 3, RacesOnTrack = 3;
static constexpr const char* FirstCupName = "first-cup";
static constexpr const char* CareerName = "career";
static constexpr const char* Nobody = "nobody";

// Drives a race on each track. The results go track by track, driver by driver and seed by seed.
static std::vector<TrialResult> RunTrials(const std::vector<std::string>& tracks,
                                          const std::vector<std::string>& drivers, int seeds) {
    std::vector<std::function<std::string()>> trials;
    for (const std::string& track : tracks)
        for (const std::string& driver : drivers)
            for (int seed = 1; seed <= seeds; ++seed)
                trials.push_back([track, driver, seed] {
                    ConnectRooms();
                    return RunTrial({.Track = track, .Hands = driver, .Seed = seed});
                });
    std::vector<TrialResult> results;
    for (const std::string& answer : RunApart(trials))
        results.push_back(answer.empty() ? TrialResult{} : FromJson<TrialResult>(ParseJson(answer).Value));
    return results;
}

double RaceTable::HandsOffBehind() {
    const std::vector<TrialResult> results = RunTrials(ShippedTracks(), {Nobody}, 1);
    double behind = 0;
    for (const TrialResult& result : results) behind += static_cast<double>(result.Behind);
    return 100 * behind / static_cast<double>(results.size());
}

// The last column has a number like 312:2 for each cup: the places in its races, and the place in the cup.
static void PrintFirstCups(int seeds) {
    std::printf("%-10s %10s %10s   %s\n", "first cup", "mean place", "in the cup", "places: and in the cup");
    for (const char* driver : {"beginner", "booster", "expert"}) {
        const std::vector<FirstCup> cups = FirstCup::Play(driver, seeds);
        std::printf("%-10s %10.2f %10.2f  ", driver, FirstCup::MeanPlaceOf(cups), FirstCup::MeanCupPlaceOf(cups));
        for (const FirstCup& cup : cups) {
            std::fputs(" ", stdout);
            for (const int place : cup.Places) std::printf("%d", place);
            if (cup.Places.empty())
                std::printf("-");  // the cup broke off
            else
                std::printf(":%d", cup.CupPlace);
        }
        std::puts("");
        std::fflush(stdout);
    }
}

// Prints a line for each race: first the player's car and place, then all drivers. Two numbers follow each driver's
// name: how many percent later than the winner he came in, and his top speed in brackets.
static void PrintEach(const std::vector<TrialResult>& career) {
    int number = 0;
    for (const TrialResult& race : career) {
        std::printf("  %2d %-9s %-8s level %2d power %3d trophies %4d  place %d ", ++number, race.Track.c_str(),
                    race.Car.c_str(), race.Level, race.Power, race.Trophies, race.Place);
        for (const TrialResult::Driver& driver : race.Field)
            std::printf(" %s %.1f (%.0f)", driver.Name.empty() ? "PLAYER" : driver.Name.c_str(),
                        static_cast<double>(driver.Behind * 100), static_cast<double>(driver.TopSpeed));
        std::puts("");
    }
}

// What the careers of one driver have shown. All but the rubs have a value for each race.
struct CareerFigures {
    std::vector<float> Places;
    std::vector<float> Spreads;  // percent by which the last car came later than the winner
    std::vector<float> Changes;  // how often cars changed places
    std::vector<float> Company;  // percent of the race with another car in sight
    std::vector<float> Alone;    // seconds of the longest stretch without another car in sight
    std::vector<float> Rubs;     // how many seconds each rub of his car against a rival's car lasted

    void Add(const TrialResult& race) {
        Places.push_back(static_cast<float>(race.Place));
        Spreads.push_back(race.Spread * 100);
        Changes.push_back(static_cast<float>(race.PlaceChanges));
        Company.push_back(race.Company * 100);
        Alone.push_back(race.Alone);
        Rubs.insert(Rubs.end(), race.Rubs.begin(), race.Rubs.end());
    }
};

// Returns the median for a `percent` of 50, the smallest value for 0 and the largest for 100. Returns 0 when there are
// no values.
static double PercentileOf(std::vector<float> values, std::size_t percent) {
    if (values.empty()) return 0;
    std::ranges::sort(values);
    return static_cast<double>(values[std::min(values.size() * percent / 100, values.size() - 1)]);
}

static void PrintFigureTitles() {
    std::printf("\n%-10s %6s %10s %6s %21s %8s %16s %21s %16s\n", "career", "races", "mean place", "won",
                "last one behind", "8-15 %", "place changes", "rubs, 95 %, longest", "company, alone");
}

// Most columns show the median of the races. "to" stands between the two values within which nine of ten races lie.
static void PrintFigures(const char* driver, const CareerFigures& all) {
    const auto races = static_cast<double>(all.Places.size());
    const auto won = static_cast<double>(std::ranges::count(all.Places, 1.0f));
    // In a good race the last car comes in 8 to 15 % later than the winner.
    const auto good = static_cast<double>(
        std::ranges::count_if(all.Spreads, [](float spread) { return spread >= 8 && spread <= 15; }));
    std::printf("%-10s %6zu %10.2f %4.0f %% ", driver, all.Places.size(),
                std::accumulate(all.Places.begin(), all.Places.end(), 0.0) / races, 100 * won / races);
    std::printf("%5.0f, %2.0f to %2.0f %% %5.0f %% ", PercentileOf(all.Spreads, 50), PercentileOf(all.Spreads, 5),
                PercentileOf(all.Spreads, 95), 100 * good / races);
    std::printf("%6.0f, %2.0f to %2.0f ", PercentileOf(all.Changes, 50), PercentileOf(all.Changes, 5),
                PercentileOf(all.Changes, 95));
    std::printf("%8zu %5.1f s %4.1f s ", all.Rubs.size(), PercentileOf(all.Rubs, 95), PercentileOf(all.Rubs, 100));
    std::printf("%6.0f %% %4.0f s\n", PercentileOf(all.Company, 50), PercentileOf(all.Alone, 50));
    std::fflush(stdout);
}

static void PrintCareers(int seeds, int days, bool listsRaces) {
    PrintFigureTitles();
    static constexpr struct {
        const char* Name;
        const char* Hands;  // the skill with which he drives
        bool Upgrades;      // whether he improves his cars with the cards that he wins
    } drivers[] = {{"beginner", "beginner", true},
                   {"booster", "booster", true},
                   {"idle", "booster", false},
                   {"expert", "expert", true}};
    std::vector<std::function<std::string()>> careers;
    for (const auto& driver : drivers)
        for (int seed = 1; seed <= seeds; ++seed)
            careers.push_back([&driver, seed, days] {
                ConnectRooms();
                return RunCareer({.Hands = driver.Hands, .Seed = seed, .Days = days, .Upgrades = driver.Upgrades});
            });
    const std::vector<std::string> answers = RunApart(careers);
    auto answer = answers.begin();
    for (const auto& driver : drivers) {
        CareerFigures figures;
        for (int seed = 1; seed <= seeds; ++seed, ++answer) {
            if (answer->empty()) continue;
            const auto career = FromJson<std::vector<TrialResult>>(ParseJson(*answer).Value);
            if (listsRaces) {
                std::printf("\n%s, seed %d\n", driver.Name, seed);
                PrintEach(career);
            }
            for (const TrialResult& race : career) figures.Add(race);
        }
        if (!figures.Places.empty()) PrintFigures(driver.Name, figures);
    }
}

// "last ends" tells how much later than the winner the last car comes in.
static void PrintTrackTitles() {
    std::printf("\n%-10s %9s %8s %8s %11s %9s %11s   %s\n", "track", "finished", "put back", "changes", "last ends",
                "winner", "hands off", "places of beginner, booster, expert");
}

static void PrintTrack(const std::string& track, int seeds) {
    const std::vector<std::string> drivers{"beginner", "booster", "expert", Nobody};
    const std::vector<TrialResult> results = RunTrials({track}, drivers, seeds);
    int finished = 0, expected = 0;  // how many cars came to the end of their race, and how many should have
    int mostPutBack = 0;             // the most times that one car was put back on the road in a race
    int fewestChanges = 1000;        // the fewest times that cars changed places in a race
    // A race's spread is how much later than the winner the last car came in, as a share of the winner's time. These
    // are the smallest and the largest spread of all races.
    float closest = 1, widest = 0;
    float longest = 0;  // seconds of the slowest winner
    // The mean lag of a car that nobody drives: how much later than the winner it comes in, as a share of his time.
    float handsOffBehind = 0;
    std::string places;
    auto result = results.begin();
    for (const std::string& driver : drivers) {
        const bool isDriven = driver != Nobody;
        if (isDriven && !places.empty()) places += " ";
        for (int seed = 1; seed <= seeds; ++seed) {
            const TrialResult& race = *result++;
            finished += race.Finished;
            expected += race.Cars;
            if (!isDriven) {
                handsOffBehind += race.Behind / static_cast<float>(seeds);
                const bool cameIn = race.Behind < 1;  // 1 stands for a car that is out of the race
                if (!cameIn) --expected;              // nobody drove this car, so it needn't come in
                continue;
            }
            places += std::to_string(race.Place);
            mostPutBack = std::max(mostPutBack, race.MostKills);
            fewestChanges = std::min(fewestChanges, race.PlaceChanges);
            closest = std::min(closest, race.Spread);
            widest = std::max(widest, race.Spread);
            longest = std::max(longest, race.Seconds);
        }
    }
    std::printf("%-10s %4d/%-4d %8d %8d %6.0f-%2.0f %% %7.0f s %9.0f %%   %s\n", track.c_str(), finished, expected,
                mostPutBack, fewestChanges, static_cast<double>(closest * 100), static_cast<double>(widest * 100),
                static_cast<double>(longest), static_cast<double>(handsOffBehind * 100), places.c_str());
    std::fflush(stdout);
}

int RaceTable::Print(const std::vector<std::string>& arguments) {
    std::optional<int> seeds;
    int days = CareerTrial().Days;
    bool listsRaces = false;
    std::vector<std::string> names;
    for (const std::string& argument : arguments)
        if (argument.starts_with("seeds=") || argument.starts_with("days=")) {
            const auto count = CompactText::ToInt(argument.substr(argument.find('=') + 1));
            if (!count || *count < 1) {
                std::fprintf(stderr, "%s: the number must be 1 or more\n", argument.c_str());
                return 2;
            }
            if (argument.starts_with("days="))
                days = *count;
            else
                seeds = *count;
        } else if (argument == "each")
            listsRaces = true;
        else
            names.push_back(argument);
    std::vector<std::string> known = ShippedTracks();
    known.insert(known.begin(), {FirstCupName, CareerName});
    for (const std::string& name : names) {
        if (std::ranges::find(known, name) != known.end()) continue;
        std::fprintf(stderr, "There is no track %s\n", name.c_str());
        return 2;
    }

    std::vector<std::string> tracks = names.empty() ? known : names;
    // The first cup and the career aren't tracks, and have tables of their own.
    const bool hasFirstCup = std::erase(tracks, FirstCupName) > 0, hasCareer = std::erase(tracks, CareerName) > 0;
    if (hasFirstCup) PrintFirstCups(seeds.value_or(Cups));
    if (hasCareer) PrintCareers(seeds.value_or(Careers), days, listsRaces);
    if (tracks.empty()) return 0;
    PrintTrackTitles();
    for (const std::string& track : tracks) PrintTrack(track, seeds.value_or(RacesOnTrack));
    return 0;
}

}  // namespace vexa
