#pragma once

#include "career/RaceObject.h"

namespace vexa {

// Builds all that a race is driven with, as its record says: the player's car, the opponents' cars at the strength that
// the difficulty model wants, and the track with the race's number of laps. Then it puts the cars on the grid.
// Everything hangs below the parent, when there is one. Throws std::runtime_error when the track can't be built or its
// grid is too short.
//
// The player drives `race.Player.SelectedCar`. When that is null, he drives the active car of his garage. If no player
// is loaded either, the race has no player's car.
void SetUpRace(RaceObject& race, Object* parent = nullptr);

// SetUpRace leaves the cars hanging above the grid. This puts them down at once, so that nobody sees them drop.
void LowerCarsToRoad(const RaceObject& race);

// Builds only the track, a little in each frame. SetUpRace then uses this track. Without it, SetUpRace builds the track
// by itself, in one frame.
Routine BuildTrackOf(RaceObject& race);

// All cars of a race that has been set up, the player's first.
std::vector<CarBaseData*> CarsOf(const RaceObject& race);

}  // namespace vexa
