#include "progression/AiDifficultyCalculator.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <stdexcept>

#include "backend/GameConfig.h"
#include "core/ports/Career.h"
#include "core/values/Gval.h"
#include "core/values/ReadConfig.h"
#include "gamedata/MasterCatalog.h"
#include "player/record/StatsManager.h"

namespace vexa {

static constexpr float WeakerByOpponent = 0.875f;  // the factor from one opponent to the next

static const LeagueStat* StatOfActiveLeague() {
    const std::string league = Ask<Career>().ActiveLeague();
    const RacingLeague& racing = MasterCatalog::GetLeague(league);
    const auto& stats = StatsManager::Instance().StatDictionary;
    const auto found = stats.find(racing.StatId);
    return found == stats.end() ? nullptr : dynamic_cast<const LeagueStat*>(found->second);
}

static const LeagueDifficultyChangeValues& StepsOfActiveLeague() {
    const std::string league = Ask<Career>().ActiveLeague();
    for (const LeagueDifficultyChangeValues& values : GameConfig::CupScoreConfig.LeagueDifficultyChangeValues)
        if (values.Id == league || values.Id.empty()) return values;  // without an id they hold for all leagues
    throw std::out_of_range("No difficulty values for the league \"" + league + "\"");
}

AiDifficultyCalculator AiDifficultyCalculator::Authored() {
    return ReadConfig<AiDifficultyCalculator>("ai-difficulty");
}

int AiDifficultyCalculator::CupWins() const {
    const LeagueStat* stat = StatOfActiveLeague();
    return stat ? stat->CupsWon : 0;
}

int AiDifficultyCalculator::PlayedCups() const {
    const LeagueStat* stat = StatOfActiveLeague();
    return stat ? stat->CupsFinished : 0;
}

float AiDifficultyCalculator::CurrentWinRate() const {
    if (Debug) return DebugWinRate;
    const int wins = CupWins();
    if (wins < 1) return DefaultWinRate;
    // The extra cups count as lost, so that the first cups don't decide alone.
    return static_cast<float>(wins) / static_cast<float>(PlayedCups() + ExtraCupFinished);
}

float AiDifficultyCalculator::CurrentIAPAdjustStrength() const {
    if (Debug) return DebugIAPBought ? IAPAdjustStrength : 0;
    return _currentIAPAdjustStrength;
}

float AiDifficultyCalculator::DifficultyMultiplier(int currentStreak) {
    CurrentStreakType = currentStreak < 0 ? StreakType::Lose : StreakType::Win;
    _currentStreak = std::max(std::abs(currentStreak), 1);  // 0 counts as one win
    const bool isWinning = (Debug ? DebugStreakType : CurrentStreakType) == StreakType::Win;
    const LeagueDifficultyChangeValues& steps = StepsOfActiveLeague();
    const float step = isWinning ? steps.WinStepMultiplier : steps.LoseStepMultiplier;
    const float power = isWinning ? steps.WinStepPower : steps.LoseStepPower;
    return DifficultyMultiplierIntensity() * std::pow(1 + step, power * static_cast<float>(CurrentStreak()));
}

float AiDifficultyCalculator::LimitedMultiplier(int currentStreak) {
    const LeagueDifficultyChangeValues& limits = StepsOfActiveLeague();
    return std::clamp(DifficultyMultiplier(currentStreak), limits.MinimumValue, limits.MaximumValue);
}

float AiDifficultyCalculator::OpponentFactor(int opponent, int carTrophies, float difficultyMultiplier) {
    const float rank = static_cast<float>(carTrophies) / static_cast<float>(Gval::trophyRankLimits.back());
    const float base = Gval::baseDifficultyMultiplier * std::pow(WeakerByOpponent, static_cast<float>(opponent));
    return (rank * Gval::maxRankDynamicDifficultyMultiplier + base) * difficultyMultiplier;
}

int AiDifficultyCalculator::SetCupResult(StreakType result, int streak) {
    // One of the easier cups after a purchase is over.
    if (_currentIAPAdjustDecay > 0) SetIAPBuyAdjust(static_cast<int>(_currentIAPAdjustDecay) - 1);
    // A loss shortens a streak of wins by one, it doesn't end it.
    return streak + (result == StreakType::Win ? 1 : -1);
}

void AiDifficultyCalculator::SetIAPBuyAdjust(int cups) {
    _currentIAPAdjustDecay = static_cast<float>(std::max(cups, 0));
    _currentIAPAdjustStrength = cups > 0 ? IAPAdjustStrength : 0;
}

}  // namespace vexa
