#include "race/drivers/RivalPace.h"

#include <algorithm>
#include <cmath>

#include "core/ports/RaceEvents.h"
#include "core/values/ReadConfig.h"
#include "gamedata/CardDataCalculator.h"
#include "player/record/PlayerData.h"
#include "progression/AiDifficultyCalculator.h"

namespace vexa {

static const RivalPace& Authored() {
    static const auto pace = ReadConfig<RivalPace>("rival-pace");
    return pace;
}

// The car's power, as its model and its level give it. The parts that are fitted to the car don't count.
static double PowerOf(const InventoryCarData& car) { return CardDataCalculator().CalculateCardSpec(&car); }

// When a car rises to a new level, the rivals learn of its new power little by little, race by race. The power that
// they know so far is kept in the player's record, as a modifier for each car. In this file, such a modifier is called
// the car's mark.
static std::string NameOfMark(const InventoryCarData& car) { return "Known Power " + car.Id; }

// The power of the car as the rivals know it: its mark, or its present power when it has none. A mark below the power
// that the car had at level 1, or above its present power, is damaged and doesn't count.
static double KnownPower(const PlayerData& player, const InventoryCarData& car) {
    const auto& marks = player.Progression.Modifiers;
    const auto mark = std::ranges::find(marks, NameOfMark(car), &PlayerModifier::Id);
    const double first = PowerOf(InventoryCarData(car.Id, 1)), present = PowerOf(car);
    return mark != marks.end() && mark->Value >= first && mark->Value <= present ? mark->Value : present;
}

// The mean power of the cars that the player has raced, in all leagues or only in `league`, weighted by how much he has
// raced each; 0 when he has raced none.
static double UsualPower(const PlayerData& player, const RacingLeague* league = nullptr) {
    double power = 0, trophies = 0;
    for (const auto& car : player.Inventory.CarDatas) {
        const CarValues* values = car->BaseCarValues();  // another version of the game may have had more cars
        if (!values || (league && values->League != league)) continue;
        power += car->Trophies * KnownPower(player, *car);
        trophies += car->Trophies;
    }
    return trophies > 0 ? power / trophies : 0;
}

// A factor on the rivals' pace. The stronger the player's car is, compared with the cars that he usually races, the
// faster the rivals are.
static float PaceForCar(const PlayerData& player, const InventoryCarData& car) {
    const CarValues* values = car.BaseCarValues();
    if (!values) return 1;
    const double power = KnownPower(player, car);
    const double usualPower = UsualPower(player);
    if (usualPower == 0) return 1;  // the player hasn't raced yet

    // First, the cars that the player usually races in this league are compared with those that he usually races in all
    // leagues. In a league that is new to him, `car` itself counts as the usual one.
    const double racedInLeague = UsualPower(player, values->League);
    const bool hasRacedInLeague = racedInLeague > 0;
    const double usualInLeague = hasRacedInLeague ? racedInLeague : power;
    const double leaguesAdvantage = usualInLeague / usualPower;

    // Then `car` is compared with the cars that the player usually races in this league. When he has chosen a stronger
    // car, the rivals make up for only a part of its advantage. ByChoice says how much: from 0, nothing, to 1, all of
    // it.
    const double carsAdvantage = power / usualInLeague;
    const double countedAdvantage = std::pow(carsAdvantage, static_cast<double>(Authored().ByChoice));
    return Authored().ByPower.At(static_cast<float>(leaguesAdvantage * countedAdvantage));
}

float RivalPace::For(const PlayerData* player, float difficulty) {
    const RivalPace& pace = Authored();
    if (!player) return pace.ByCareer.At(0);  // the pace at the beginning of a career
    // The strength of the best rival's car grows with the trophies of the car that the player has raced most.
    const auto& cars = player->Inventory.CarDatas;
    const auto mostRaced = std::ranges::max_element(cars, {}, [](const auto& car) { return car->Trophies; });
    const int trophies = mostRaced == cars.end() ? 0 : (*mostRaced)->Trophies;
    constexpr int BestRival = 0;
    constexpr float UsualDifficulty = 1;
    const float strength = AiDifficultyCalculator::OpponentFactor(BestRival, trophies, UsualDifficulty);
    const auto car = player->ActiveCarCards();
    const float forResults = std::pow(difficulty, pace.ByResults);  // the player's results set the difficulty
    return pace.ByCareer.At(static_cast<float>(player->Progression.CareerTrophies)) * pace.ByStrength.At(strength) *
           (car ? PaceForCar(*player, *car) : 1) * forResults;
}

void RivalPace::GetToKnowCarOf(PlayerData& player) {
    const auto car = player.ActiveCarCards();
    if (!car) return;
    const std::string markName = NameOfMark(*car);
    if (!player.Progression.HasModifier(markName)) player.Progression.AddModifier(markName, PowerOf(*car));
    double& known = player.Progression.GetModifier(markName)->Value;
    // With each race, the power that the rivals know comes closer to the car's real power, by the share ByRace. The
    // last few points always stay unknown, because the result is rounded.
    known = std::round(std::lerp(KnownPower(player, *car), PowerOf(*car), static_cast<double>(Authored().ByRace)));
}

static float PaceOf(const std::vector<RivalPace::Correction>& corrections, const std::string& id) {
    const auto found = std::ranges::find(corrections, id, &RivalPace::Correction::Id);
    return found == corrections.end() ? 1 : found->Pace;
}

float RivalPace::CorrectionOn(const std::string& trackId) { return PaceOf(Authored().ByTrack, trackId); }

// How much a road bends: 0 for a straight one, 1 for a circle of 30 m radius. A bend that is twice as sharp counts four
// times.
static float BendsOf(const Spline& road) {
    constexpr float Step = 5;     // metres from one place where the road is measured to the next
    constexpr float Reach = 20;   // metres over which its direction is taken
    constexpr float Radius = 30;  // metres, of a bend that counts 1
    const auto directionAt = [&](float metres) {
        const Vector3 way = road.At((metres + Reach) / road.Length()) - road.At(metres / road.Length());
        return Vector3{way.X, 0, way.Z};
    };
    float bends = 0;
    for (float at = 0; at < road.Length(); at += Step) {
        const float turn = SignedAngle(directionAt(at), directionAt(at + Reach), Vector3::Up) * DegreesToRadians;
        const float bend = turn * Radius / Reach;
        bends += bend * bend * Step;
    }
    return bends / road.Length();
}

float RivalPace::ForBendsOf(const Track& track) {
    const float authoredPace = GetProperty(track.Data, "rivalPace", 0.0f);  // only the game's own tracks have it
    if (authoredPace > 0) return authoredPace;
    const Spline* road = track.CenterLine();
    if (!road || road->Length() <= 0) return 1;
    constexpr float Grid = 40;  // metres that the player has to make up: he starts last
    const float way = road->Length() * static_cast<float>(track.Data.Laps);
    return Authored().ByBends.At(BendsOf(*road)) * way / (way + Grid);
}

float RivalPace::Against(const CarValues& car) {
    const RivalPace& pace = Authored();
    // Above 1 while a challenge makes this car stronger.
    const auto timesStronger = static_cast<float>(Ask<RaceEvents>().AttributeFactor(car.Id));
    return PaceOf(pace.ByCar, car.Id) * Lerp(1.0f, pace.ByPower.At(timesStronger), pace.ByEvent);
}

}  // namespace vexa
