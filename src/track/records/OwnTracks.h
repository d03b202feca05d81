#pragma once

#include <optional>
#include <string>
#include <vector>

#include "track/records/TrackService.h"

namespace vexa {

// The tracks that the player made himself.
namespace OwnTracks {

inline constexpr const char* Unnamed = "Untitled";  // until he names it

// The service that keeps these tracks: that of `ServicesController` or, where it has none, a local one.
TrackService& Service();
// Damaged files are left out, after a warning.
std::vector<TrackData> All();

// The id of the track that the editor is to open; an empty text for a new track. When nothing is chosen, the editor
// goes on with the track that it left for a test drive. It resets this as it opens.
inline std::optional<std::string> Chosen;

}  // namespace OwnTracks

}  // namespace vexa
