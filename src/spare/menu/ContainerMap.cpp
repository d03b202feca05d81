#include "spare/menu/ContainerMap.h"

#include "backend/GameConfig.h"
#include "spare/career/LeagueCalculatorOld.h"

namespace vexa {

static const RegisterComponent<ContainerMap> registered("ContainerMap");
static const RegisterComponent<PlaceholderMapMarker> registeredMarker("PlaceholderMapMarker");

static constexpr float MapScale = 0.03125f;  // from depth to the map's scroll position
static constexpr float MarkerSide = 1.1f;    // how far beside the road of tiers the player stands

// The letter of a tier's marker. A "true tier" is counted through all leagues.
std::string ContainerMap::GetLeagueTierMarkerChar(int trueTier) {
    if (trueTier < 0 || trueTier >= LeagueCalculatorOld::MAX_TRUETIER) return "";
    return std::string(1, static_cast<char>('a' + trueTier));
}

float ContainerMap::GetProgressionPointOnMap() const { return PlayerMarker->LocalPosition().Z * MapScale; }

void ContainerMap::SetPlayerProgressionPointMarker(int trueTier, int trophyCount) {
    const auto depthOf = [&](int tier) { return GetCurrentProgressionMarker(tier)->LocalPosition().Z; };
    const auto standAt = [&](float depth) { PlayerMarker->SetLocalPosition({MarkerSide, 0, depth}); };
    const int last = static_cast<int>(Markers.size()) - 1;
    if (trueTier <= 0) return standAt(depthOf(0));
    if (trueTier >= last) return standAt(depthOf(last));
    const std::vector<int>& starts = GameConfig::LeagueCalculatorConfig.LeagueClimbRequisites;  // trophies, by tier
    const auto tier = static_cast<std::size_t>(trueTier);
    const float done =
        static_cast<float>(trophyCount - starts.at(tier)) / static_cast<float>(starts.at(tier + 1) - starts.at(tier));
    standAt(Lerp(depthOf(trueTier), depthOf(trueTier + 1), done));
}

}  // namespace vexa
