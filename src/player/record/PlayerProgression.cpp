/*
 * Works out how far a player is between two levels, and changes the trophies and modifiers in his
 * record, without saving it.
 */
#include "player/record/PlayerProgression.h"

#include <algorithm>

#include "backend/GameConfig.h"
#include "core/UseEngine.h"

namespace vexa {

// The experience at which each level begins. Level 1 stands first.
static const std::vector<int>& LevelStarts() { return GameConfig::CardStackUpgrade.CumulativeXPtoPlayerLevel; }

bool PlayerProgression::IsMaxLevel() const { return Level >= static_cast<int>(LevelStarts().size()); }

float PlayerProgression::ProgressToNextLevel() const {
    if (IsMaxLevel()) return 1;
    // Level 0 counts as level 1, or `level - 1` would wrap round. With starts 0, 100 and 300,
    // level 2 and 150 experience give 50 / 200 = 0.25.
    const auto level = static_cast<std::size_t>(std::max(1, Level));
    const int start = LevelStarts()[level - 1], nextStart = LevelStarts()[level];
    return InverseLerp(static_cast<float>(start), static_cast<float>(nextStart), static_cast<float>(Experience));
}

// The league's id isn't needed: all leagues share one entry of LeaguesProgression.
void PlayerProgression::IncrementTrophies(const std::string&, int amount) {
    CareerTrophies += amount;
    if (!LeaguesProgression.empty()) LeaguesProgression.front().Trophies += amount;
}

PlayerModifier* PlayerProgression::GetModifier(std::string_view id) {
    const auto found = std::ranges::find(Modifiers, id, &PlayerModifier::Id);
    // This points into the vector, so adding or removing modifiers can invalidate it.
    return found == Modifiers.end() ? nullptr : &*found;
}

void PlayerProgression::RemoveModifier(std::string_view id) {
    const auto found = std::ranges::find(Modifiers, id, &PlayerModifier::Id);
    // Only the first match goes; a later one with the same id then takes its place.
    if (found != Modifiers.end()) Modifiers.erase(found);
}

}  // namespace vexa
