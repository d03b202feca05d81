#include "app/FirstCup.h"
#include "app/RaceTable.h"
#include "benches/Bench.h"

using namespace vexa;

static constexpr int Cups = 20;

static double PlaceOf(const char* skill) { return FirstCup::MeanPlaceOf(FirstCup::Play(skill, Cups)); }

// How much longer than the winner a car takes when its player never touches a key, in the mean of all tracks.
static Bench handsOff("hands-off-behind-percent", "%", ">25", RaceTable::HandsOffBehind);
// The mean place in the races of the first cup, for a beginner, who weaves, reacts late and never boosts.
static Bench beginnersPlace("beginner-place", "th", "2..4", [] { return PlaceOf("beginner"); });
// The beginner's mean place in the standings at the end of the cup.
static Bench beginnerCup("beginner-cup-place", "th", "2..4",
                         [] { return FirstCup::MeanCupPlaceOf(FirstCup::Play("beginner", Cups)); });
// How many places the beginner gains when he boosts whenever he can.
static Bench boost("boost-places", "places", "1..3", [] { return PlaceOf("beginner") - PlaceOf("booster"); });
