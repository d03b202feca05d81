#include "app/Boot.h"
#include "benches/Bench.h"
#include "core/UseEngine.h"
#include "gamedata/MasterCatalog.h"
#include "gamedata/RacingLeague.h"
#include "reports/Apart.h"
#include "reports/Trial.h"

using namespace vexa;

namespace {

struct TriedCar {
    std::string League;
    int Power = 0;
    double Seconds = 0;  // of a quick lap on each track
};

}  // namespace

// Each at a few of its levels, by somebody with practice.
static std::vector<TriedCar> TryAllCars() {
    const std::string tracks[] = {"desert_1", "desert_4", "forest_2"};
    std::vector<TriedCar> cars;
    std::vector<std::function<std::string()>> jobs;
    for (const CarValues* car : MasterCatalog::AllCars())
        for (const int level : {1, 4, 7, 10}) {
            cars.push_back({car->LeagueId()});
            for (const std::string& track : tracks)
                jobs.push_back([=] {
                    ConnectRooms();
                    return RunHotLaps({.Track = track, .Hands = "expert", .Laps = 8, .Car = car->Id, .Level = level});
                });
        }
    const std::vector<std::string> answers = RunApart(jobs);
    for (std::size_t i = 0; i < answers.size(); ++i) {
        const auto laps = FromJson<HotLapResult>(ParseJson(answers[i]).Value);
        TriedCar& car = cars[i / std::size(tracks)];
        car.Power = laps.Power;
        car.Seconds += static_cast<double>(laps.Seconds);
    }
    return cars;
}

// By how much a car can be slower than another one of its league that has less power.
static Bench power("power-misleads-percent", "%", "<3.5", [] {
    const std::vector<TriedCar> cars = TryAllCars();
    double most = 0;
    for (const TriedCar& strong : cars)
        for (const TriedCar& weak : cars)
            if (strong.League == weak.League && strong.Power >= weak.Power)
                most = std::max(most, 100 * (strong.Seconds / weak.Seconds - 1));
    return most;
});

// The place of each car, by somebody who boosts, in the middle of a career.
static std::vector<double> PlacesOf(const std::vector<const CarValues*>& cars) {
    constexpr int seeds = 12;
    const std::string tracks[] = {"desert_1", "desert_3", "desert_6", "forest_1", "forest_2", "forest_4"};
    std::vector<std::function<std::string()>> jobs;
    for (const CarValues* car : cars)
        for (const std::string& track : tracks)
            for (int seed = 1; seed <= seeds; ++seed)
                jobs.push_back([=] {
                    ConnectRooms();
                    return RunTrial({.Track = track,
                                     .Hands = "booster",
                                     .Seed = seed,
                                     .Level = 5,
                                     .Parts = 1,
                                     .Trophies = 4000,
                                     .Car = car->Id});
                });
    std::vector<double> places(cars.size());
    const std::vector<std::string> answers = RunApart(jobs);
    const std::size_t races = answers.size() / cars.size();
    for (std::size_t i = 0; i < answers.size(); ++i)
        places[i / races] += FromJson<TrialResult>(ParseJson(answers[i]).Value).Place / static_cast<double>(races);
    return places;
}

// How much further behind a car comes home than another one of its league that is as rare or less: nobody wins his
// dream only to lose in it.
static Bench dream("dream-car-places", "places", "<0.6", [] {
    const auto all = MasterCatalog::AllCars();
    const std::vector<const CarValues*> cars(all.begin(), all.end());
    const std::vector<double> places = PlacesOf(cars);
    double most = 0;
    for (std::size_t i = 0; i < cars.size(); ++i)
        for (std::size_t j = 0; j < cars.size(); ++j)
            if (cars[i]->League == cars[j]->League && cars[i]->RarityId() > cars[j]->RarityId())
                most = std::max(most, places[i] - places[j]);
    return most;
});
