#pragma once

#include "career/RaceObject.h"

namespace vexa {

// Builds all that a race is driven with, as its record says: the player's car, the opponents' cars at the strength that
// the difficulty model wants, and the track with the race's number of laps. Then it puts the cars on the grid.
// Everything hangs below the parent, when there is one. Without a loaded player there is a player's car only if
// `race.Player.SelectedCar` names one. Throws std::runtime_error when the track can't be built or its grid is too
// short.
void SetUpRace(RaceObject& race, Object* parent = nullptr);

// SetUpRace leaves the cars hanging above the grid. This puts them down at once, so that nobody sees them drop.
void LowerCarsToRoad(const RaceObject& race);

// Builds the track alone, in many frames. SetUpRace then uses it; else it builds the track in one frame.
Routine BuildTrackOf(RaceObject& race);

// All cars of a race that has been set up, the player's first.
std::vector<CarBaseData*> CarsOf(const RaceObject& race);

}  // namespace vexa
