#pragma once

#include "protocol/HighscoreRecords.h"

namespace vexa {

class GhostRecorder;
struct GhostData;
struct RaceObject;

// These ghosts are sent to be studied, not to be raced against: tracks and rivals are tuned by them.
UnfinishedGhostDTO DescribeDrive(const RaceObject& race, const GhostData& drive);
// Ends the recording and sends it, unless the drive took five minutes or more.
void PostUnfinishedGhost(const RaceObject& race, GhostRecorder& recorder);
// Sends the player's ghost of that race. Players are in groups with different versions of the game, which are compared
// by such ghosts.
void SendABGhost(const RaceObject& race, int testGroup);

}  // namespace vexa
