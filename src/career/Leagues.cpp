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

// True for a league that opens when the player has enough trophies. Other leagues are open from the start, or can't be
// opened at all yet.
static bool OpensByTrophies(const RacingLeague& league) {
    return league.LeagueAvailability == LeagueAvailability::CareerTrophyLocked;
}

bool IsOpen(const RacingLeague& league) {
    if (league.LeagueAvailability == LeagueAvailability::Open) return true;
    return OpensByTrophies(league) && PlayerData::Self->Progression.CareerTrophies >= league.UnlockTrophyRequirement;
}

const RacingLeague* NextToOpen(int careerTrophies) {
    const RacingLeague* next = nullptr;
    for (const RacingLeague& league : MasterCatalog::AllLeagues()) {
        const bool isClosed = OpensByTrophies(league) && league.UnlockTrophyRequirement > careerTrophies;
        const bool opensBeforeNext = !next || league.UnlockTrophyRequirement < next->UnlockTrophyRequirement;
        if (isClosed && opensBeforeNext) next = &league;
    }
    return next;
}

std::string GoalOf(const RacingLeague& league) {
    if (!OpensByTrophies(league)) return league.Name() + " " + Localization::Translate("Career/League/Coming Soon");
    const std::string trophies = ToMoneyFormat(league.UnlockTrophyRequirement);  // as in "1,200"
    return league.Name() + " " + Localization::Translate("Career/League/At", trophies) + " " + TextIcons::Trophy;
}

// The trophies at which each tier of the career begins, from 0 upwards.
static const std::vector<int>& Borders() { return GameConfig::LeagueCalculatorConfig.LeagueClimbRequisites; }

int TierOf(int careerTrophies) {
    const auto reached = std::ranges::count_if(Borders(), [&](int border) { return border <= careerTrophies; });
    return std::max(0, static_cast<int>(reached) - 1);
}

int NextBorder(int careerTrophies) {
    const auto next = std::ranges::find_if(Borders(), [&](int border) { return border > careerTrophies; });
    return next == Borders().end() ? 0 : *next;
}

// A loss never takes a player below the border of his tier.
int LimitLoss(int careerTrophies, int change) {
    const int border = Borders().empty() ? 0 : Borders()[static_cast<std::size_t>(TierOf(careerTrophies))];
    const int mostLost = std::max(0, careerTrophies - border);
    return std::max(change, -mostLost);
}

// The league of a car; null when the catalog lacks the car.
static const RacingLeague* LeagueOf(const InventoryCarData& car) {
    const CarValues* values = car.BaseCarValues();
    return values ? values->League : nullptr;
}

bool Drive(const std::shared_ptr<InventoryCarData>& car) {
    const RacingLeague* const league = car ? LeagueOf(*car) : nullptr;
    if (!league || !car->IsUnlocked() || !IsOpen(*league)) return false;
    // The player has one build for each league: the car that he drives there, and the parts that he has fitted. When he
    // takes another car, the parts stay in the build, and so the new car has them. The first build in the list is the
    // active one.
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
    // An old record may have a car of another league in the league's build. Such a car can't race here.
    for (const auto& build : PlayerData::Self->PlayerBuilds.PlayerCarBuilds)
        if (build && build->Car && build->LeagueId == league.Id && LeagueOf(*build->Car) == &league) return build->Car;
    // Without a build, the player gets the strongest of his cars for the league.
    std::shared_ptr<InventoryCarData> best;
    const auto power = [](const auto& car) { return CardDataCalculator().CalculateCardSpec(car.get()); };
    for (const auto& car : PlayerData::Self->Inventory.CarDatas)
        if (car->IsUnlocked() && LeagueOf(*car) == &league)
            if (!best || power(car) > power(best)) best = car;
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
    // Bad races cost trophies: the sum can be below 0.
    const int trophies = stat ? std::max(0, stat->TrophiesEarned) : 0;
    // Each limit begins a rank, except the last one, which nobody can reach. It is only there as the NextRankAt of the
    // highest rank.
    constexpr std::size_t HighestRank = std::size(RacingLeagueTrophyLimits) - 2;
    std::size_t rank = 0;
    while (rank < HighestRank && trophies >= RacingLeagueTrophyLimits[rank + 1]) ++rank;
    return {.Rank = static_cast<int>(rank), .Trophies = trophies, .NextRankAt = RacingLeagueTrophyLimits[rank + 1]};
}

// The kit is the crate with which a league begins. When the player has opened it, his record has this mark.
static std::string KitMark(const RacingLeague& league) { return "LeagueKit." + league.Id; }

bool HasKit(const RacingLeague& league) {
    return league.LeagueUnlockChest && IsOpen(league) && !PlayerData::Self->Progression.HasModifier(KitMark(league));
}

void MarkKitAsOpened(const RacingLeague& league) {
    constexpr double AnyValue = 1;
    PlayerData::Self->Progression.AddModifier(KitMark(league), AnyValue);
}

// The functions below are about another crate of the league, not about the kit. This crate holds cards for one of the
// player's cars, and he gets them when he wins a cup in that car. LootBoxData has a crate for each league, in the
// catalog's order of leagues.
static std::size_t PlaceInCatalog(const RacingLeague& league) {
    return static_cast<std::size_t>(&league - MasterCatalog::AllLeagues().data());
}

std::string CrateCar(const RacingLeague& league) {
    const LootBoxData& box = PlayerData::Self->Wallet.LootBoxData;
    const std::size_t slot = PlaceInCatalog(league);
    const bool hasCrate = slot < box.LeagueLootboxAvailable.size() && box.LeagueLootboxAvailable[slot];
    if (!IsOpen(league) || !hasCrate) return "";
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
    static constexpr int FewestByRarity[] = {10, 6, 4, 2};
    const auto& cars = PlayerData::Self->Inventory.CarDatas;
    const auto own = std::ranges::find(cars, carId, &InventoryCarData::Id);
    const int level = own == cars.end() ? 1 : (*own)->StatLevel;
    const auto rarity = static_cast<std::size_t>(MasterCatalog::GetCarAssetData(carId).RarityId());
    return std::max(FewestByRarity[rarity], CardDataCalculator().GetRequiredAmountForNextLevel(level) / 2);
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
