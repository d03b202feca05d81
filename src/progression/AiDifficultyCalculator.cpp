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

// The difficulty is a factor on the strength of all rivals. DifficultyMultiplier works it out from the player's cups in
// the active league, as the product of two factors:
// - `byWinRate`. The win rate is the share of these cups that he has won. Races get harder when it lies above `Target`,
//   and easier when it lies below.
// - `byStreak`. The streak grows by 1 with each cup that he wins, and shrinks by 1 with each cup that he loses. Above 0
//   it makes races harder, below 0 easier.
// A purchase (IAP) could make the next cups easier: for some cups, the win rate would count as lower than it is. No
// purchase does so yet.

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
    // `ExtraCupFinished` adds a few cups that count as lost, though nobody has played them. Without them, the first
    // real cups would decide too much.
    return static_cast<float>(wins) / static_cast<float>(PlayedCups() + ExtraCupFinished);
}

float AiDifficultyCalculator::CurrentIAPAdjustStrength() const {
    if (Debug) return DebugIAPBought ? IAPAdjustStrength : 0;
    return _currentIAPAdjustStrength;
}

float AiDifficultyCalculator::DifficultyMultiplier(int streak) {
    CurrentStreakType = streak < 0 ? StreakType::Lose : StreakType::Win;
    _currentStreak = std::max(std::abs(streak), 1);  // 0 counts as one win
    // While `Debug` is on, fixed values take the place of the player's: here, and in the functions called below.
    const StreakType type = Debug ? DebugStreakType : CurrentStreakType;
    const bool isWinning = type == StreakType::Win;
    const LeagueDifficultyChangeValues& values = ValuesOfActiveLeague();
    const float step = isWinning ? values.WinStepMultiplier : values.LoseStepMultiplier;
    const float power = isWinning ? values.WinStepPower : values.LoseStepPower;
    // The power for losses is below 0, so a streak of losses gives a factor below 1.
    const float byStreak = std::pow(1 + step, power * static_cast<float>(CurrentStreak()));
    const float byWinRate = DifficultyMultiplierIntensity();  // 1 when the win rate is `Target`
    return byWinRate * byStreak;
}

float AiDifficultyCalculator::LimitedMultiplier(int streak) {
    const LeagueDifficultyChangeValues& limits = ValuesOfActiveLeague();
    return std::clamp(DifficultyMultiplier(streak), limits.MinimumValue, limits.MaximumValue);
}

float AiDifficultyCalculator::OpponentFactor(int opponent, int carTrophies, float difficultyMultiplier) {
    constexpr float WeakerByOpponent = 0.875f;  // the factor from one opponent to the next
    const float base = Gval::baseDifficultyMultiplier * std::pow(WeakerByOpponent, static_cast<float>(opponent));
    const float rank = static_cast<float>(carTrophies) / static_cast<float>(Gval::trophyRankLimits.back());
    return (rank * Gval::maxRankDynamicDifficultyMultiplier + base) * difficultyMultiplier;
}

int AiDifficultyCalculator::SetCupResult(StreakType result, int streak) {
    // The cup that has just ended is still counted among the cups that are made easier.
    const int easierCups = static_cast<int>(_currentIAPAdjustDecay);
    if (easierCups > 0) SetIAPBuyAdjust(easierCups - 1);
    return streak + (result == StreakType::Win ? 1 : -1);
}

void AiDifficultyCalculator::SetIAPBuyAdjust(int cups) {
    _currentIAPAdjustDecay = static_cast<float>(std::max(cups, 0));
    _currentIAPAdjustStrength = cups > 0 ? IAPAdjustStrength : 0;
}

}  // namespace vexa
