#pragma once

#include <memory>
#include <string>

#include "track/GeneratorBase.h"
#include "track/Track.h"

namespace vexa {

// The record of a shipped track: content/tracks/<id>.json. Null, after a message, when there is none.
std::unique_ptr<TrackData> ReadShippedTrack(const std::string& id);
// Builds a shipped track with the theme that its record names. The theme stands beside it in the scene.
Track* LoadTrack(const std::string& id, ObjectMode mode);

}  // namespace vexa
