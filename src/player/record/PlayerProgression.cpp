#include "player/record/PlayerProgression.h"

#include <algorithm>

#include "backend/GameConfig.h"
#include "core/UseEngine.h"

namespace vexa {

// The experience at which each level begins.
static const std::vector<int>& Levels() { return GameConfig::CardStackUpgrade.CumulativeXPtoPlayerLevel; }

bool PlayerProgression::IsMaxLevel() const { return Level >= static_cast<int>(Levels().size()); }

float PlayerProgression::ProgressToNextLevel() const {
    if (IsMaxLevel()) return 1;
    const auto next = static_cast<std::size_t>(std::max(1, Level));
    return InverseLerp(static_cast<float>(Levels()[next - 1]), static_cast<float>(Levels()[next]),
                       static_cast<float>(Experience));
}

// The leagues share one entry of LeaguesProgression.
void PlayerProgression::IncrementTrophies(const std::string&, int amount) {
    CareerTrophies += amount;
    if (!LeaguesProgression.empty()) LeaguesProgression.front().Trophies += amount;
}

PlayerModifier* PlayerProgression::GetModifier(std::string_view id) {
    const auto found = std::ranges::find(Modifiers, id, &PlayerModifier::Id);
    return found == Modifiers.end() ? nullptr : &*found;
}

void PlayerProgression::RemoveModifier(std::string_view id) {
    const auto found = std::ranges::find(Modifiers, id, &PlayerModifier::Id);
    if (found != Modifiers.end()) Modifiers.erase(found);
}

}  // namespace vexa
