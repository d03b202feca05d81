#pragma once

#include <functional>
#include <string>

#include "core/UseEngine.h"

namespace vexa {

enum class StreakType { Win, Lose };
inline constexpr std::string_view StreakTypeNames[] = {"Win", "Lose"};
constexpr std::span<const std::string_view> NamesOf(StreakType) { return StreakTypeNames; }

// Makes the career's opponents stronger or weaker, depending on how the player does. DifficultyMultiplier is the same
// for all of them, and OpponentFactor works out from it how strong each one is.
class AiDifficultyCalculator {
public:
    float Target = 0.8f;               // at this win rate, rivals are made neither stronger nor weaker
    float IAPAdjustStrength = -0.05f;  // added to the win rate for the cups after SetIAPBuyAdjust: makes them easier
    float IAPAdjustDecay = 5;          // unused: SetIAPBuyAdjust is told the number of these cups
    float DefaultWinRate = 0.2f;       // before the first win in a league
    int ExtraCupFinished = 3;          // counted as lost beforehand, so that the first real cups don't decide too much
    StreakType CurrentStreakType = StreakType::Win;

    // Fixed values instead of the player's, to try the model out.
    bool Debug = false;
    float DebugWinRate = 0;
    int DebugWinStreak = 0;
    StreakType DebugStreakType = StreakType::Win;
    bool DebugIAPBought = false;

    // The calculator as content/config/ai-difficulty.json sets it.
    static AiDifficultyCalculator Authored();

    // The factor for opponents. `streak` is the number of cups that the player has won, less those that he has lost.
    // The call also sets CurrentStreak and CurrentStreakType.
    float DifficultyMultiplier(int streak);
    // DifficultyMultiplier within the league's limits, so that races don't get ever harder or easier.
    float LimitedMultiplier(int streak);
    // Called after each cup. Returns the new streak.
    int SetCupResult(StreakType result, int streak);
    // Makes races easier for that many cups. Meant for purchases, but no purchase calls it yet.
    void SetIAPBuyAdjust(int cups);

    // The factor for the attributes and the torque of a career race's opponent. Opponents count from 0, and each is a
    // little weaker than the one before.
    static float OpponentFactor(int opponent, int playersCarTrophies, float difficultyMultiplier);

    // In the active league.
    float CurrentWinRate() const;
    int CupWins() const;
    int PlayedCups() const;
    // The rates that decide the difficulty; the player never sees them.
    float HiddenWinRate() const { return CurrentWinRate() + CurrentIAPAdjustStrength(); }
    float HiddenWROffset() const { return HiddenWinRate() - Target; }  // WR is the win rate
    // The factor for the win rate. DifficultyMultiplier is this factor times one for the streak.
    float DifficultyMultiplierIntensity() const { return HiddenWROffset() + 1; }
    // The streak without its sign, at least 1. CurrentStreakType tells whether it is one of wins or of losses.
    int CurrentStreak() const { return Debug ? DebugWinStreak : _currentStreak; }
    float CurrentIAPAdjustStrength() const;
    float CurrentIAPAdjustDecay() const { return _currentIAPAdjustDecay; }

    static void Describe(auto& type) {
        using T = AiDifficultyCalculator;
        type.Field("Target", &T::Target);
        type.Field("IAPAdjustStrength", &T::IAPAdjustStrength);
        type.Field("DefaultWinRate", &T::DefaultWinRate);
        type.Field("ExtraCupFinished", &T::ExtraCupFinished);
        type.Field("Debug", &T::Debug);
        type.Field("DebugWinRate", &T::DebugWinRate);
        type.Field("DebugWinStreak", &T::DebugWinStreak);
        type.Field("DebugStreakType", &T::DebugStreakType);
        type.Field("DebugIAPBought", &T::DebugIAPBought);
    }

private:
    float _currentIAPAdjustStrength = 0;  // 0 or IAPAdjustStrength
    float _currentIAPAdjustDecay = 0;     // cups that are still made easier
    int _currentStreak = 1;
};

}  // namespace vexa
