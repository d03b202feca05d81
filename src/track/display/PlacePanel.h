#pragma once

#include "core/UseEngine.h"
#include "gamedata/tracks/TrackData.h"

namespace engine {
class Text;
}

namespace vexa {

class TrackOutline;
class TrackPicture;

// Introduces a track: how it looks, its course, its name and how long it is.
class PlacePanel : public Component {
public:
    Ref<TrackPicture> Picture;
    Ref<TrackOutline> Outline;
    Ref<Text> Name;
    Ref<Text> Facts;
    Ref<Text> Difficulty;  // of the game's own tracks; a panel may do without

    void Show(const TrackData& track, bool isForHotLaps = false);
    // Hot laps show no number of laps: the best one counts.
    void ShowTexts(const TrackData& track, bool isForHotLaps);

    static void Describe(auto& type) {
        type.Field("Picture", &PlacePanel::Picture);
        type.Field("Outline", &PlacePanel::Outline);
        type.Field("Name", &PlacePanel::Name);
        type.Field("Facts", &PlacePanel::Facts);
        type.Field("Difficulty", &PlacePanel::Difficulty);
    }
};

}  // namespace vexa
