#include "reports/PaperRace.h"

#include <algorithm>
#include <cmath>

#include "career/CupManager.h"
#include "engine/base/Random.h"
#include "progression/PlayerProgressionManager.h"
#include "race/drivers/FieldShape.h"
#include "race/drivers/OpponentCar.h"
#include "race/drivers/RivalPace.h"
#include "reports/Hands.h"
#include "vehicle/drive/CarValuesPartsHandling.h"

namespace vexa {

// All these were measured in driven races of all tracks, cars and levels. Differences of time are logarithms: 0.01 is
// about 1 % of a race's time.
//
// With 1 % more top speed, the player needs 0.67 % less time for a race, and a rival 0.83 % less. The player gains less
// because he has to slow down for bends, while rivals keep their pace.
static constexpr float PlayersGain = 0.67f, RivalsGain = 0.83f;
// At a higher difficulty rivals also accelerate faster. With 1 % more difficulty, this saves them 0.027 % of the time.
static constexpr float DifficultyGain = 0.027f;
static constexpr float ReferenceSpeed = 200;  // km/h, the top speed at which PlayersLoss holds
static constexpr float PlayersLoss = 0.048f;  // by which a nearly perfect player is slower than rivals
static constexpr float PlayersLuck = 0.017f, RivalsLuck = 0.017f;  // how far times vary by chance
// One rival fights with the player, and the other rivals drive their own race. These values are for the fight.
static constexpr float UsedAdvantage = 0.7f;  // the share of his advantage that a quicker rival uses
static constexpr float CatchUp = 0.042f;      // by which a slower rival comes closer to the player
static constexpr float DuelsLuck = 0.02f;

// How much slower the player is than a rival who fights with him. `behind` is the same number for a rival who drives
// his own race. Below 0 the player is quicker.
static float BehindInDuel(float behind) {
    const bool isRivalQuicker = behind > 0;
    if (isRivalQuicker) return behind * UsedAdvantage;
    return std::min(behind + CatchUp, 0.0f);  // a slower rival catches up, but doesn't get ahead
}

// A random number of the normal distribution.
static float Luck() {
    float sum = -6;
    for (int i = 0; i < 12; ++i) sum += Random::Shared().Range(0.0f, 1.0f);
    return sum;
}

int GuessPlace(const Hands& hands) {
    const RaceObject& race = *CupManager::Instance().ActiveRace;
    const PlayerData& player = *PlayerData::Self;
    const CarValues& own = player.PlayerBuilds.ActiveCar();
    CarValuesPartsHandling tuned;
    tuned.Attributes = player.PlayerBuilds.ActiveBuild()->GetBuildAttributes();
    // How much slower the player is than a rival whose top speed is `ReferenceSpeed`. `hands.Slower` is what this
    // player loses to a nearly perfect one.
    const float loss = PlayersLoss + hands.Slower + PlayersLuck * Luck() -
                       PlayersGain * std::log(tuned.GetTopSpeed(own) / ReferenceSpeed);
    const float difficulty = PlayerProgressionManager::Instance().Difficulty();
    const float usualPace = RivalPace::For(&player, difficulty);
    const auto& rivals = race.BaseData.Opponents;
    const std::vector<float> forms = FieldShape::Draw(rivals.size());  // each rival's pace, as a share of `usualPace`
    int place = 0;
    for (std::size_t i = 0; i < rivals.size(); ++i) {
        // A rival's top speed lies halfway between his car's and the player's, as in Drv_AICarController::MeetRival.
        const float topSpeed = (CarValuesPartsHandling::GetUntunedTopSpeed(*rivals[i]->Build.Car->BaseCarValues()) +
                                CarValuesPartsHandling::GetUntunedTopSpeed(own)) /
                               2;
        // By how much the player is slower than this rival; below 0 when he is quicker.
        const float behind = loss + RivalsGain * std::log(forms[i] * usualPace * topSpeed / ReferenceSpeed) +
                             DifficultyGain * std::log(difficulty);
        // The first rival fights with the player, but not in races of one lap.
        const bool isDuel = i == 0 && race.BaseData.LapCount > 1;
        // By chance, the rival loses this much time. Below 0 he gains some.
        const float rivalsBadLuck = (isDuel ? DuelsLuck : RivalsLuck) * Luck();
        const bool isRivalAhead = (isDuel ? BehindInDuel(behind) : behind) > rivalsBadLuck;
        if (isRivalAhead) ++place;
    }
    return place;
}

std::shared_ptr<RaceObject> DriveOnPaper(int place) {
    const std::shared_ptr<RaceObject> race = CupManager::Instance().ActiveRace;
    race->Player.SelectedCar = &PlayerData::Self->PlayerBuilds.ActiveCar();
    static Ref<Object> lastGrid;  // stays until the next race: the results name its cars
    if (lastGrid) lastGrid->DestroyNow();
    Object& grid = Object::Create("Grid");
    lastGrid = &grid;
    std::vector<CarBaseData*> order;
    for (const auto& driver : *race->RaceInfo.OpponentData) {
        auto& car = Object::Create(driver->Name, &grid).Add<OpponentCar>();
        car.Data = driver;
        order.push_back(&car);
    }
    auto& player = Object::Create("Driver", &grid).Add<PlayerCar>();
    race->Player.PlayerCar = &player;
    order.insert(order.begin() + place, &player);

    RaceObjectResults& results = race->Results;
    results.LapTimes = std::make_shared<std::vector<std::shared_ptr<PlayerLapTimes>>>();
    results.FinalPositions.clear();
    constexpr int Laps = 1;
    float seconds = 60;  // the winner's time; each car takes a second more than the one before it
    for (CarBaseData* car : order) {
        const auto laps = std::make_shared<PlayerLapTimes>(car, Laps);
        laps->AddLapTime(seconds++);
        results.FinalPositions.push_back(laps);
        if (car == &player)
            results.LapTimes->insert(results.LapTimes->begin(), laps);  // the player's laps come first
        else
            results.LapTimes->push_back(laps);
    }
    return race;
}

}  // namespace vexa
