#pragma once

#include "core/UseEngine.h"

namespace engine {
class Image;
class Rect;
class ScrollView;
class Text;
}  // namespace engine

namespace vexa {

// A border between two tiers on the map: the trophies at which it lies, and the league that opens there. Above it, on
// the way to the next border, stands the car whose cards the player can win next.
class MapMarkerTier : public Component {
public:
    Ref<Image> inspMapPoint, inspLeagueIcon, CarPicture;
    Ref<Text> inspLeagueBorderValue, CarTrophies;
    Ref<Rect> Car;
    Color colorDefault, colorCompleted;  // of inspMapPoint: before the border is reached, and after

    void SetInformation(int leagueBorder, bool isReached);
    // `trophies` are the player's. `distance` is how far above this border the next one stands on the map.
    void ShowCar(int leagueBorder, int nextBorder, int trophies, float distance);

    static void Describe(auto& type) {
        type.Field("inspMapPoint", &MapMarkerTier::inspMapPoint);
        type.Field("inspLeagueIcon", &MapMarkerTier::inspLeagueIcon);
        type.Field("inspLeagueBorderValue", &MapMarkerTier::inspLeagueBorderValue);
        type.Field("Car", &MapMarkerTier::Car);
        type.Field("CarPicture", &MapMarkerTier::CarPicture);
        type.Field("CarTrophies", &MapMarkerTier::CarTrophies);
        type.Field("colorDefault", &MapMarkerTier::colorDefault);
        type.Field("colorCompleted", &MapMarkerTier::colorCompleted);
    }
};

// The whole career as a climb: its tiers from the bottom to the top, and where the player stands between them.
class MapScrollPanel : public Component {
public:
    std::string Marker;           // the template of a MapMarkerTier
    float MapMarkerHeight = 100;  // units on the map for each tier
    Ref<ScrollView> inspMapScroller;
    Ref<Rect> inspContent, inspLeagueProgressBarBase, inspLeagueProgressBar;
    Ref<Object> Markers;
    Ref<Rect> PlayerMarker;
    Ref<Text> inspTrophiesCount;

    // Moves the player's mark to that many trophies, from where it stood when the map was last shown.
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
    void ShowTiers(int trophies);
    // How high above the first border the player stands on the map when he has this many trophies.
    float CalculateVerticalPlayerProgressionPoint(int trophies) const;
    void ShowAt(float height);  // the player's mark, and the bar below it

    int _shown = 0;  // the trophies at which the player's mark stands
};

}  // namespace vexa
