#pragma once

#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "backend/LeagueConfig.h"
#include "career/CupData.h"
#include "career/RaceObject.h"
#include "gamedata/RacingLeague.h"

namespace vexa {

// What a cup is made of: its tracks, the player's opponents, and a race for each track.

// Throws when the catalog has no track with that id.
TrackData CatalogTrack(const std::string& id);
// Chooses one of the cup's tracks: one that was never raced on this device, or else the one whose last race is the
// longest ago. Without a cup, draws any track of the league.
TrackData DrawTrack(const RacingLeague& league, const std::optional<CupConfigDTO>& cup);
// Notes that a race on this track begins. DrawTrack then prefers the other tracks.
void NoteRaced(const std::string& trackId);
std::vector<std::shared_ptr<OpponentData>> MakeCupOpponents(const RacingLeague& league);
// The configuration may ask for other numbers of laps than the tracks' own.
std::vector<std::shared_ptr<RaceObject>> MakeCupRaces(const CupData& cup, const std::optional<CupConfigDTO>& config);

}  // namespace vexa
