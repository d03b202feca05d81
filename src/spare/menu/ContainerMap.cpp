#include "spare/menu/ContainerMap.h"

#include "backend/GameConfig.h"
#include "spare/career/LeagueCalculatorOld.h"

namespace vexa {

static const RegisterComponent<ContainerMap> registered("ContainerMap");
static const RegisterComponent<PlaceholderMapMarker> registeredMarker("PlaceholderMapMarker");

static constexpr float MapScale = 0.03125f;
static constexpr float MarkerSide = 1.1f;  // beside the way

std::string ContainerMap::GetLeagueTierMarkerChar(int index) {
    return index >= 0 && index < LeagueCalculatorOld::MAX_TRUETIER ? std::string(1, static_cast<char>('a' + index))
                                                                   : "";
}

float ContainerMap::GetProgressionPointOnMap() const { return PlayerMarker->LocalPosition().Z * MapScale; }

void ContainerMap::SetPlayerProgressionPointMarker(int trueTier, int trophyCount) {
    const auto depth = [&](int tier) { return GetCurrentProgressionMarker(tier)->LocalPosition().Z; };
    const int last = static_cast<int>(Markers.size()) - 1;
    float at = depth(trueTier == 0 ? 0 : last);
    if (trueTier > 0 && trueTier < last) {
        const std::vector<int>& borders = GameConfig::LeagueCalculatorConfig.LeagueClimbRequisites;
        const auto tier = static_cast<std::size_t>(trueTier);
        const float done = static_cast<float>(trophyCount - borders.at(tier)) /
                           static_cast<float>(borders.at(tier + 1) - borders.at(tier));
        at = Lerp(depth(trueTier), depth(trueTier + 1), done);
    }
    PlayerMarker->SetLocalPosition({MarkerSide, 0, at});
}

}  // namespace vexa
