#pragma once

#include <string>
#include <vector>

#include "track/records/TrackService.h"

namespace vexa {

// The tracks that the player made himself.
namespace OwnTracks {

// What keeps them: the service of the loaded game, or one for this program alone.
TrackService& Service();
// Damaged files are left out, after a warning.
std::vector<TrackData> All();

// The one that the editor opens next; empty for a new one.
inline std::string Chosen;

}  // namespace OwnTracks

}  // namespace vexa
