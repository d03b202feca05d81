#include "reports/RaceRun.h"

#include <chrono>
#include <cstdio>
#include <optional>

#include "backend/GameConfig.h"
#include "engine/base/Application.h"
#include "engine/base/Files.h"
#include "engine/base/Random.h"
#include "gamedata/MasterCatalog.h"
#include "player/CatalogOpponents.h"
#include "protocol/CompactText.h"
#include "race/drivers/OpponentCarBuilder.h"
#include "race/rules/SetUpRace.h"
#include "reports/GuestRace.h"
#include "reports/RaceWatch.h"
#include "track/records/LoadTrack.h"
#include "vehicle/assembly/CarValueControl.h"
#include "vehicle/input/Drv_KeyboardInputs.h"

namespace vexa {

static constexpr const char* NewPlayersCar = "v_str#3";

namespace {

// Steers towards a point a little ahead on the road, with full gas and without boosts, as a new player does.
class ProgramDriver : public Component {
public:
    const Spline* Path = nullptr;

    void OnFixedStep() override {
        auto& car = *Owner().Get<Drv_CarControllerV3>();
        const Vector3 position = car.rigid().StepPosition();
        if (_stepsUntilLook-- <= 0) {
            constexpr int Refinements = 1;  // of the search: a rough place is enough
            _at = Path->Nearest(position, Refinements).Fraction;
            _stepsUntilLook = 5;
        }
        const Vector3 forward = car.rigid().StepRotation() * Vector3::Forward;
        const float ahead = 9 + car.speed() * 0.13f;  // metres: 9, and about half a second's drive; speed() is in km/h
        const Vector3 wanted = Path->At(_at + ahead / Path->Length()) - position;
        const float degreesOff = SignedAngle({forward.X, 0, forward.Z}, {wanted.X, 0, wanted.Z}, Vector3::Up);
        const float gas = 1, steer = std::clamp(degreesOff / 20, -1.0f, 1.0f), brake = 0;
        car.Inputs().Add(gas, Drv_CarInputControls::BoostReleased, steer, brake);
    }

private:
    float _at = 0;            // the car's place on the road, as a fraction of the road's length
    int _stepsUntilLook = 0;  // fixed steps until `_at` is worked out again
};

// Sets up a race and runs it to its end.
class Runner {
public:
    explicit Runner(const RaceRunSettings& settings) : _settings(settings) {}

    RaceRunResult Run() {
        // Time::Now is the time in the game. The steady_clock tells how long the machine works.
        const auto beforeSetup = std::chrono::steady_clock::now();
        if (!Prepare()) return std::move(_result);
        Start();
        const double startInGame = Time::Now();
        const auto beforeRace = std::chrono::steady_clock::now();
        while (!IsOver() && Time::Now() - startInGame < GuestRace::LongestRace) {
            World::Instance().Frame(GuestRace::Frame);
            _rules->UpdatePositions();
            _watch->Frame(GuestRace::Frame);
        }
        const auto afterRace = std::chrono::steady_clock::now();
        const auto seconds = [](auto a, auto b) { return std::chrono::duration<double>(b - a).count(); };
        _result.SimulatedSeconds = Time::Now() - startInGame;
        _result.WallSeconds = seconds(beforeSetup, afterRace);
        const double steps = _result.SimulatedSeconds / static_cast<double>(Time::FixedStep);
        _result.StepMicroseconds = seconds(beforeRace, afterRace) * 1e6 / steps;
        Collect();
        World::Instance().Clear();
        return std::move(_result);
    }

private:
    // Puts the cars on the grid; false, with a problem in the result, when that can't be done.
    bool Prepare() {
        World::Instance().Clear();
        Random::Shared() = Random(static_cast<std::uint64_t>(_settings.Seed));
        OpponentCarBuilder::strategyIndex = 0;  // each run gives the drivers the same strategies
        const bool isConfigured = !GameConfig::CupScoreConfig.LeagueDifficultyChangeValues.empty();
        if (!isConfigured) {
            Problems problems;  // not shown here: the tests report the problems of these documents
            GameConfig::Initialize(GameConfig::Load(GameConfig::Documents(), problems));
        }

        _race = std::make_shared<RaceObject>();
        _race->BaseData.LapCount = _settings.Laps;
        if (!ChooseTrack()) return Refuse("There is no track " + _settings.Track);
        InviteOpponents();
        if (_settings.Player) _race->Player.SelectedCar = &MasterCatalog::GetCarAssetData(NewPlayersCar);
        try {
            SetUpRace(*_race);
        } catch (const std::exception& why) {
            return Refuse(why.what());
        }
        if (!_settings.Player) return true;
        if (!_race->BaseData.TrackInstance->CenterLine())
            return Refuse("The track " + _race->RaceInfo.TrackData.Id + " has no middle line to drive along");
        Object& car = _race->Player.PlayerCar->Owner();
        if (_settings.Parts) FitParts(car);
        PutProgramAtWheel(car);
        return true;
    }

    bool Refuse(std::string problem) {
        _result.Problem = std::move(problem);
        return false;
    }

    bool ChooseTrack() {
        if (_settings.Record) {
            _race->RaceInfo.TrackData = *_settings.Record;
            return true;
        }
        const auto shipped = ReadShippedTrack(_settings.Track);
        if (shipped) _race->RaceInfo.TrackData = *shipped;
        return shipped != nullptr;
    }

    void Start() {
        Object& scene = Object::Create("Race");
        auto& timer = scene.Add<RaceTimer>();
        timer.SetEnabled(false);  // it runs from StartRace on
        _rules = &scene.Add<RaceRules>();
        _rules->EndsWithPlayer = false;  // the report wants everybody's time
        if (_settings.LapEnded)
            for (auto* lapFinished : {&_rules->PlayerFinishedLap, &_rules->OpponentFinishedLap})
                lapFinished->Add(
                    [this](CarBaseData& car, PlayerLapTimes& times) { _settings.LapEnded(car, times.LastLap()); });
        _rules->Prepare(_race, timer, scene.Add<AIRacePositionTracker>());
        constexpr int Countdown = 120;  // frames, in which the cars settle
        for (int i = 0; i < Countdown; ++i) World::Instance().Frame(GuestRace::Frame);
        _rules->StartRace();
        _watch.emplace(*_rules, CarsOf(*_race), _settings.Laps);
    }

    void InviteOpponents() {
        const int opponents = _settings.Player ? _settings.Cars - 1 : _settings.Cars;
        const int mostParts = _settings.Parts ? 5 : 0;  // a car has five slots
        for (const auto& player : GetOpponents(opponents, mostParts)) {
            auto opponent = std::make_shared<OpponentData>(*player);
            opponent->Bot = true;
            _race->BaseData.Opponents.push_back(std::move(opponent));
        }
    }

    void FitParts(Object& car) const {
        const CarValues& model = *_race->Player.SelectedCar;
        constexpr int OneCard = 1;
        CarPartBuild build;
        build.Car = std::make_shared<InventoryCarData>(model.Id, OneCard);
        for (const CarPartAssetData* part : MasterCatalog::AllParts())
            if (part->RarityId() == *_settings.Parts && part->League == model.League)
                build.Fit(std::make_shared<InventoryPartData>(part->Id, OneCard));
        car.Get<CarValueControl>()->ChangeCarValues(model, build);
    }

    void PutProgramAtWheel(Object& car) const {
        if (auto* keys = car.Get<Drv_KeyboardInputs>()) car.Remove(*keys);
        car.Add<ProgramDriver>().Path = _race->BaseData.TrackInstance->CenterLine();
    }

    // The run goes on until the last car has finished, also when the player came in long before.
    bool IsOver() const {
        for (const auto& times : *_race->Results.LapTimes)
            if (!times->LapsFinished()) return false;
        return true;
    }

    void Collect() {
        for (CarBaseData* car : CarsOf(*_race)) {
            RaceRunCar entry;
            entry.Name = car->Name();
            const auto times = _race->Results.LapTimesOf(*car);
            const auto& order = _race->Results.FinalPositions;  // each car is listed by its lap times
            const auto place = std::find(order.begin(), order.end(), times);
            entry.Place = place == order.end() ? 0 : static_cast<int>(place - order.begin()) + 1;
            entry.Laps.assign(times->LapDurations().begin(), times->LapDurations().begin() + times->LapIndex());
            const RaceWatch::Notes& notes = _watch->Of(*car);
            entry.Kills = notes.Kills;
            entry.GreatestLean = notes.GreatestLean;
            entry.Tipped = notes.Tipped;
            entry.Leans = notes.Leans;
            entry.Stalled = notes.Stalled;
            entry.Beside = notes.Beside;
            _result.Cars.push_back(entry);
        }
        _result.Events = std::move(_watch->Events);
        _result.PlaceChanges = _watch->PlaceChanges;
        // By their places; cars without a place come last.
        std::ranges::sort(_result.Cars, {}, [](const RaceRunCar& car) { return std::pair(car.Place == 0, car.Place); });
    }

    const RaceRunSettings& _settings;
    RaceRunResult _result;
    std::shared_ptr<RaceObject> _race;
    RaceRules* _rules = nullptr;
    std::optional<RaceWatch> _watch;
};

}  // namespace

RaceRunResult RunRace(const RaceRunSettings& settings) { return Runner(settings).Run(); }

// If the arguments can't be understood, prints which ones there are, and returns nothing.
static std::optional<RaceRunSettings> ReadSettings(const std::vector<std::string>& arguments) {
    RaceRunSettings settings;
    for (std::size_t i = 0; i < arguments.size(); ++i) {
        const std::string& name = arguments[i];
        const std::string value = i + 1 < arguments.size() ? arguments[i + 1] : "";
        if (i == 0 && !name.starts_with("--")) {
            settings.Track = name;
            continue;
        }
        const auto number = CompactText::ToInt(value);
        const auto rarity = std::ranges::find(RarityIdNames, value);
        if (name == "--cars" && number >= 1 && number <= 6)
            settings.Cars = *number;
        else if (name == "--laps" && number >= 1 && number <= 99)
            settings.Laps = *number;
        else if (name == "--seed" && number)
            settings.Seed = *number;
        else if (name == "--parts" && rarity != std::end(RarityIdNames))
            settings.Parts = static_cast<RarityId>(rarity - std::begin(RarityIdNames));
        else if (name == "--report" && !value.empty())
            settings.Report = value;
        else {
            std::fprintf(
                stderr,
                "--race TRACK [--cars 1..6] [--laps 1..99] [--seed N] [--parts Common|Rare|Epic] [--report FILE]\n");
            return std::nullopt;
        }
        ++i;  // past the value
    }
    return settings;
}

int RunHeadlessRace(const std::vector<std::string>& arguments) {
    const std::optional<RaceRunSettings> settings = ReadSettings(arguments);
    if (!settings) return 2;
    Application::SetHeadless(true);
    Time::DriveByHand(Time::UnixNow());
    const RaceRunResult result = RunRace(*settings);
    if (!result.Problem.empty()) {
        std::fprintf(stderr, "%s\n", result.Problem.c_str());
        return 1;
    }
    const std::string text = ToJson(result).Text(/*indented=*/true) + "\n";
    if (settings->Report.empty())
        std::fputs(text.c_str(), stdout);
    else if (!Files::Write(settings->Report, text))
        return 1;
    return 0;
}

}  // namespace vexa
