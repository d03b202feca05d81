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
    double Seconds = 0;  // of the best laps on three tracks, added up
};

}  // namespace

// Every car at four of its levels, driven by an expert.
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

// By how many percent a car is slower than one of its league that has no more power, in the worst case.
static Bench power("power-misleads-percent", "%", "<3.5", [] {
    const std::vector<TriedCar> cars = TryAllCars();
    double most = 0;
    for (const TriedCar& strong : cars)
        for (const TriedCar& weak : cars)
            if (strong.League == weak.League && strong.Power >= weak.Power)
                most = std::max(most, 100 * (strong.Seconds / weak.Seconds - 1));
    return most;
});

// The mean place that a beginner who boosts reaches in each of these cars, in the middle of his career.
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
                                     .PartLevel = 1,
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

// By how many places a rare car finishes behind a more common one of its league, in the worst case. A player who has
// won the car of his dreams mustn't lose because of it.
static Bench dream("dream-car-places", "places", "<0.6", [] {
    const std::vector<const CarValues*>& cars = MasterCatalog::AllCars();
    const std::vector<double> places = PlacesOf(cars);
    double most = 0;
    for (std::size_t rare = 0; rare < cars.size(); ++rare)
        for (std::size_t common = 0; common < cars.size(); ++common)
            if (cars[rare]->League == cars[common]->League && cars[rare]->RarityId() > cars[common]->RarityId())
                most = std::max(most, places[rare] - places[common]);
    return most;
});
