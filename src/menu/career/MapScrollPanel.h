#pragma once

#include "core/UseEngine.h"

namespace engine {
class Image;
class Rect;
class ScrollView;
class Text;
}  // namespace engine

namespace vexa {

// A border of the map: what it takes to get there, and the league that opens with it, or else a car whose cards lie
// before the next one.
class MapMarkerTier : public Component {
public:
    Ref<Image> inspMapPoint, inspLeagueIcon;
    Ref<Text> inspLeagueBorderValue;
    Color colorDefault, colorCompleted;

    void SetInformation(int leagueBorder, int nextBorder, bool isReached);

    static void Describe(auto& type) {
        type.Field("inspMapPoint", &MapMarkerTier::inspMapPoint);
        type.Field("inspLeagueIcon", &MapMarkerTier::inspLeagueIcon);
        type.Field("inspLeagueBorderValue", &MapMarkerTier::inspLeagueBorderValue);
        type.Field("colorDefault", &MapMarkerTier::colorDefault);
        type.Field("colorCompleted", &MapMarkerTier::colorCompleted);
    }
};

// The whole career as a climb: its tiers from the bottom to the top, and where the player stands between them.
class MapScrollPanel : public Component {
public:
    std::string Marker;  // a template
    float MapMarkerHeight = 100;
    Ref<ScrollView> inspMapScroller;
    Ref<Rect> inspContent, inspLeagueProgressBarBase, inspLeagueProgressBar;
    Ref<Object> Markers;
    Ref<Rect> PlayerMarker;
    Ref<Text> inspTrophiesCount;

    // From where it stood when it was shown last.
    void SetCurrentLeagueProgression(int trophies);

    static void Describe(auto& type) {
        type.Field("Marker", &MapScrollPanel::Marker);
        type.Field("MapMarkerHeight", &MapScrollPanel::MapMarkerHeight);
        type.Field("inspMapScroller", &MapScrollPanel::inspMapScroller);
        type.Field("inspContent", &MapScrollPanel::inspContent);
        type.Field("inspLeagueProgressBarBase", &MapScrollPanel::inspLeagueProgressBarBase);
        type.Field("inspLeagueProgressBar", &MapScrollPanel::inspLeagueProgressBar);
        type.Field("Markers", &MapScrollPanel::Markers);
        type.Field("PlayerMarker", &MapScrollPanel::PlayerMarker);
        type.Field("inspTrophiesCount", &MapScrollPanel::inspTrophiesCount);
    }

private:
    float CalculateVerticalPlayerProgressionPoint(int trophies) const;
    void ShowAt(float height);

    int _shown = 0;  // trophies
};

}  // namespace vexa
