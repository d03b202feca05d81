#pragma once

#include "core/UseEngine.h"

namespace engine {
class Image;
class Text;
}  // namespace engine

namespace vexa {

struct RaceObject;

// One race of a cup, grey unless it is the next one.
class ItemRaceInfo : public Component {
public:
    Ref<Image> inspTrackThemeImage;
    Ref<Text> inspTrackThemeName;
    Ref<Image> inspRaceTypeIcon;
    Ref<Object> inspRaceResultIcon;  // shows that the race is over
    Ref<Object> inspNextRaceIcon;

    void SetupItem(const RaceObject& race, const std::string& activeTrackId);

    static void Describe(auto& type) {
        type.Field("inspTrackThemeImage", &ItemRaceInfo::inspTrackThemeImage);
        type.Field("inspTrackThemeName", &ItemRaceInfo::inspTrackThemeName);
        type.Field("inspRaceTypeIcon", &ItemRaceInfo::inspRaceTypeIcon);
        type.Field("inspRaceResultIcon", &ItemRaceInfo::inspRaceResultIcon);
        type.Field("inspNextRaceIcon", &ItemRaceInfo::inspNextRaceIcon);
    }
};

// Writes which of a cup's races is chosen, as "2/4", into the Text on the same object.
class UICupRaceContainer : public Component {
public:
    void InitializeObjects(const std::vector<std::shared_ptr<RaceObject>>& tracks) { _tracksCount = tracks.size(); }
    void SelectCurrentTrack(int index);

    static void Describe(auto&) {}

private:
    std::size_t _tracksCount = 0;
};

}  // namespace vexa
