#include "career/Leagues.h"

#include <algorithm>

#include "backend/GameConfig.h"
#include "career/CupManager.h"
#include "core/values/FormattingExtensions.h"
#include "core/values/Gval.h"
#include "core/values/TextIcons.h"
#include "engine/base/Localization.h"
#include "gamedata/CardDataCalculator.h"
#include "gamedata/MasterCatalog.h"
#include "player/record/PlayerData.h"
#include "player/record/PlayerWalletManager.h"
#include "player/record/StatsManager.h"
#include "player/saving/ServicesController.h"

namespace vexa::Leagues {

bool IsOpen(const RacingLeague& league) {
    if (league.LeagueAvailability == LeagueAvailability::Open) return true;
    return league.LeagueAvailability == LeagueAvailability::CareerTrophyLocked &&
           PlayerData::Self->Progression.CareerTrophies >= league.UnlockTrophyRequirement;
}

const RacingLeague* NextToOpen(int careerTrophies) {
    const RacingLeague* next = nullptr;
    for (const RacingLeague& league : MasterCatalog::AllLeagues())
        if (league.LeagueAvailability == LeagueAvailability::CareerTrophyLocked &&
            league.UnlockTrophyRequirement > careerTrophies &&
            (!next || league.UnlockTrophyRequirement < next->UnlockTrophyRequirement))
            next = &league;
    return next;
}

std::string GoalOf(const RacingLeague& league) {
    if (league.LeagueAvailability != LeagueAvailability::CareerTrophyLocked)
        return league.Name() + " " + Localization::Translate("Career/League/Coming Soon");
    const std::string trophies = ToMoneyFormat(league.UnlockTrophyRequirement);  // as in "1,200"
    return league.Name() + " " + Localization::Translate("Career/League/At", trophies) + " " + TextIcons::Trophy;
}

int TierOf(int careerTrophies) {
    const std::vector<int>& borders = GameConfig::LeagueCalculatorConfig.LeagueClimbRequisites;
    const auto above = std::ranges::upper_bound(borders, careerTrophies);
    return std::max(0, static_cast<int>(above - borders.begin()) - 1);
}

int NextBorder(int careerTrophies) {
    const std::vector<int>& borders = GameConfig::LeagueCalculatorConfig.LeagueClimbRequisites;
    const auto above = std::ranges::upper_bound(borders, careerTrophies);
    return above == borders.end() ? 0 : *above;
}

static int FloorOf(int careerTrophies) {
    const std::vector<int>& borders = GameConfig::LeagueCalculatorConfig.LeagueClimbRequisites;
    return borders.empty() ? 0 : borders[static_cast<std::size_t>(TierOf(careerTrophies))];
}

// A loss never takes a player below the border of his tier.
int LimitLoss(int careerTrophies, int change) {
    return std::max(change, std::min(0, FloorOf(careerTrophies) - careerTrophies));
}

// The league of a car; null when the catalog lacks the car.
static const RacingLeague* LeagueOf(const InventoryCarData& car) {
    const CarValues* values = car.BaseCarValues();
    return values ? values->League : nullptr;
}

bool Drive(const std::shared_ptr<InventoryCarData>& car) {
    const RacingLeague* const league = car ? LeagueOf(*car) : nullptr;
    if (!league || !car->IsUnlocked() || !IsOpen(*league)) return false;
    // Each league has one build. The first of the list is the active one.
    auto& builds = PlayerData::Self->PlayerBuilds.PlayerCarBuilds;
    std::erase(builds, nullptr);
    const auto known = std::ranges::find(builds, league->Id, [](const auto& build) { return build->LeagueId; });
    const auto build = known == builds.end() ? std::make_shared<CarPartBuild>() : *known;
    if (known != builds.end()) builds.erase(known);
    builds.insert(builds.begin(), build);
    build->LeagueId = league->Id;
    build->Car = car;
    return true;
}

std::shared_ptr<InventoryCarData> CarFor(const RacingLeague& league) {
    for (const auto& build : PlayerData::Self->PlayerBuilds.PlayerCarBuilds)
        if (build && build->Car && build->LeagueId == league.Id && LeagueOf(*build->Car) == &league) return build->Car;
    std::shared_ptr<InventoryCarData> best;
    const auto power = [](const auto& car) { return CardDataCalculator().CalculateCardSpec(car.get()); };
    for (const auto& car : PlayerData::Self->Inventory.CarDatas)
        if (car->IsUnlocked() && LeagueOf(*car) == &league && (!best || power(car) > power(best))) best = car;
    return best;
}

bool Enter(const RacingLeague& league) {
    if (!Drive(CarFor(league))) return false;
    CupManager::Instance().SetActiveCup(league.Id);
    ServicesController::PlayerDataService().SavePlayerData(PlayerData::Self);
    return true;
}

const RacingLeague& OfActiveCar() { return *PlayerData::Self->PlayerBuilds.ActiveCar().League; }

Standing StandingIn(const RacingLeague& league) {
    const auto& stats = StatsManager::Instance().StatDictionary;
    const auto found = stats.find(league.StatId);
    const auto* stat = found == stats.end() ? nullptr : dynamic_cast<const LeagueStat*>(found->second);
    const int trophies = stat ? stat->TrophiesEarned : 0;
    const auto* above = std::ranges::upper_bound(RacingLeagueTrophyLimits, trophies);
    const auto* next = std::min(above, std::end(RacingLeagueTrophyLimits) - 1);  // the last one is out of reach
    return {.Rank = static_cast<int>(next - RacingLeagueTrophyLimits) - 1, .Trophies = trophies, .NextRankAt = *next};
}

// In the player's record: he has opened the kit, the crate with which a league begins.
static std::string KitMark(const RacingLeague& league) { return "LeagueKit." + league.Id; }

bool HasKit(const RacingLeague& league) {
    return league.LeagueUnlockChest && IsOpen(league) && !PlayerData::Self->Progression.HasModifier(KitMark(league));
}

void MarkKitAsOpened(const RacingLeague& league) {
    PlayerData::Self->Progression.AddModifier(KitMark(league), 1);  // its value isn't used
}

// The leagues' crates are kept in the order of the catalog.
static std::size_t PlaceInCatalog(const RacingLeague& league) {
    return static_cast<std::size_t>(&league - MasterCatalog::AllLeagues().data());
}

std::string CrateCar(const RacingLeague& league) {
    const LootBoxData& box = PlayerData::Self->Wallet.LootBoxData;
    const std::size_t slot = PlaceInCatalog(league);
    if (!IsOpen(league) || slot >= box.LeagueLootboxAvailable.size() || !box.LeagueLootboxAvailable[slot]) return "";
    // The car that was drawn for this crate, as long as it is the player's and of this league; else the one he drives.
    const std::string& drawn = box.LeagueLootboxCarId[slot];
    for (const auto& car : PlayerData::Self->Inventory.CarDatas)
        if (car->Id == drawn && car->IsUnlocked() && LeagueOf(*car) == &league) return drawn;
    const auto own = CarFor(league);
    return own ? own->Id : "";
}

std::int64_t NextCrate(const RacingLeague& league) {
    const LootBoxData& box = PlayerData::Self->Wallet.LootBoxData;
    const std::size_t slot = PlaceInCatalog(league);
    return slot < box.LastLeagueLootboxGenerationTime.size() ? PlayerWalletManager::NextLeagueLootbox(box, slot) : 0;
}

int CrateCards(const std::string& carId) {
    static constexpr int LeastByRarity[] = {10, 6, 4, 2};
    const auto& cars = PlayerData::Self->Inventory.CarDatas;
    const auto own = std::ranges::find(cars, carId, &InventoryCarData::Id);
    const int level = own == cars.end() ? 1 : (*own)->StatLevel;
    return std::max(LeastByRarity[static_cast<std::size_t>(MasterCatalog::GetCarAssetData(carId).RarityId())],
                    CardDataCalculator().GetRequiredAmountForNextLevel(level) / 2);
}

std::string CrateGoal(const RacingLeague& league) {
    const std::string car = CrateCar(league);
    return Localization::Translate("General/Terms/Win With") + " " + MasterCatalog::GetCarAssetData(car).Name() + " " +
           Localization::Translate("General/Terms/To Gain") + " " + ToCountFormat(CrateCards(car), "Menu/Shop/Cards");
}

int WinCrate(const RacingLeague& league, const std::string& carId) {
    if (carId.empty() || CrateCar(league) != carId) return 0;
    PlayerData::Self->Wallet.LootBoxData.LeagueLootboxAvailable[PlaceInCatalog(league)] = false;
    const int cards = CrateCards(carId);
    PlayerData::Self->Inventory.AddCard(std::make_shared<InventoryCarData>(carId, cards));
    return cards;
}

}  // namespace vexa::Leagues
