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

static const RegisterComponent<MapMarkerTier> registeredMarker("MapMarkerTier");
static const RegisterComponent<MapScrollPanel> registered("MapScrollPanel");

void MapMarkerTier::SetInformation(int leagueBorder, bool isReached) {
    inspLeagueBorderValue->Value = ToMoneyFormat(leagueBorder);
    inspMapPoint->Tint = isReached ? colorCompleted : colorDefault;
    inspLeagueIcon->Owner().SetActive(false);
    for (const RacingLeague& league : MasterCatalog::AllLeagues()) {
        if (league.LeagueAvailability == LeagueAvailability::ComingSoon) continue;
        if (league.UnlockTrophyRequirement != leagueBorder) continue;
        inspLeagueIcon->Owner().SetActive(true);
        inspLeagueIcon->Sprite = league.IconInCardSmall;
        inspLeagueIcon->Greyscale = !isReached;
    }
}

// Shows the next car cards that the career pays, if the player gets them before the next border.
void MapMarkerTier::ShowCar(int leagueBorder, int nextBorder, int trophies, float distance) {
    const auto [cards, at] = CareerRewardFrom(std::max(leagueBorder, trophies + 1), {RewardType::CardDrop});
    const bool isOnTheWay = cards && at < nextBorder;
    Car->Owner().SetActive(isOnTheWay);
    if (!isOnTheWay) return;
    static constexpr float Clear = 0.36f;  // share of the way that each border needs for itself
    const float share =
        InverseLerp(static_cast<float>(leagueBorder), static_cast<float>(nextBorder), static_cast<float>(at));
    const bool isAtBorder = at == leagueBorder;
    Car->Position.Y = isAtBorder ? 0 : distance * std::clamp(share, Clear, 1 - Clear);
    CarTrophies->Value = isAtBorder ? "" : ToMoneyFormat(at);
    CarPicture->Sprite = UIRewardItem::PictureOf(*cards);
}

static const std::vector<int>& Borders() { return GameConfig::LeagueCalculatorConfig.LeagueClimbRequisites; }

// The player's height above the first marker.
float MapScrollPanel::CalculateVerticalPlayerProgressionPoint(int trophies) const {
    const auto tier = static_cast<std::size_t>(Leagues::TierOf(trophies));
    float part = 0;
    if (tier + 1 < Borders().size())
        part = InverseLerp(static_cast<float>(Borders()[tier]), static_cast<float>(Borders()[tier + 1]),
                           static_cast<float>(trophies));
    return MapMarkerHeight * (static_cast<float>(tier) + Clamp01(part));
}

void MapScrollPanel::ShowAt(float height) {
    PlayerMarker->Position.Y = inspLeagueProgressBarBase->Position.Y + height;
    inspLeagueProgressBar->Size.Y = height;
}

void MapScrollPanel::SetCurrentLeagueProgression(int trophies) {
    const float bottom = inspLeagueProgressBarBase->Position.Y;
    const auto tiers = static_cast<float>(Borders().size());
    inspContent->Size.Y = MapMarkerHeight * (tiers - 1) + 2 * bottom;
    inspLeagueProgressBarBase->Size.Y = MapMarkerHeight * (tiers - 1);
    for (std::size_t i = 0; i < Borders().size(); ++i) {
        Object& marker = i < Markers->Children().size() ? *Markers->Children()[i] : Make(Marker, Markers);
        marker.Get<Rect>()->Position.Y = bottom + MapMarkerHeight * static_cast<float>(i);
        auto& tier = *marker.Get<MapMarkerTier>();
        const bool isLast = i + 1 == Borders().size();
        const int nextBorder = isLast ? std::numeric_limits<int>::max() : Borders()[i + 1];
        tier.SetInformation(Borders()[i], trophies >= Borders()[i]);
        tier.ShowCar(Borders()[i], nextBorder, trophies, MapMarkerHeight);
    }
    inspTrophiesCount->Value = ToMoneyFormat(trophies);

    const float before = CalculateVerticalPlayerProgressionPoint(_shown);
    const float now = CalculateVerticalPlayerProgressionPoint(trophies);
    _shown = trophies;
    // The map scrolls to where the marker ends its way.
    ShowAt(now);
    inspMapScroller->ScrollTo(*PlayerMarker);
    Tween::KillAll(this);
    constexpr float ClimbSeconds = 1;
    Tween::To([before] { return before; }, [this](float height) { ShowAt(height); }, now, ClimbSeconds)
        .SetEase(Ease::OutCubic)
        .SetTarget(this);
}

}  // namespace vexa
