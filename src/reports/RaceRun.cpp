#include "reports/RaceRun.h"

#include <chrono>
#include <cstdio>
#include <cstdlib>
#include <numeric>

#include "backend/GameConfig.h"
#include "core/flow/StateManager.h"
#include "engine/base/Application.h"
#include "engine/base/Files.h"
#include "engine/base/Random.h"
#include "gamedata/MasterCatalog.h"
#include "player/CatalogOpponents.h"
#include "progression/AiDifficultyCalculator.h"
#include "race/drivers/OpponentCarBuilder.h"
#include "track/build/LoadTrack.h"
#include "vehicle/assembly/PlayableCarBuilder.h"
#include "vehicle/input/Drv_KeyboardInputs.h"

namespace vexa {

static constexpr float LongestRace = 600;
static constexpr float Frame = 1 / 60.0f;
static constexpr float Departure = 5;  // seconds after the lights, by when everybody drives
static constexpr const char* NewPlayersCar = "v_str#3";
static constexpr const char* PlayersName = "(YOU)";

namespace {

// Steers towards a point a little ahead on the road, with full gas: what a player does who is new to the game.
class ProgramDriver : public Component {
public:
    const Spline* Path = nullptr;

    void OnFixedStep() override {
        auto& car = *Owner().Get<Drv_CarControllerV3>();
        const Vector3 position = car.rigid().StepPosition();
        if (_look-- <= 0) {
            _at = Path->Nearest(position, 1).Fraction;
            _look = 5;
        }
        const Vector3 forward = car.rigid().StepRotation() * Vector3::Forward;
        const Vector3 way = Path->At(_at + (9 + car.speed() * 0.13f) / Path->Length()) - position;
        const float off = SignedAngle({forward.X, 0, forward.Z}, {way.X, 0, way.Z}, Vector3::Up);
        car.Inputs().Add(1, 1, std::clamp(off / 20, -1.0f, 1.0f), 0);
    }

private:
    float _at = 0;
    int _look = 0;
};

// Goes on when the player is through: the report wants everybody's time.
class WholeRace : public StateRaceAI {
public:
    std::function<void(CarBaseData& car, float seconds)> LapEnded;

    void CompetitorFinishedLap(CarBaseData& car) override {
        StateRaceAI::CompetitorFinishedLap(car);
        if (LapEnded) LapEnded(car, _activeRace->Results.LapTimesOf(car)->LastLap());
    }
    void PlayerFinishedRace(CarBaseData& car) override { OpponentFinishedRace(car); }
};

// Holds a race together while it runs.
class Runner {
public:
    explicit Runner(const RaceRunSettings& settings) : _settings(settings) {}

    RaceRunResult Run() {
        const auto start = std::chrono::steady_clock::now();
        if (!Prepare()) return std::move(_result);
        const double from = Time::Now();
        const auto driven = std::chrono::steady_clock::now();
        while (!IsOver() && Time::Now() - from < LongestRace) {
            World::Instance().Frame(Frame);
            _state->UpdateState();
            WatchPlaces();
            WatchTrouble();
        }
        const auto end = std::chrono::steady_clock::now();
        const auto seconds = [](auto a, auto b) { return std::chrono::duration<double>(b - a).count(); };
        _result.SimulatedSeconds = Time::Now() - from;
        _result.WallSeconds = seconds(start, end);
        _result.StepMicroseconds =
            seconds(driven, end) * 1e6 / (_result.SimulatedSeconds / static_cast<double>(Time::FixedStep));
        Collect();
        World::Instance().Clear();
        return std::move(_result);
    }

private:
    bool Prepare() {
        World& world = World::Instance();
        world.Clear();
        Random::Shared() = Random(static_cast<std::uint64_t>(_settings.Seed));
        OpponentCarBuilder::strategyIndex = 0;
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
        _state = &scene.Add<WholeRace>();
        _state->LapEnded = _settings.LapEnded;
        _state->RaceTimer = &scene.Add<RaceTimer>();
        _state->RaceTimer->SetEnabled(false);
        _state->inspPositionTracker = &scene.Add<AIRacePositionTracker>();
        _state->CarKilled.Add([this](CarBaseData& car, KillReason reason) {
            static constexpr const char* Reasons[] = {"kill zone", "stuck", "off the road", "wrong checkpoint"};
            ++_kills[&car];
            Note(car.Name() + " put back: " + Reasons[static_cast<int>(reason)]);
        });
        const auto nothing = [](const auto&) {};
        _state->InitializeState(_race, nothing, nothing, nothing);
        for (int i = 0; i < 120; ++i) world.Frame(Frame);  // the countdown, in which cars settle
        stack.SetActiveState(_state);
        return true;
    }

    void BuildCars() {
        AiDifficultyCalculator difficulty;
        for (const auto& player : GetOpponents(_settings.Cars - _settings.Player)) {
            auto opponent = std::make_shared<OpponentData>();
            opponent->UserId = player->Profile.Id;
            opponent->Name = player->Profile.Name;
            opponent->CountryCode = player->Profile.CountryCode;
            opponent->Avatar = player->Profile.Avatar;
            opponent->Build = *player->PlayerBuilds.ActiveBuild();
            opponent->Bot = true;
            _race->BaseData.Opponents.push_back(std::move(opponent));
        }
        OpponentCarBuilder::BuildOpponentCars(*_race, 0, difficulty.DifficultyMultiplier(0));
        if (!_settings.Player) return;
        PlayerCar& car = PlayableCarBuilder::BuildPlayerCar(MasterCatalog::GetCarAssetData(NewPlayersCar));
        car.Owner().Name = PlayersName;
        OpponentCarBuilder::PutBackWhenLost(car);
        if (auto* keys = car.Owner().Get<Drv_KeyboardInputs>()) car.Owner().Remove(*keys);
        _race->Player.PlayerCar = &car;
    }

    // The player stands last, and the strongest opponent beside him.
    void PutOnGrid(Track& track) {
        std::vector<CarBaseData*> cars = Cars();
        std::size_t slot = std::min(track.StartPositions.size(), cars.size());
        for (CarBaseData* car : cars) {
            const Object& place = *track.StartPositions[--slot];
            car->drv()->rigid().Teleport(place.Position() + Vector3{0, 1, 0}, place.Rotation());
            if (slot == 0) break;
        }
        OpponentCarBuilder::GiveRoutes(track, _race->BaseData.OpponentCars);
        if (_race->Player.PlayerCar) _race->Player.PlayerCar->Owner().Add<ProgramDriver>().Path = track.CenterLine();
    }

    std::vector<CarBaseData*> Cars() const {
        std::vector<CarBaseData*> cars;
        if (PlayerCar* player = _race->Player.PlayerCar) cars.push_back(player);
        for (const Ref<OpponentCar>& car : _race->BaseData.OpponentCars) cars.push_back(car);
        return cars;
    }

    // Everybody drives to the end, also behind the player.
    bool IsOver() const {
        for (const auto& times : *_race->Results.LapTimes)
            if (!times->LapsFinished()) return false;
        return true;
    }

    void Note(const std::string& text) {
        char time[16];
        std::snprintf(time, sizeof time, "%7.2f ", static_cast<double>(_state->RaceTimer->RaceTime));
        _result.Events.push_back(time + text);
    }

    // A new place counts once it has been held for two seconds, after the first lap.
    void WatchPlaces() {
        for (CarBaseData* car : Cars()) {
            Held& held = _places[car];
            const bool first = _state->CompetitorCheckpointStatus[car].CurrentLap == 0;
            if (car->CurrentPosition != held.Seen) held = {car->CurrentPosition, held.Counted, 0};
            held.Seconds += Frame;
            if (held.Seconds < 2 || held.Counted == held.Seen) continue;
            if (held.Counted > 0 && !first && held.Seen < held.Counted) {
                ++_result.PlaceChanges;
                Note(car->Name() + " takes place " + std::to_string(held.Seen));
            }
            held.Counted = held.Seen;
        }
    }

    void WatchTrouble() {
        for (CarBaseData* car : Cars()) {
            const Drv_CarControllerV3& drive = *car->drv();
            if (!drive.canControl()) continue;
            Trouble& trouble = _trouble[car];
            if (car->Owner().Up().Y < 0.5f) trouble.Tipped += Frame;
            if (drive.speed() < 5 && _state->RaceTimer->RaceTime > Departure) trouble.Stalled += Frame;
        }
    }

    void Collect() {
        for (CarBaseData* car : Cars()) {
            RaceRunCar entry;
            entry.Name = car->Name();
            const auto times = _race->Results.LapTimesOf(*car);
            const auto& order = _race->Results.FinalPositions;
            const auto place = std::find(order.begin(), order.end(), times);
            entry.Place = place == order.end() ? 0 : static_cast<int>(place - order.begin()) + 1;
            entry.Laps.assign(times->LapDurations().begin(), times->LapDurations().begin() + times->LapIndex());
            entry.Kills = _kills[car];
            entry.Tipped = _trouble[car].Tipped;
            entry.Stalled = _trouble[car].Stalled;
            _result.Cars.push_back(entry);
        }
        std::sort(_result.Cars.begin(), _result.Cars.end(), [](const RaceRunCar& a, const RaceRunCar& b) {
            return (a.Place ? a.Place : 99) < (b.Place ? b.Place : 99);
        });
    }

    struct Held {
        int Seen = 0, Counted = 0;
        float Seconds = 0;
    };
    struct Trouble {
        float Tipped = 0, Stalled = 0;
    };
    const RaceRunSettings& _settings;
    RaceRunResult _result;
    std::shared_ptr<RaceObject> _race;
    WholeRace* _state = nullptr;
    std::map<CarBaseData*, int> _kills;
    std::map<CarBaseData*, Trouble> _trouble;
    std::map<CarBaseData*, Held> _places;
};

}  // namespace

RaceRunResult RunRace(const RaceRunSettings& settings) { return Runner(settings).Run(); }

int RunHeadlessRace(const std::vector<std::string>& arguments) {
    RaceRunSettings settings;
    for (std::size_t i = 0; i < arguments.size(); ++i) {
        const std::string& name = arguments[i];
        const std::string value = i + 1 < arguments.size() ? arguments[i + 1] : "";
        if (i == 0 && !name.starts_with("--")) {
            settings.Track = name;
            continue;
        }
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
            return 2;
        }
        ++i;
    }
    Application::SetHeadless(true);
    SetLogLevel(LogLevel::Error);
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

int RunRaceTable(const std::vector<std::string>& arguments) {
    Application::SetHeadless(true);
    SetLogLevel(LogLevel::Error);
    Time::DriveByHand(Time::UnixNow());
    int seeds = 10;
    std::vector<std::string> tracks;
    for (const std::string& argument : arguments)
        if (argument.starts_with("seeds="))
            seeds = std::max(1, std::atoi(argument.c_str() + 6));
        else
            tracks.push_back(argument);
    if (tracks.empty())
        for (const std::string& file : Files::List("tracks")) tracks.push_back(file.substr(file.find('/') + 1));

    std::printf("%-10s %8s %9s %8s %12s %10s %8s   %s\n", "track", "finished", "put back", "most", "last behind",
                "changes", "x real", "the player's places");
    int amongFirst = 0, races = 0;
    for (const std::string& track : tracks) {
        int finished = 0, cars = 0, kills = 0, mostKills = 0, fewestChanges = 1000;
        double spread = 0, simulated = 0, wall = 0;
        std::string places;
        for (int seed = 1; seed <= seeds; ++seed) {
            RaceRunSettings settings;
            settings.Track = track;
            settings.Laps = 3;
            settings.Seed = seed;
            const RaceRunResult result = RunRace(settings);
            if (!result.Problem.empty()) {
                std::fprintf(stderr, "%s\n", result.Problem.c_str());
                return 1;
            }
            float first = 1e9f, last = 0;
            for (const RaceRunCar& car : result.Cars) {
                ++cars;
                finished += car.Place > 0;
                kills += car.Kills;
                mostKills = std::max(mostKills, car.Kills);
                const float total = std::accumulate(car.Laps.begin(), car.Laps.end(), 0.0f);
                if (car.Place > 0) first = std::min(first, total);
                if (car.Place > 0) last = std::max(last, total);
                if (car.Name != PlayersName) continue;
                places += " " + std::to_string(car.Place);
                amongFirst += car.Place >= 2 && car.Place <= 4;
                ++races;
            }
            spread = std::max(spread, static_cast<double>(last / first - 1));
            fewestChanges = std::min(fewestChanges, result.PlaceChanges);
            simulated += result.SimulatedSeconds;
            wall += result.WallSeconds;
        }
        std::printf("%-10s %4d/%-3d %9.2f %8d %10.1f %% %10d %8.0f  %s\n", track.c_str(), finished, cars,
                    static_cast<double>(kills) / cars, mostKills, spread * 100, fewestChanges, simulated / wall,
                    places.c_str());
        std::fflush(stdout);
    }
    std::printf("The player came second to fourth in %d %% of %d races.\n", 100 * amongFirst / std::max(races, 1),
                races);
    return 0;
}

}  // namespace vexa
