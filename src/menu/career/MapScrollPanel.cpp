#include "menu/career/MapScrollPanel.h"

#include <algorithm>
#include <limits>

#include "backend/GameConfig.h"
#include "career/Leagues.h"
#include "core/values/FormattingExtensions.h"
#include "engine/scene/Make.h"
#include "engine/ui/Image.h"
#include "engine/ui/ScrollView.h"
#include "engine/ui/motion/Tween.h"
#include "engine/ui/text/Text.h"
#include "gamedata/MasterCatalog.h"
#include "progression/RewardClaims.h"
#include "progression/rewards/UIRewardItem.h"

namespace vexa {

// The map shows the career as a climb. Its tiers lie above each other; the border below each of them is the number of
// trophies at which it begins.

static const RegisterComponent<MapMarkerTier> registeredMarker("MapMarkerTier");
static const RegisterComponent<MapScrollPanel> registered("MapScrollPanel");

static const std::vector<int>& Borders() { return GameConfig::LeagueCalculatorConfig.LeagueClimbRequisites; }

// How far a number of trophies lies on the way from one border to the next, 0 to 1.
static float ShareOfWay(int trophies, int from, int to) {
    return InverseLerp(static_cast<float>(from), static_cast<float>(to), static_cast<float>(trophies));
}

void MapMarkerTier::SetInformation(int leagueBorder, bool isReached) {
    inspLeagueBorderValue->Value = ToMoneyFormat(leagueBorder);
    inspMapPoint->Tint = isReached ? colorCompleted : colorDefault;
    inspLeagueIcon->Owner().SetActive(false);
    for (const RacingLeague& league : MasterCatalog::AllLeagues()) {
        const bool opensHere = league.UnlockTrophyRequirement == leagueBorder;
        if (!opensHere || league.LeagueAvailability == LeagueAvailability::ComingSoon) continue;
        inspLeagueIcon->Owner().SetActive(true);
        inspLeagueIcon->Sprite = league.IconInCardSmall;
        inspLeagueIcon->Greyscale = !isReached;
    }
}

// Shows the car whose cards the player can win next in this tier, if there is one.
void MapMarkerTier::ShowCar(int leagueBorder, int nextBorder, int trophies, float tierHeight) {
    // The player has already won whatever needs no more trophies than he has.
    const int searchFrom = std::max(leagueBorder, trophies + 1);
    const auto [cards, needed] = CareerRewardFrom(searchFrom, {RewardType::CardDrop});
    const bool isInTier = cards && needed < nextBorder;
    Car->Owner().SetActive(isInTier);
    if (!isInTier) return;
    CarPicture->Sprite = UIRewardItem::PictureOf(*cards);
    if (needed == leagueBorder) {
        Car->Position.Y = 0;
        CarTrophies->Value = "";  // the border's own label shows the same number
        return;
    }
    static constexpr float Clear = 0.36f;  // share of the way that stays free at each border, for its label
    const float share = ShareOfWay(needed, leagueBorder, nextBorder);
    Car->Position.Y = tierHeight * std::clamp(share, Clear, 1 - Clear);
    CarTrophies->Value = ToMoneyFormat(needed);
}

float MapScrollPanel::CalculateVerticalPlayerProgressionPoint(int trophies) const {
    const auto tier = static_cast<std::size_t>(Leagues::TierOf(trophies));
    const bool isTop = tier + 1 >= Borders().size();
    const float share = isTop ? 0 : ShareOfWay(trophies, Borders()[tier], Borders()[tier + 1]);
    return MapMarkerHeight * (static_cast<float>(tier) + share);
}

void MapScrollPanel::ShowAt(float height) {
    PlayerMarker->Position.Y = inspLeagueProgressBarBase->Position.Y + height;
    inspLeagueProgressBar->Size.Y = height;
}

void MapScrollPanel::ShowTiers(int trophies) {
    const float bottom = inspLeagueProgressBarBase->Position.Y;
    // The bar ends where the top tier begins: that tier has no upper border.
    const float barHeight = MapMarkerHeight * (static_cast<float>(Borders().size()) - 1);
    inspContent->Size.Y = barHeight + 2 * bottom;
    inspLeagueProgressBarBase->Size.Y = barHeight;
    for (std::size_t i = 0; i < Borders().size(); ++i) {
        Object& marker = i < Markers->Children().size() ? *Markers->Children()[i] : Make(Marker, Markers);
        marker.Get<Rect>()->Position.Y = bottom + MapMarkerHeight * static_cast<float>(i);
        auto& tier = *marker.Get<MapMarkerTier>();
        const bool isLast = i + 1 == Borders().size();
        const int nextBorder = isLast ? std::numeric_limits<int>::max() : Borders()[i + 1];
        tier.SetInformation(Borders()[i], trophies >= Borders()[i]);
        tier.ShowCar(Borders()[i], nextBorder, trophies, MapMarkerHeight);
    }
}

void MapScrollPanel::SetCurrentLeagueProgression(int trophies) {
    ShowTiers(trophies);
    inspTrophiesCount->Value = ToMoneyFormat(trophies);

    const float before = CalculateVerticalPlayerProgressionPoint(_shown);
    const float now = CalculateVerticalPlayerProgressionPoint(trophies);
    _shown = trophies;
    // The player's marker climbs from `before` to `now`. It is put at the end of its climb first, so that the map
    // scrolls to that place.
    ShowAt(now);
    inspMapScroller->ScrollTo(*PlayerMarker);
    Tween::KillAll(this);
    constexpr float ClimbSeconds = 1;
    Tween::To([before] { return before; }, [this](float height) { ShowAt(height); }, now, ClimbSeconds)
        .SetEase(Ease::OutCubic)
        .SetTarget(this);
}

}  // namespace vexa
