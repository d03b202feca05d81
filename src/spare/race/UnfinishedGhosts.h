#pragma once

#include "protocol/HighscoreRecords.h"

namespace vexa {

class GhostRecorder;
struct GhostData;
struct RaceObject;

// Drives that are sent to be studied, not to be raced against: tracks and rivals are tuned by them.
UnfinishedGhostDTO DescribeDrive(const RaceObject& race, const GhostData& drive);
// Ends the recording. A drive of five minutes or more isn't sent.
void PostUnfinishedGhost(const RaceObject& race, GhostRecorder& recorder);
// The player's ghost of that race, for one group of those between whom two versions are compared.
void SendABGhost(const RaceObject& race, int testGroup);

}  // namespace vexa
