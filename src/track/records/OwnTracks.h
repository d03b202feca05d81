#pragma once

#include <optional>
#include <string>
#include <vector>

#include "track/records/TrackService.h"

namespace vexa {

// The tracks that the player made himself.
namespace OwnTracks {

inline constexpr const char* Unnamed = "Untitled";  // until he names it

// The service that keeps these tracks. `ServicesController` usually has one. Otherwise a local service is used.
TrackService& Service();
// Damaged files are left out, after a warning.
std::vector<TrackData> All();

// The id of the track that the editor is to open; an empty text for a new track. When no id is set, the editor goes on
// with the track that the player left for a test drive. The editor removes the id when it opens the track.
inline std::optional<std::string> Chosen;

}  // namespace OwnTracks

}  // namespace vexa
