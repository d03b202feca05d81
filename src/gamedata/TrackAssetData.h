#pragma once

#include "gamedata/CardTypes.h"
#include "gamedata/tracks/TrackData.h"

namespace vexa {

// A career track as the catalog lists it: what content/tracks/<Id>.json says beside the track itself.
struct TrackAssetData {
    std::string Id;
    League league = League::Street;
    int TrophiesToUnlock = 0;
    // How the FollowCamera looks at the race.
    float CameraYRotation = 0;                     // degrees; counts only for a camera that doesn't turn with the car
    float CameraXOffSet = 0, CameraZOffSet = -29;  // metres from the car
    // How many metres the camera looks ahead of the car while the car drives to the left in the picture, to the right,
    // up or down. The values here are so small that the player hardly notices them.
    float ForwardFocusLeft = 0.03f, ForwardFocusRight = 0.03f, ForwardFocusUp = 0.1f, ForwardFocusDown = 0.4f;

    // The track itself. The first call reads it from its file. When the file is missing or damaged, this logs why and
    // returns an empty record.
    const TrackData& Data() const;

    static void Describe(auto& type) {
        type.Field("Id", &TrackAssetData::Id);
        type.Field("league", &TrackAssetData::league);
        type.Field("TrophiesToUnlock", &TrackAssetData::TrophiesToUnlock);
        type.Field("CameraYRotation", &TrackAssetData::CameraYRotation);
        type.Field("CameraXOffSet", &TrackAssetData::CameraXOffSet);
        type.Field("CameraZOffSet", &TrackAssetData::CameraZOffSet);
        type.Field("ForwardFocusLeft", &TrackAssetData::ForwardFocusLeft);
        type.Field("ForwardFocusRight", &TrackAssetData::ForwardFocusRight);
        type.Field("ForwardFocusUp", &TrackAssetData::ForwardFocusUp);
        type.Field("ForwardFocusDown", &TrackAssetData::ForwardFocusDown);
    }

private:
    mutable std::shared_ptr<const TrackData> _data;
};

// Reads a shipped track from its file. When that is missing or damaged, logs why and returns null.
std::unique_ptr<TrackData> ReadShippedTrack(const std::string& id);

}  // namespace vexa
