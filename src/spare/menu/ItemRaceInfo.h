#pragma once

#include "core/UseEngine.h"

namespace engine {
class Image;
class Text;
}  // namespace engine

namespace vexa {

struct RaceObject;

// One race of a cup, grey until its turn has come.
class ItemRaceInfo : public Component {
public:
    Ref<Image> inspTrackThemeImage;
    Ref<Text> inspTrackThemeName;
    Ref<Image> inspRaceTypeIcon;
    Ref<Object> inspRaceResultIcon;  // it is done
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

// Which of a cup's races it is, as "2/4", in the text beside it.
class UICupRaceContainer : public Component {
public:
    void InitializeObjects(const std::vector<std::shared_ptr<RaceObject>>& tracks) { _tracksCount = tracks.size(); }
    void SelectCurrentTrack(int index);

    static void Describe(auto&) {}

private:
    std::size_t _tracksCount = 0;
};

}  // namespace vexa
