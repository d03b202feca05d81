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
