/*
 * Builds a counterpart of the active league's default build from the player's own cards. Cards are
 * matched by id, so the new build points to the cards in his inventory and not to those of the
 * model.
 */
#include "spare/garage/DefaultBuild.h"

#include <algorithm>

#include "career/CupManager.h"
#include "player/record/PlayerData.h"

namespace vexa {

// Returns the first card with this id, or null if there is none.
template <class Stack>
static std::shared_ptr<Stack> FindOwned(const std::vector<std::shared_ptr<Stack>>& cards, const std::string& id) {
    const auto found = std::ranges::find(cards, id, [](const auto& card) { return card->Id; });
    return found == cards.end() ? nullptr : *found;
}

bool AddDefaultbuild(const std::string& paramLeagueId) {
    // The parts are those of the active league's build, whichever league the new build is for.
    const CarPartBuild& model = CupManager::Instance().ActiveLeague->DefaultLeagueBuild;
    const PlayerInventory& owned = PlayerData::Self->Inventory;
    const auto build = std::make_shared<CarPartBuild>();
    build->LeagueId = paramLeagueId;
    build->Car = FindOwned(owned.CarDatas, model.Car->Id);
    // The build isn't in the player's list yet, so leaving here changes nothing.
    if (!build->Car) return false;
    for (const auto& part : model.Parts)
        if (auto own = FindOwned(owned.CarPartDatas, part->Id)) build->Parts.push_back(std::move(own));
    PlayerData::Self->PlayerBuilds.PlayerCarBuilds.push_back(build);
    return true;
}

}  // namespace vexa
