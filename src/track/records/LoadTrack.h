#pragma once

#include <string>
#include <vector>

#include "gamedata/TrackAssetData.h"
#include "track/build/GeneratorBase.h"
#include "track/build/Track.h"

namespace vexa {

// Builds a shipped track with the theme that its record names. The theme stands beside the track in the scene. When the
// track can't be built, the theme is removed again, and the function returns null.
Track* LoadTrack(const std::string& id, ObjectMode mode);
// The ids of all shipped tracks.
std::vector<std::string> ShippedTracks();

}  // namespace vexa
