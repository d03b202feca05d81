#include "player/record/PlayerProgression.h"

#include <algorithm>

namespace vexa {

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
