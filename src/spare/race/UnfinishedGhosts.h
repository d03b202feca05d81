#pragma once

#include "protocol/HighscoreRecords.h"

namespace vexa {

class GhostRecorder;
struct GhostData;
struct RaceObject;

// Ghosts that nobody races against. The server collects them, so that tracks and rivals can be tuned by them.

// The player's drive, as a record for the server.
UnfinishedGhostDTO DescribeDrive(const RaceObject& race, const GhostData& drive);
// Ends the recording. Despite the name, sends it only when the player has driven all laps, in less than five minutes.
void PostUnfinishedGhost(const RaceObject& race, GhostRecorder& recorder);
// Sends the player's ghost of that race, with his test group. Each group plays another version of the game, and their
// ghosts are compared.
void SendABGhost(const RaceObject& race, int testGroup);

}  // namespace vexa
