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
    Ref<Text> Difficulty;  // may be missing; stays empty for a track that a player has built

    void Show(const TrackData& track, bool isForHotLaps = false);
    // Fills in only the texts, for the track that the panel already shows. In hot laps the best lap counts, so the
    // panel says that instead of a number of laps.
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
