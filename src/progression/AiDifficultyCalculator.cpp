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

// Rivals get stronger when the player wins many cups of the active league. Two numbers tell how well he does:
// - the win rate: the share of these cups that he has won;
// - the streak: 1 more after each won cup, 1 less after each lost one.
// A purchase (IAP) could lower the win rate for some cups, to make them easier. None does so yet.

static const LeagueStat* StatOfActiveLeague() {
    const std::string league = Ask<Career>().ActiveLeague();
    const RacingLeague& racing = MasterCatalog::GetLeague(league);
    const auto& stats = StatsManager::Instance().StatDictionary;
    const auto found = stats.find(racing.StatId);
    return found == stats.end() ? nullptr : dynamic_cast<const LeagueStat*>(found->second);
}

static const LeagueDifficultyChangeValues& ValuesOfActiveLeague() {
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
    // The extra cups count as lost, so that the first real ones don't decide too much.
    return static_cast<float>(wins) / static_cast<float>(PlayedCups() + ExtraCupFinished);
}

float AiDifficultyCalculator::CurrentIAPAdjustStrength() const {
    if (Debug) return DebugIAPBought ? IAPAdjustStrength : 0;
    return _currentIAPAdjustStrength;
}

float AiDifficultyCalculator::DifficultyMultiplier(int streak) {
    CurrentStreakType = streak < 0 ? StreakType::Lose : StreakType::Win;
    _currentStreak = std::max(std::abs(streak), 1);  // 0 counts as one win
    const StreakType type = Debug ? DebugStreakType : CurrentStreakType;
    const bool isWinning = type == StreakType::Win;
    const LeagueDifficultyChangeValues& values = ValuesOfActiveLeague();
    const float step = isWinning ? values.WinStepMultiplier : values.LoseStepMultiplier;
    const float power = isWinning ? values.WinStepPower : values.LoseStepPower;
    const float byStreak = std::pow(1 + step, power * static_cast<float>(CurrentStreak()));  // below 1 for losses
    const float byWinRate = DifficultyMultiplierIntensity();  // 1 when the win rate is `Target`
    return byWinRate * byStreak;
}

float AiDifficultyCalculator::LimitedMultiplier(int streak) {
    const LeagueDifficultyChangeValues& limits = ValuesOfActiveLeague();
    return std::clamp(DifficultyMultiplier(streak), limits.MinimumValue, limits.MaximumValue);
}

float AiDifficultyCalculator::OpponentFactor(int opponent, int playersCarTrophies, float difficultyMultiplier) {
    constexpr float WeakerByOpponent = 0.875f;  // the factor from one opponent to the next
    const float base = Gval::baseDifficultyMultiplier * std::pow(WeakerByOpponent, static_cast<float>(opponent));
    const float rank = static_cast<float>(playersCarTrophies) / static_cast<float>(Gval::trophyRankLimits.back());
    return (rank * Gval::maxRankDynamicDifficultyMultiplier + base) * difficultyMultiplier;
}

int AiDifficultyCalculator::SetCupResult(StreakType result, int streak) {
    const int easierCups = static_cast<int>(_currentIAPAdjustDecay);
    if (easierCups > 0) SetIAPBuyAdjust(easierCups - 1);
    return streak + (result == StreakType::Win ? 1 : -1);
}

void AiDifficultyCalculator::SetIAPBuyAdjust(int cups) {
    _currentIAPAdjustDecay = static_cast<float>(std::max(cups, 0));
    _currentIAPAdjustStrength = cups > 0 ? IAPAdjustStrength : 0;
}

}  // namespace vexa
