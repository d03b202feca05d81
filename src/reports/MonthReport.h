#pragma once

#include <string>
#include <vector>

namespace vexa {

// A day of a simulated player's life with the game.
struct CareerDay {
    int Number = 0;
    double Hours = 0;  // played from the first day to the end of this one
    int Trophies = 0;  // at the day's end
    int Passed = 0;    // rivals passed on this day
    // At the day's end.
    int Rank = 0, Leagues = 0, Cars = 0, Coins = 0, Gems = 0;
    int Level = 0;         // the player's own, at the day's end
    int BestCarLevel = 0;  // the highest level among his cars, at the day's end
    int Goals = 0;         // reached on this day: upgrades, steps of the career, cars, leagues
    int ToNextStep = 0;    // trophies that the career's next step still asks for
    bool HasPlayed = false;
    std::string News;  // what he didn't have the day before: leagues, cars, a rank, a level, large prizes
};

// How a simulated player plays.
struct CareerHabits {
    std::string Name;
    std::vector<int> Races;             // on each day of a week, from Monday on; a single number holds for every day
    int BestPlace = 0, WorstPlace = 3;  // he finishes between these places; 0 is the first place
};

CareerHabits Casual();
CareerHabits Eager();
CareerHabits Steady();
// Plays `days` days by the rules of the real game, from a new player's record on.
std::vector<CareerDay> LiveThrough(const CareerHabits& habits, int days, int seed);

// Prints the days of the casual, the eager and the steady player as a table. The arguments are the number of days and
// the seed. Both may be left out: then they are 30 and 1.
int RunMonthReport(const std::vector<std::string>& arguments);

}  // namespace vexa
