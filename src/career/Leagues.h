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
// How many of the trophies in `change` count: a loss stops at the last border that the player has reached.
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

// A league gives each newcomer a crate, so that he can race there. True until the player has opened it.
bool HasKit(const RacingLeague& league);
// The caller gives what is in the crate, and saves.
void MarkKitAsOpened(const RacingLeague& league);

// Twice a day, a cup won in a certain car of the league brings cards of that car. The names below call these cards the
// league's crate.

// The id of that car; empty until the next cards come.
std::string CrateCar(const RacingLeague& league);
// How many cards the player gets for a cup that he wins in this car: half of the cards for the car's next level, but at
// least a few.
int CrateCards(const std::string& carId);
// "Win in the Marlowe for 10 cards". Not to be called while CrateCar is empty.
std::string CrateGoal(const RacingLeague& league);
// When the next cards come, in server time.
std::int64_t NextCrate(const RacingLeague& league);
// Called after a cup won in this car: puts its cards into the player's inventory and returns how many; 0 for any car
// but CrateCar.
int WinCrate(const RacingLeague& league, const std::string& carId);

}  // namespace vexa::Leagues
