/*
 * Runs a race between computer-driven cars without a player and reports places, laps, kills and
 * speed of simulation. RunHeadlessRace turns the arguments into settings, switches the application
 * to headless with a clock driven by hand, and writes the result as JSON. RunRace gives the
 * settings to a Runner, which prepares world, cars and track, steps frames of fixed length until
 * the race is over, and then collects the results. The Runner works on the shared World, Random
 * and Time, so races must run one after another.
 */
#include "debug/RaceRun.h"

#include <chrono>
#include <cstdio>
#include <cstdlib>

#include "backend/GameConfig.h"
#include "core/StateManager.h"
#include "engine/Application.h"
#include "engine/Files.h"
#include "engine/Random.h"
#include "gamedata/MasterCatalog.h"
#include "player/CatalogOpponents.h"
#include "race/OpponentCarBuilder.h"
#include "track/KillCarWhenOffRoad.h"
#include "track/KillCarWhenStuck.h"
#include "track/LoadTrack.h"

namespace vexa {

// In simulated seconds. It ends a race in which some car doesn't reach the finish.
static constexpr float LongestRace = 600;
// The same step for each frame, however long the frame takes to compute.
static constexpr float Frame = 1 / 60.0f;

namespace {

// Holds a race together while it runs.
class Runner {
public:
    explicit Runner(const RaceRunSettings& settings) : _settings(settings) {}

    RaceRunResult Run() {
        const auto start = std::chrono::steady_clock::now();
        // Without a track the result carries just the problem.
        if (!Prepare()) return std::move(_result);
        // Taken after Prepare, so the countdown counts towards WallSeconds but not
        // SimulatedSeconds.
        const double from = Time::Now();
        const auto driven = std::chrono::steady_clock::now();
        while (!IsOver() && Time::Now() - from < LongestRace) {
            World::Instance().Frame(Frame);
            WatchPlaces();
        }
        const auto end = std::chrono::steady_clock::now();
        const auto seconds = [](auto a, auto b) { return std::chrono::duration<double>(b - a).count(); };
        _result.SimulatedSeconds = Time::Now() - from;
        _result.WallSeconds = seconds(start, end);
        // Real time per physics step. With a step of 0.02, 90 simulated seconds are 4500 steps;
        // computed in 0.9 seconds, that gives 200 microseconds.
        _result.StepMicroseconds =
            seconds(driven, end) * 1e6 / (_result.SimulatedSeconds / static_cast<double>(Time::FixedStep));
        // Must come before Clear, since it still reads the cars in the world.
        Collect();
        World::Instance().Clear();
        return std::move(_result);
    }

private:
    bool Prepare() {
        World& world = World::Instance();
        world.Clear();
        // The seed and the strategy index are set anew before the cars are built, so that a race
        // doesn't depend on the one before it.
        Random::Shared() = Random(static_cast<std::uint64_t>(_settings.Seed));
        OpponentCarBuilder::strategyIndex = 0;
        // Loaded only while the configuration is still empty; later races in the same process find
        // it filled.
        if (GameConfig::CupScoreConfig.LeagueDifficultyChangeValues.empty()) {
            Problems problems;
            GameConfig::Initialize(GameConfig::Load(GameConfig::Documents(), problems));
        }

        _race = std::make_shared<RaceObject>();
        _race->BaseData.LapCount = _settings.Laps;
        BuildCars();
        Track* track = LoadTrack(_settings.Track, ObjectMode::Play);
        if (!track) {
            _result.Problem = "There is no track " + _settings.Track;
            return false;
        }
        track->GetTrackData().Laps = _settings.Laps;
        _race->BaseData.TrackInstance = track;
        PutOnGrid(*track);

        Object& scene = Object::Create("Race");
        auto& stack = scene.Add<StateManager>();
        _state = &scene.Add<StateRaceAI>();
        _state->RaceTimer = &scene.Add<RaceTimer>();
        _state->RaceTimer->SetEnabled(false);
        _state->inspPositionTracker = &scene.Add<AIRacePositionTracker>();
        _state->CarKilled.Add([this](CarBaseData& car, KillReason reason) {
            // Indexed by KillReason, so a new reason needs its text at the same position.
            static constexpr const char* Reasons[] = {"kill zone", "stuck", "off the road", "wrong checkpoint"};
            ++_kills[&car];
            Note(car.Name() + " put back: " + Reasons[static_cast<int>(reason)]);
        });
        const auto nothing = [](const auto&) {};
        _state->InitializeState(_race, nothing, nothing, nothing);
        // 120 frames of 1/60 are 2 seconds. The state becomes active only afterwards, when the
        // cars have come to rest.
        for (int i = 0; i < 120; ++i) world.Frame(Frame);  // the countdown, in which cars settle
        stack.SetActiveState(_state);
        return true;
    }

    void BuildCars() {
        Random& random = Random::Shared();
        int layer = 20;
        float base = 1.0f;
        for (const auto& player : GetOpponents(_settings.Cars)) {
            auto opponent = std::make_shared<OpponentData>();
            opponent->UserId = player->Profile.Id;
            opponent->Name = player->Profile.Name;
            opponent->Build = *player->PlayerBuilds.ActiveBuild();
            opponent->Bot = true;
            _race->BaseData.Opponents.push_back(opponent);
            OpponentAICar& car = OpponentCarBuilder::BuildAIOpponentCar(opponent, layer, base);
            car.Owner().GetOrAdd<KillCarWhenStuck>();
            car.Owner().GetOrAdd<KillCarWhenOffRoad>();
            _race->BaseData.OpponentCars.push_back(&car);
            // Gives six cars the layers 20, 21, 22, 25, 26 and 27, leaving out 23 and 24.
            layer = layer == 22 ? 25 : layer + 1;
            // Each car gets a base up to 3% below that of the car before. The sixth thus has at
            // least 0.97 to the fifth power, about 0.86.
            base *= random.Range(0.97f, 1.0f);
        }
    }

    void PutOnGrid(Track& track) {
        std::size_t slot = 0;
        for (const Ref<OpponentCar>& car : _race->BaseData.OpponentCars) {
            // Cars beyond the last start position stay where they were built.
            if (slot == track.StartPositions.size()) break;
            const Object& place = *track.StartPositions[slot++];
            // Placed 1 above the grid, so that a car drops onto the road and doesn't start inside
            // it.
            car->drv()->rigid().Teleport(place.Position() + Vector3{0, 1, 0}, place.Rotation());
        }
        auto routes = track.Owner().GetAllInChildren<Drv_AIWaypointsContainer>(true);
        std::size_t next = 0;
        // Routes are dealt in turn: with 3 routes, the fourth driver gets the first again. Without
        // routes no driver is set up, which also keeps the % from dividing by 0.
        for (const Ref<OpponentCar>& car : _race->BaseData.OpponentCars)
            if (auto* driver = car->Owner().Get<Drv_AICarController>(); driver && !routes.empty())
                driver->InitializeNavigation(track, routes[next++ % routes.size()]);
    }

    // A car enters FinalPositions by finishing, so the race lasts until the last one is in.
    bool IsOver() const { return _race->Results.FinalPositions.size() == _race->BaseData.OpponentCars.size(); }

    void Note(const std::string& text) {
        char time[16];
        std::snprintf(time, sizeof time, "%7.2f ", static_cast<double>(_state->RaceTimer->RaceTime));
        _result.Events.push_back(time + text);
    }

    // A new place counts once it has been held for two seconds, after the first lap.
    void WatchPlaces() {
        for (const Ref<OpponentCar>& ref : _race->BaseData.OpponentCars) {
            OpponentCar* car = ref;
            Held& held = _places[car];
            const bool first = _state->CompetitorCheckpointStatus[car].CurrentLap == 0;
            // Another place restarts the time but keeps the counted place. A car that drops from 3
            // to 4 and is back within two seconds has changed nothing.
            if (car->CurrentPosition != held.Seen) held = {car->CurrentPosition, held.Counted, 0};
            held.Seconds += Frame;
            if (held.Seconds < 2 || held.Counted == held.Seen) continue;
            // Only gains count, so one car passing another isn't counted twice. Counted is 0 until
            // a car has held its first place, which is no gain either.
            if (held.Counted > 0 && !first && held.Seen < held.Counted) {
                ++_result.PlaceChanges;
                Note(car->Name() + " takes place " + std::to_string(held.Seen));
            }
            // Also done for losses and during the first lap, so that later gains are measured from
            // the place last held.
            held.Counted = held.Seen;
        }
    }

    void Collect() {
        for (const Ref<OpponentCar>& car : _race->BaseData.OpponentCars) {
            RaceRunCar entry;
            entry.Name = car->Name();
            const auto times = _race->Results.LapTimesOf(*car);
            const auto& order = _race->Results.FinalPositions;
            const auto place = std::find(order.begin(), order.end(), times);
            // 0 stands for a car that hasn't finished.
            entry.Place = place == order.end() ? 0 : static_cast<int>(place - order.begin()) + 1;
            // Takes the first LapIndex() durations, so a lap still under way is left out.
            entry.Laps.assign(times->LapDurations().begin(), times->LapDurations().begin() + times->LapIndex());
            // A car that was not put back has no entry yet and gets 0 here.
            entry.Kills = _kills[car];
            _result.Cars.push_back(entry);
        }
        std::sort(_result.Cars.begin(), _result.Cars.end(), [](const RaceRunCar& a, const RaceRunCar& b) {
            // Place 0 sorts as 99, which puts cars without a finish last: 0, 2, 1 becomes 1, 2, 0.
            return (a.Place ? a.Place : 99) < (b.Place ? b.Place : 99);
        });
    }

    struct Held {
        // Seen is the place in the latest frame, Counted the last one held long enough, and
        // Seconds the time spent in Seen.
        int Seen = 0, Counted = 0;
        float Seconds = 0;
    };
    // Only a reference, so the settings must outlive the Runner.
    const RaceRunSettings& _settings;
    RaceRunResult _result;
    std::shared_ptr<RaceObject> _race;
    // Belongs to the scene's object, so it is of no use after the world is cleared.
    StateRaceAI* _state = nullptr;
    std::map<CarBaseData*, int> _kills;
    std::map<CarBaseData*, Held> _places;
};

}  // namespace

// Run moves the result out, so a Runner is good for one race.
RaceRunResult RunRace(const RaceRunSettings& settings) { return Runner(settings).Run(); }

int RunHeadlessRace(const std::vector<std::string>& arguments) {
    RaceRunSettings settings;
    for (std::size_t i = 0; i < arguments.size(); ++i) {
        const std::string& name = arguments[i];
        const std::string value = i + 1 < arguments.size() ? arguments[i + 1] : "";
        // The track has no value after it, so this skips the extra step at the loop's end.
        if (i == 0 && !name.starts_with("--")) {
            settings.Track = name;
            continue;
        }
        // Text that isn't a number gives 0, which the ranges for cars and laps refuse.
        const int number = std::atoi(value.c_str());
        if (name == "--cars" && number >= 1 && number <= 6)
            settings.Cars = number;
        else if (name == "--laps" && number >= 1 && number <= 99)
            settings.Laps = number;
        else if (name == "--seed")
            settings.Seed = number;
        else if (name == "--report" && !value.empty())
            settings.Report = value;
        else {
            std::fprintf(stderr, "--race TRACK [--cars 1..6] [--laps 1..99] [--seed N] [--report FILE]\n");
            // 2 means wrong arguments, 1 a race that couldn't start or a report that couldn't be
            // written.
            return 2;
        }
        // Steps over the value that belongs to the option.
        ++i;
    }
    Application::SetHeadless(true);
    // Has to be set before the race, whose limits and durations are read from this clock.
    Time::DriveByHand(Time::UnixNow());
    const RaceRunResult result = RunRace(settings);
    if (!result.Problem.empty()) {
        std::fprintf(stderr, "%s\n", result.Problem.c_str());
        return 1;
    }
    const std::string text = ToJson(result).Text(true) + "\n";
    if (settings.Report.empty())
        std::fputs(text.c_str(), stdout);
    else if (!Files::Write(settings.Report, text))
        return 1;
    return 0;
}

}  // namespace vexa
