#include "career/CupPay.h"

#include <algorithm>

#include "career/Leagues.h"
#include "core/ports/RaceEvents.h"
#include "core/values/Gval.h"
#include "player/record/PlayerWalletManager.h"
#include "player/saving/ServicesController.h"
#include "progression/PlayerProgressionManager.h"

namespace vexa {

// When an advertisement multiplies the reward, this is called again. `times` is then only the part that isn't paid
// yet: 2 when a reward is tripled.
void CupPay::PayPoints(CupReward& reward, int times) {
    const std::size_t last = Gval::chestPointsByPosition.size() - 1;
    const int points = Gval::chestPointsByPosition[std::min(static_cast<std::size_t>(reward.Place), last)] * times;
    const std::string& car = PlayerData::Self->PlayerBuilds.ActiveCar().Id;
    reward.MilestonePoints += Ask<RaceEvents>().GetMilestonePoints(car, points);
    Ask<RaceEvents>().FinishRace(car, points);  // adds them to the challenge of the featured car
    reward.ChestPoints += PlayerWalletManager::Instance().AddLootBoxPoints(points, LootBoxType::Silver);
}

void CupPay::SetCupDifficult(const RacingLeague& league, bool won) {
    PlayerProgressionManager& manager = PlayerProgressionManager::Instance();
    LeagueProgressDTO* progress = manager.GetLeagueProgression(league.Id);
    if (!progress) return;
    // The streak is the number of won cups minus that of lost ones. It is limited, so that the difficulty soon follows
    // when the player's luck turns.
    static constexpr int LongestStreak = 15;
    const int streak =
        manager.AiDifficultyCalc.SetCupResult(won ? StreakType::Win : StreakType::Lose, progress->CurrentStreak);
    progress->CurrentStreak = std::clamp(streak, -LongestStreak, LongestStreak);
}

int CupPay::GivePlayerTrophies(const RacingLeague& league, int amount) {
    PlayerProgressionManager& progression = PlayerProgressionManager::Instance();
    const int before = progression.CareerTrophies();
    const int change = Leagues::LimitLoss(before, amount);
    progression.IncrementTrophies(league.Id, change);
    const int tier = Leagues::TierOf(before), newTier = Leagues::TierOf(before + change);
    // The player is told of his new tier in the menu, not in the race.
    if (tier != newTier) progression.UpdateLeagueProgression(before, before + change, tier, newTier, /*atOnce=*/false);
    // The car's own trophies change by the whole amount: it has no tier that limits a loss.
    if (const auto car = PlayerData::Self->ActiveCarCards()) car->Trophies = std::max(0, car->Trophies + amount);
    ServicesController::PlayerDataService().SavePlayerData(PlayerData::Self);
    return change;
}

}  // namespace vexa
