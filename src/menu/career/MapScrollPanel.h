#pragma once

#include "core/UseEngine.h"

namespace engine {
class Image;
class Rect;
class ScrollView;
class Text;
}  // namespace engine

namespace vexa {

// The mark on the map where a tier of the career begins. It shows how many trophies the player needs for the tier. If a
// league opens with this number, the mark shows the league's icon, too. Between this mark and the next one stands the
// car whose cards the player can win next in the tier.
class MapMarkerTier : public Component {
public:
    Ref<Image> inspMapPoint, inspLeagueIcon, CarPicture;
    Ref<Text> inspLeagueBorderValue;
    Ref<Text> CarTrophies;  // how many trophies the player needs to win the car's cards
    Ref<Rect> Car;
    Color colorDefault, colorCompleted;  // of inspMapPoint: before the border is reached, and after

    void SetInformation(int leagueBorder, bool isReached);
    // The tier lies between the two borders, which are numbers of trophies. `trophies` are the player's. `tierHeight`
    // is the way on the map from this mark up to the next one.
    void ShowCar(int leagueBorder, int nextBorder, int trophies, float tierHeight);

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
    Ref<Object> Markers;     // holds a MapMarkerTier for each tier
    Ref<Rect> PlayerMarker;  // stands where the player is
    Ref<Text> inspTrophiesCount;

    // Fills the map for a player with this number of trophies. His mark climbs from its last place to the new one.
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
    // Puts the player's mark at this height, and lets the bar below it end there.
    void ShowAt(float height);

    int _shown = 0;  // the trophies at which the player's mark stands
};

}  // namespace vexa
