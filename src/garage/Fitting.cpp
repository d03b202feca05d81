#include "garage/Fitting.h"

#include <algorithm>

#include "career/CupManager.h"
#include "career/Leagues.h"
#include "core/values/Gval.h"
#include "gamedata/MasterCatalog.h"
#include "garage/CardUpgrade.h"
#include "garage/RacePower.h"
#include "player/record/PlayerData.h"
#include "player/record/PlayerWalletManager.h"
#include "player/saving/ServicesController.h"

namespace vexa {

bool ChooseCar(const std::shared_ptr<InventoryCarData>& car) {
    const bool isActiveNow = Leagues::Drive(car);  // false while the car is locked, or its league closed
    if (!isActiveNow) return false;
    // With a car of another league, the player changes to that league and begins a new cup there.
    CupManager& cups = CupManager::Instance();
    const RacingLeague& league = Leagues::OfActiveCar();
    if (cups.ActiveLeague && cups.ActiveLeague != &league) cups.SetActiveCup(league.Id);
    ServicesController::PlayerDataService().SavePlayerData(PlayerData::Self);
    return true;
}

// FitPart and IsFitted needn't check whether the catalog knows the part, as no page offers an unknown one.
bool FitPart(const std::shared_ptr<InventoryPartData>& part) {
    const auto build = PlayerData::Self->PlayerBuilds.InLeague(part->BaseData()->League->Id);
    if (!build) return false;
    build->Fit(part);
    ServicesController::PlayerDataService().SavePlayerData(PlayerData::Self);
    return true;
}

bool IsFitted(const InventoryPartData& part) {
    const auto build = PlayerData::Self->PlayerBuilds.InLeague(part.BaseData()->League->Id);
    return build && std::ranges::count(build->Parts, &part, &std::shared_ptr<InventoryPartData>::get) > 0;
}

std::vector<std::shared_ptr<InventoryPartData>> BetterParts() {
    const auto build = PlayerData::Self->PlayerBuilds.ActiveBuild();
    CarPartBuild best = *build;
    for (const auto& part : PlayerData::Self->Inventory.CarPartDatas)
        if (part->BaseData()) best.FitIfBetter(part);
    std::erase_if(best.Parts, [&](const auto& part) { return std::ranges::count(build->Parts, part) > 0; });
    return best.Parts;
}

// Both are shares of a car's power.
static constexpr double Noticeable = 0.01;    // the smallest gain that the player feels
static constexpr double WorthAChange = 0.05;  // how much stronger another car must be before he should take it

std::vector<std::shared_ptr<InventoryPartData>> NoticeableParts() {
    const auto build = PlayerData::Self->PlayerBuilds.ActiveBuild();
    const double enough = RacePower(*build) * (1 + Noticeable);
    auto parts = BetterParts();
    std::erase_if(parts, [&](const auto& part) {
        CarPartBuild tried = *build;
        tried.Fit(part);
        return RacePower(tried) < enough;
    });
    return parts;
}

std::vector<std::shared_ptr<InventoryPartData>> PartsToUpgrade() {
    const PlayerBuilds& builds = PlayerData::Self->PlayerBuilds;
    auto parts = builds.ActiveBuild()->Parts;
    std::erase_if(parts, [](const auto& part) { return !CardUpgrade::Of(*part).CanAfford; });
    const auto powerToGain = [&](const auto& part) {
        const auto upgraded = AtLevel(*part, UpgradesInReach::Of(*part).Level);
        return builds.PowerOf(upgraded) - builds.PowerOf(part);
    };
    std::ranges::stable_sort(parts, std::greater(), powerToGain);
    return parts;
}

UpgradesInReach UpgradesInReach::Of(const InventoryCardData& card) {
    InventoryCardData risen = card;  // a copy, which rises level by level
    int coins = 0;                   // for all levels so far
    for (CardUpgrade next = CardUpgrade::Of(risen); next.HasCards; next = CardUpgrade::Of(risen)) {
        if (!PlayerWalletManager::Instance().CanAfford(Gval::CURRENCY_SOFT, coins + next.Price)) break;
        coins += next.Price;
        risen.Amount -= next.RequiredAmount;
        ++risen.StatLevel;
    }
    return {.Level = risen.StatLevel, .Coins = coins};
}

std::shared_ptr<InventoryCarData> StrongerCar() {
    const auto own = PlayerData::Self->PlayerBuilds.ActiveBuild()->Car;
    if (!own || !own->BaseData()) return nullptr;
    std::shared_ptr<InventoryCarData> strongest;
    double toBeat = RacePower(own) * (1 + WorthAChange);
    // Each car counts with all upgrades that the player can pay for. The current car is in this list, too, but it can't
    // beat itself: CarHint looks for a stronger car only when the player can't upgrade the current one.
    for (const auto& car : PlayerData::Self->Inventory.CarDatas) {
        const CardAssetData* card = car->BaseData();  // null for a car that only another version of the game knows
        if (!card || !car->IsUnlocked() || card->League != own->BaseData()->League) continue;
        const auto upgraded = AtLevel(*car, UpgradesInReach::Of(*car).Level);
        const int power = RacePower(upgraded);
        if (power <= toBeat) continue;
        toBeat = power;
        strongest = car;
    }
    return strongest;
}

}  // namespace vexa
