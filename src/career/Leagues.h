#pragma once

#include <memory>
#include <string>

#include "gamedata/RacingLeague.h"

// The leagues of the career: which are open, in which car the player races there, and what they bring him.
namespace vexa::Leagues {

bool IsOpen(const RacingLeague& league);
// The league that opens next for a player with that many trophies; null when none is left.
const RacingLeague* NextToOpen(int careerTrophies);
// Names a closed league and the trophies that open it, as "Rally at 300".
std::string GoalOf(const RacingLeague& league);

// The tier of the career that a player with that many trophies has reached, from 0. A tier begins at each border.
int TierOf(int careerTrophies);
// The trophies at the next border; 0 beyond the last one.
int NextBorder(int careerTrophies);
// The part of `change` that counts for a player with that many trophies. A gain counts in full. A loss, which is a
// number below 0, never takes him below the border at which his tier begins.
int LimitLoss(int careerTrophies, int change);

// Makes this car the one that the player drives next, and its league the active one. False while the league is closed,
// or the car locked. Nothing is saved.
bool Drive(const std::shared_ptr<InventoryCarData>& car);
// The car that the player drove last in that league, or else his best one for it; null when he has none.
std::shared_ptr<InventoryCarData> CarFor(const RacingLeague& league);
// Begins a new cup in that league, in the car of CarFor, and saves. False when there is no such car.
bool Enter(const RacingLeague& league);
// The league of the car that the player drives.
const RacingLeague& OfActiveCar();

// The trophies of a league at which each of its ranks begins. The last one is out of reach.
inline constexpr int RacingLeagueTrophyLimits[] = {0, 400, 800, 1600, 3200, 300000000};
// How far the player has come in one league, by the trophies that he has won there.
struct Standing {
    int Rank = 0;
    int Trophies = 0;
    int NextRankAt = 0;  // trophies
};
Standing StandingIn(const RacingLeague& league);

// When a league opens, the player gets its kit: a crate with what he needs to race there. HasKit is true while this
// crate waits to be opened.
bool HasKit(const RacingLeague& league);
// Only notes that the kit was opened. The caller gives the player its content, and saves.
void MarkKitAsOpened(const RacingLeague& league);

// A league's crate is something else than its kit. It holds cards of one of the player's cars, and he gets them when he
// wins a cup of the league in that car. A new crate comes every twelve hours, perhaps for another car.

// The id of the car that the player must drive to win the crate. Empty while there is no crate to win: after he has won
// one, until the next comes, and as long as the league is closed.
std::string CrateCar(const RacingLeague& league);
// How many cards a crate for the car `carId` holds: half of the cards for the car's next level, but at least a few.
int CrateCards(const std::string& carId);
// "Win in the Marlowe for 10 cards". Not to be called while CrateCar is empty.
std::string CrateGoal(const RacingLeague& league);
// When the next crate comes, in server time.
std::int64_t NextCrate(const RacingLeague& league);
// Called after the player has won a cup in the car `carId`. If that is the crate's car, puts the cards into his
// inventory and returns how many they are. Otherwise returns 0.
int WinCrate(const RacingLeague& league, const std::string& carId);

}  // namespace vexa::Leagues
