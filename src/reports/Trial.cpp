#include "reports/Trial.h"

#include <algorithm>
#include <optional>

#include "backend/GameConfig.h"
#include "career/CupManager.h"
#include "engine/base/Application.h"
#include "engine/base/Preferences.h"
#include "engine/base/Random.h"
#include "gamedata/LootTable.h"
#include "gamedata/MasterCatalog.h"
#include "player/record/PlayerData.h"
#include "race/drivers/Drv_AICarController.h"
#include "race/flow/RaceController.h"
#include "race/rules/SetUpRace.h"
#include "race/rules/SettleRace.h"
#include "reports/GuestRace.h"
#include "reports/KeyDriver.h"
#include "reports/PaperRace.h"
#include "reports/RaceWatch.h"
#include "reports/SimulatedPlayer.h"

namespace vexa {

// A car that takes more than this many times as long as the winner counts as not finished.
static constexpr float OutOfTheRace = 2;
static constexpr int RacesADay = 15;

static TrialResult Collect(const RaceWatch& watch, const RaceObject& race, const std::vector<CarBaseData*>& cars) {
    TrialResult result;
    const CarBaseData* player = cars.front();
    result.Cars = static_cast<int>(cars.size());
    result.Seconds = GuestRace::LongestRace;  // when nobody finishes; otherwise the winner's time, found below
    for (const CarBaseData* car : cars) {
        const RaceWatch::Notes& notes = watch.Of(*car);
        result.Kills += notes.Kills;  // times that the car was put back onto the road
        result.Leans += notes.Leans;  // times that it tipped to one side
        result.MostKills = std::max(result.MostKills, notes.Kills);
        if (!watch.IsFinished(*car)) continue;
        ++result.Finished;
        const float finishTime = notes.FinishedAt;
        result.Seconds = std::min(result.Seconds, finishTime);
    }
    // How much later than the winner the car finished, as a share of the winner's time.
    const auto behind = [&](const CarBaseData* car) {
        return watch.IsFinished(*car) ? watch.Of(*car).FinishedAt / result.Seconds - 1 : OutOfTheRace - 1;
    };
    result.Behind = behind(player);
    const RaceWatch::Notes& playersNotes = watch.Of(*player);
    result.PlayersKills = playersNotes.Kills;
    result.Rubs = playersNotes.Rubs;
    result.Company = playersNotes.InCompany / std::max(playersNotes.Raced, 1.0f);
    result.Alone = playersNotes.LongestTimeAlone;
    for (const CarBaseData* car : cars) result.Spread = std::max(result.Spread, behind(car));
    for (const CarBaseData* car : cars) {
        const auto* rival = car->Owner().Get<Drv_AICarController>();  // null in the player's car
        result.Field.push_back({rival ? rival->AIStrategy->Name : "", behind(car),
                                rival ? rival->TopSpeed() : car->drv()->Engine.maxspeed});
    }
    std::ranges::sort(result.Field, {}, &TrialResult::Driver::Behind);
    result.Track = race.RaceInfo.TrackData.Id;
    result.PlaceChanges = watch.PlaceChanges;
    const auto& order = race.Results.FinalPositions;
    const auto place = std::ranges::find(order, player, [](const auto& times) { return times->Competitor(); });
    result.Place = watch.IsFinished(*player) ? static_cast<int>(place - order.begin()) + 1 : result.Cars;
    return result;
}

// Drives the race whose grid is being prepared, with a player of this skill (`Hands`) at the keys.
static std::optional<TrialResult> Race(const Hands& hands) {
    if (!GuestRace::WaitForGrid()) return std::nullopt;
    Object::Create("Driver").Add<KeyDriver>().Hands = hands;
    GuestRace::PressStart();
    World& world = World::Instance();
    while (!GuestRace::IsRacing()) world.Frame(GuestRace::Frame);

    RaceController& controller = *world.FindFirst<RaceController>();
    const RaceObject& race = *controller.ActiveRaceObject;
    RaceRules& rules = *controller.StateRace->Rules;
    const std::vector<CarBaseData*> cars = CarsOf(race);
    // The game stops all cars when the player finishes, but the trial lets them drive on. The game also doesn't count
    // the lap of a car that crosses the line in the same frame as the player, so it is counted here. Without this lap,
    // the car's next checkpoint would count as a wrong one, and the car would be put back again and again.
    race.BaseData.TrackInstance->EventManager->AddListener<EventCompetitorFinishedLap>(
        &controller, [&](const EventCompetitorFinishedLap& event) {
            CarBaseData* car = event.Player;
            const bool isStopped = car && !car->drv()->canControl();
            if (!isStopped) return;
            const bool hasFinishedRace = race.Results.LapTimesOf(*car)->LapsFinished();
            if (!hasFinishedRace) rules.CompetitorFinishedLap(*car);
        });
    RaceWatch watch(rules, cars, race.BaseData.LapCount);
    float winnersTime = 0;  // seconds; 0 until the first car has finished
    for (float passed = 0; passed < GuestRace::LongestRace; passed += GuestRace::Frame) {
        world.Frame(GuestRace::Frame);
        watch.Frame(GuestRace::Frame);
        bool haveAllFinished = true;
        for (CarBaseData* car : cars) {
            if (watch.IsFinished(*car)) {
                if (winnersTime == 0) winnersTime = passed;
                continue;
            }
            haveAllFinished = false;
            // If the game has stopped this car at the player's finish, the trial lets it drive on to its own finish.
            if (GuestRace::IsOver() && !car->drv()->canControl()) car->drv()->SetCanControl(true);
        }
        const bool areOthersTooLate = winnersTime > 0 && passed > winnersTime * OutOfTheRace;
        if (haveAllFinished || areOthersTooLate) break;
    }
    return Collect(watch, race, cars);
}

// A race that nobody drives. The player's place is guessed, and he is paid as if he had reached it.
static TrialResult RaceOnPaper(const Hands& hands) {
    TrialResult result;
    result.Track = CupManager::Instance().ActiveRace->RaceInfo.TrackData.Id;
    const int place = GuessPlace(hands);
    SettleRace(*DriveOnPaper(place));
    result.Place = place + 1;
    return result;
}

// The mean of several guesses at the player's place, counted from 1. They don't change the random numbers of the race.
static float MeanGuess(const Hands& hands) {
    constexpr int times = 20;
    const Random before = Random::Shared();
    float sum = 0;
    for (int i = 0; i < times; ++i) sum += static_cast<float>(GuessPlace(hands) + 1);
    Random::Shared() = before;
    return sum / times;
}

// The same seed gives the same race again, at any speed of the machine.
static void MakeRepeatable(std::uint64_t seed) {
    Application::SetHeadless(true);
    Time::DriveByHand(Time::UnixNow());
    Random::Shared() = Random(seed);
    RandomNumberGenerator::SetRandomizer(Random(seed));
}

std::string RunTrial(const RaceTrial& trial) {
    // Each track gets random numbers of its own. Otherwise the rivals would be in the same form on all tracks.
    MakeRepeatable(static_cast<std::uint64_t>(trial.Seed) * 1000 + std::hash<std::string>()(trial.Track) % 1000);
    const Hands* hands = Hands::Find(trial.Hands);
    if (!hands) return "";
    GuestRace::SignIn();
    const auto build = PlayerData::Self->PlayerBuilds.ActiveBuild();
    build->Car = std::make_shared<InventoryCarData>(trial.Car.empty() ? build->Car->Id : trial.Car, build->Car->Amount,
                                                    trial.Level);
    build->LeagueId = build->Car->BaseData()->League->Id;
    build->Car->Trophies = trial.Trophies;
    // The car gets all common parts of its league, each at the level `PartLevel`.
    if (trial.PartLevel > 0)
        for (const CarPartAssetData* part : MasterCatalog::AllParts())
            if (part->RarityId() == RarityId::Common && part->League == build->Car->BaseData()->League)
                build->Fit(std::make_shared<InventoryPartData>(part->Id, 1, trial.PartLevel));
    PlayerData::Self->PlayerBuilds.PlayerCarBuilds = {build};
    PlayerData::Self->Inventory.CarDatas = {build->Car};
    PlayerData::Self->Progression.CareerTrophies = trial.Trophies;
    CupManager::Instance().SetActiveLeague(build->LeagueId);
    if (trial.EditorTrack)
        GuestRace::GoToEditorTrack(*trial.EditorTrack);
    else
        GuestRace::GoToGrid(trial.Track);
    const std::optional<TrialResult> result = Race(*hands);
    return result ? ToJson(*result).Text() : "";
}

// Reads the configuration, and forgets what an earlier player has left in the preferences.
static void BeginNewGame() {
    Problems problems;  // in the documents; ignored here, as the tests report them
    GameConfig::Initialize(GameConfig::Load(GameConfig::Documents(), problems));
    Preferences::DeleteAll();  // not a real player's: reports have a folder of their own
}

std::string RunCareer(const CareerTrial& trial) {
    MakeRepeatable(static_cast<std::uint64_t>(trial.Seed));
    const Hands* hands = Hands::Find(trial.Hands);
    if (!hands) return "";
    BeginNewGame();
    std::vector<TrialResult> results;
    SimulatedPlayer::Habits habits;
    habits.Upgrades = trial.Upgrades;
    habits.ChangesCars = trial.ChangesCars;
    int day = 0;
    habits.DriveRace = [&] {
        const bool isOnPaper = day < trial.DaysOnPaper;
        // The result tells what these were before the race, which may change them.
        const auto& builds = PlayerData::Self->PlayerBuilds;
        const std::shared_ptr<InventoryCarData> car = builds.ActiveBuild()->Car;
        const int level = car->StatLevel, trophies = PlayerData::Self->ActiveCarTrophies(), power = builds.PowerOf(car);
        const float guess = isOnPaper ? 0 : MeanGuess(*hands);
        if (!isOnPaper) GuestRace::GoToNextRace();
        auto result = isOnPaper ? RaceOnPaper(*hands) : Race(*hands);
        if (!result) return;
        result->Guess = guess;
        result->Car = car->Id;
        result->Level = level;
        result->Trophies = trophies;
        result->Power = power;
        results.push_back(*result);
    };
    SimulatedPlayer player(habits);
    for (; day < trial.Days; ++day) player.PlayDay(RacesADay);
    return ToJson(results).Text();
}

// Returns the seconds of the best lap, or 0 when no lap was finished. Returns nothing when the race scene doesn't open.
static std::optional<float> DriveHotLaps(const HotLapTrial& trial, const Hands& hands) {
    float best = 0;
    const int mostSessions = trial.Laps;  // enough for a driver who finishes at least one lap in each
    for (int laps = 0, session = 0; laps < trial.Laps && session < mostSessions; ++session) {
        GuestRace::GoToHotLaps(trial.Track);
        if (!GuestRace::WaitForGrid()) return std::nullopt;
        Object::Create("Driver").Add<KeyDriver>().Hands = hands;
        GuestRace::PressStart();
        World::Instance().FindFirst<RaceController>()->StateRace->Rules->PlayerFinishedLap.Add(
            [&](CarBaseData&, const PlayerLapTimes& times) {
                ++laps;
                best = best == 0 ? times.FastestHotLap() : std::min(best, times.FastestHotLap());
            });
        for (float passed = 0; laps < trial.Laps && !GuestRace::IsOver() && passed < GuestRace::LongestRace;
             passed += GuestRace::Frame)
            World::Instance().Frame(GuestRace::Frame);
    }
    return best;
}

std::string RunHotLaps(const HotLapTrial& trial) {
    MakeRepeatable(static_cast<std::uint64_t>(trial.Seed));
    const Hands* hands = Hands::Find(trial.Hands);
    if (!hands) return "";
    std::optional<SimulatedPlayer> player;  // must outlive the laps: its end clears the world
    if (trial.Days == 0) {
        GuestRace::SignIn();
        if (!trial.Car.empty()) {
            const auto car = std::make_shared<InventoryCarData>(trial.Car, 1, trial.Level);
            PlayerData::Self->Inventory.CarDatas = {car};
            const auto build = std::make_shared<CarPartBuild>();
            build->Car = car;
            PlayerData::Self->PlayerBuilds.PlayerCarBuilds = {build};
        }
    } else {
        BeginNewGame();
        SimulatedPlayer::Habits habits;
        habits.DriveRace = [&] { RaceOnPaper(*hands); };
        player.emplace(habits);
        for (int day = 0; day < trial.Days; ++day) player->PlayDay(RacesADay);
        player->TakeBestCar();
    }
    const PlayerBuilds& builds = PlayerData::Self->PlayerBuilds;
    HotLapResult result{.Trophies = PlayerData::Self->Progression.CareerTrophies,
                        .Power = builds.ActiveBuild()->GetBuildSpecValue()};
    const std::optional<float> seconds = DriveHotLaps(trial, *hands);
    if (!seconds) return "";
    result.Seconds = *seconds;
    return ToJson(result).Text();
}

}  // namespace vexa
