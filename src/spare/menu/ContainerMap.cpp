#include "spare/menu/ContainerMap.h"

#include "backend/GameConfig.h"
#include "spare/career/LeagueCalculatorOld.h"

// On this map a road leads into the depth of the picture, along z. Each tier of the career has a marker on it, with a
// letter. The player has one, too, beside the road: it moves from tier to tier as he wins trophies.
//
// A "true" tier is counted from 0 through all leagues.
namespace vexa {

static const RegisterComponent<ContainerMap> registered("ContainerMap");
static const RegisterComponent<PlaceholderMapMarker> registeredMarker("PlaceholderMapMarker");

std::string ContainerMap::GetLeagueTierMarkerChar(int trueTier) {
    if (trueTier < 0 || trueTier >= LeagueCalculatorOld::MAX_TRUETIER) return "";
    return std::string(1, static_cast<char>('a' + trueTier));
}

float ContainerMap::GetProgressionPointOnMap() const {
    constexpr float ScrollPerDepth = 0.03125f;
    return PlayerMarker->LocalPosition().Z * ScrollPerDepth;
}

void ContainerMap::SetPlayerProgressionPointMarker(int trueTier, int trophyCount) {
    const auto depthOf = [&](int tier) { return GetCurrentProgressionMarker(tier)->LocalPosition().Z; };
    const auto standAt = [&](float depth) {
        constexpr float BesideRoad = 1.1f;
        PlayerMarker->SetLocalPosition({BesideRoad, 0, depth});
    };
    const int last = static_cast<int>(Markers.size()) - 1;
    if (trueTier <= 0) return standAt(depthOf(0));
    if (trueTier >= last) return standAt(depthOf(last));
    // The player's marker stands between the markers of his tier and the next one, as far on as his trophies have
    // brought him.
    const std::vector<int>& beginnings = GameConfig::LeagueCalculatorConfig.LeagueClimbRequisites;
    const auto tier = static_cast<std::size_t>(trueTier);
    const int begins = beginnings.at(tier), ends = beginnings.at(tier + 1);  // trophies
    const float done = static_cast<float>(trophyCount - begins) / static_cast<float>(ends - begins);
    standAt(Lerp(depthOf(trueTier), depthOf(trueTier + 1), done));
}

}  // namespace vexa
