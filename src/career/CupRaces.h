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
// Of the cup's tracks, the one raced least recently on this device; without a cup, any track of the league.
TrackData DrawTrack(const RacingLeague& league, const std::optional<CupConfigDTO>& cup);
// Puts the track to the end of DrawTrack's turns.
void NoteRaced(const std::string& trackId);
std::vector<std::shared_ptr<OpponentData>> MakeCupOpponents(const RacingLeague& league);
// The configuration may ask for other numbers of laps than the tracks' own.
std::vector<std::shared_ptr<RaceObject>> MakeCupRaces(const CupData& cup, const std::optional<CupConfigDTO>& config);

}  // namespace vexa
