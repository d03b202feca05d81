#pragma once

#include "career/CupCompetitorData.h"
#include "core/widgets/UICollectionItem.h"
#include "engine/ui/Image.h"
#include "engine/ui/motion/Tween.h"
#include "engine/ui/text/Text.h"

namespace vexa {

enum class RaceResultType { CupRaceResult, CupStandings, HotlapEvent, MultiplayerResult };
inline constexpr std::string_view RaceResultTypeNames[] = {"CupRaceResult", "CupStandings", "HotlapEvent",
                                                           "MultiplayerResult"};
constexpr std::span<const std::string_view> NamesOf(RaceResultType) { return RaceResultTypeNames; }

// One driver in a list before or after a race. Positions count from 0, except where said.
class UICompetitorItem : public UICollectionItem {
public:
    // Points are trophies. In hot laps, InspRacePointsLabel shows the best lap.
    Ref<Text> InspPlayerNameLabel, InspPlayerCarLabel, InspRaceTimeLabel, InspRacePointsLabel, InspPointsAddLabel;
    Ref<Text> InspPositionLabel;
    Ref<Image> InspPositionSprite, InspPlayerAvatar, InspPlayerFlag, inspItemBorder;
    Color inspHighlightBorderColor, inspDefaultBorderColor;
    Ref<Rect> MovingPart;  // what slides and flips, while the row keeps its space in the list

    // For lists before a race. Shows `cupPosition` only for a driver who has trophies from the cup: the others have no
    // place yet.
    void OnCreation(const CupCompetitorData& competitor, int cupPosition, bool highlightItem);
    // Shows the driver's place even if he has no trophies from a cup. The list before an online race needs this, as
    // there is no cup.
    void ShowPlace(int position);
    // For lists before a later race of a cup: the trophies of each driver's car, and those that he has won in this cup.
    void ShowStanding(const CupCompetitorData& competitor, int cupPosition, bool highlightItem);
    // For results and standings. Online they show `trophyGain`, elsewhere the competitor's own gain.
    void OnCreation(const CupCompetitorData& competitor, RaceResultType leaderboardType, int position, int trophyGain,
                    bool highlightItem);
    // In a result: shows how much longer the driver took than the winner. `seconds` is the driver's whole time; when it
    // is 0, nothing is shown. The winner's own row gets 0 for `winnersTime`, and so shows his whole time.
    void ShowTime(float seconds, float winnersTime);
    // In a result: says why a driver has no time. While he still drives, or when he has left, he has no place and no
    // gain either.
    void ShowWithoutTime(RaceEnd end);
    // For hot laps, with the driver's best lap. Also for the drivers who wait for an online race: then `raceType` is
    // MultiplayerResult, and no lap is shown. The position counts from 1.
    void OnCreation(const OpponentData& opponent, RaceResultType raceType, int position, bool highlightItem);
    using UICollectionItem::OnCreation;

    // Adds the gain to the trophies that are shown, point by point.
    void RunProjectedCupTrophiesProgression(float projectionTime);
    void Show(float delay) override;
    void Hide(float delay) override;
    Tween Flip(bool toVisible, float delay);
    void EndMotion();  // completes all running animations at once

    static void Describe(auto& type) {
        using U = UICompetitorItem;
        type.Field("InspPlayerNameLabel", &U::InspPlayerNameLabel);
        type.Field("InspPlayerCarLabel", &U::InspPlayerCarLabel);
        type.Field("InspRaceTimeLabel", &U::InspRaceTimeLabel);
        type.Field("InspRacePointsLabel", &U::InspRacePointsLabel);
        type.Field("InspPointsAddLabel", &U::InspPointsAddLabel);
        type.Field("InspPositionLabel", &U::InspPositionLabel);
        type.Field("InspPositionSprite", &U::InspPositionSprite);
        type.Field("InspPlayerAvatar", &U::InspPlayerAvatar);
        type.Field("InspPlayerFlag", &U::InspPlayerFlag);
        type.Field("inspItemBorder", &U::inspItemBorder);
        type.Field("inspHighlightBorderColor", &U::inspHighlightBorderColor);
        type.Field("inspDefaultBorderColor", &U::inspDefaultBorderColor);
        type.Field("MovingPart", &U::MovingPart);
    }

private:
    void ShowDriver(const CompetitorData& driver, bool highlightItem);
    void ShowTrophies();
    void ShowGain(int trophies);

    int _currentTrophies = 0;        // the trophies that the row shows
    bool _showsCupTrophies = false;  // the row shows the trophies won in this cup, not those of the driver's car
    int _pointsAdd = 0;              // the part of the gain that isn't added to _currentTrophies yet
};

}  // namespace vexa
