/*
 * Writes the player's career into the texts whenever the component is enabled. The totals come
 * from the record of StatsManager, while the favorite car is found by comparing the race times of
 * the cars in the inventory. The texts are a snapshot and don't follow changes while the panel
 * stays enabled.
 */
#include "social/PlayerStatisticsPanel.h"

#include "core/values/FormattingExtensions.h"
#include "core/values/Gval.h"
#include "engine/ui/text/Text.h"
#include "player/record/PlayerData.h"
#include "player/record/StatsManager.h"

namespace vexa {

static const RegisterComponent<PlayerStatisticsPanel> registered("PlayerStatisticsPanel");

// The car that was raced for the longest time. Before the first race it is the player's first car.
static std::string FavoriteCar() {
    const CardAssetData* favorite = nullptr;
    // Lies below any race time, so a car with time 0 can still become the favorite.
    float longest = -1;
    const auto& stats = StatsManager::Instance().StatDictionary;
    for (const auto& car : PlayerData::Self->Inventory.CarDatas) {
        const CardAssetData* asset = car->BaseData();
        // A car without an asset gets the same end() as one without an entry, so both end up with
        // a null `stat` and are skipped.
        const auto found = asset ? stats.find(asset->StatId) : stats.end();
        const auto* stat = found == stats.end() ? nullptr : dynamic_cast<const CarStat*>(found->second);
        // At equal times the earlier car stays: of 0, 40 and 40 the second wins.
        if (!stat || stat->TotalRaceTime <= longest) continue;
        longest = stat->TotalRaceTime;
        favorite = asset;
    }
    return favorite ? favorite->Name() : "-";
}

void PlayerStatisticsPanel::OnEnabled() {
    // Without a player or a record, the texts keep what they held.
    if (!PlayerData::Self || !StatsManager::Instance().Record()) return;
    const Statistics& record = *StatsManager::Instance().Record();
    // Cuts off the fraction: 12.0f gives "12", where to_string of the float would give
    // "12.000000".
    const auto whole = [](float amount) { return std::to_string(static_cast<int>(amount)); };
    inspTotalRaceTime->Value = ToLapTimeFormat(record.OverallLeagueStats.TotalRaceTime);
    inspFavoriteCar->Value = FavoriteCar();
    inspTotalDriftPoints->Value = ToMoneyFormat(record.OverallCarStats.TotalDriftPoints);
    inspTotalAirPoints->Value = ToMoneyFormat(record.OverallCarStats.TotalAirPoints);
    inspTotalCupsWon->Value = std::to_string(record.OverallLeagueStats.CupsWon);
    inspUniqueCars->Value = whole(record.CarsUnlocked.Amount);
    inspUniqueParts->Value = whole(record.PartsUnlocked.Amount);
    inspTotalGoldEarned->Value = ToMoneyFormat(record.CoinsEarned.Amount, Gval::CURRENCY_SOFT);
    inspTotalGoldSpent->Value = ToMoneyFormat(record.CoinsSpent.Amount, Gval::CURRENCY_SOFT);
}

}  // namespace vexa
