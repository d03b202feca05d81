#pragma once

#include <optional>
#include <string>
#include <vector>

#include "track/records/TrackService.h"

namespace vexa {

// The tracks that the player made himself.
namespace OwnTracks {

inline constexpr const char* Unnamed = "Untitled";  // until he names it

// What keeps them: the service of the loaded game, or one for this program alone.
TrackService& Service();
// Damaged files are left out, after a warning.
std::vector<TrackData> All();

// What was chosen in the list for the editor to open; empty for a new one.
inline std::optional<std::string> Chosen;

}  // namespace OwnTracks

}  // namespace vexa
