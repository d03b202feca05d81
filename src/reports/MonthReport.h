#pragma once

#include <string>
#include <vector>

namespace vexa {

// A day of a simulated player's life with the game.
struct CareerDay {
    int Number = 0;
    double Hours = 0;  // hours played, in all
    int Trophies = 0;  // at the day's end
    int Passed = 0;    // rivals passed on this day
    // At the day's end.
    int Rank = 0, Leagues = 0, Cars = 0, Coins = 0, Gems = 0;
    int Level = 0;       // his own
    int BestLevel = 0;   // of his cars
    int Goals = 0;       // reached on this day: upgrades, steps of the career, cars, leagues
    int ToNextStep = 0;  // trophies that the career's next step still asks for
    bool HasPlayed = false;
    std::string News;  // what he didn't have the day before: leagues, cars, a rank, a level, large prizes
};

// How a simulated player plays.
struct CareerHabits {
    std::string Name;
    std::vector<int> Races;             // on each day of a week, from Monday on; a single number holds for every day
    int BestPlace = 0, WorstPlace = 3;  // between which he finishes, from 0
};

CareerHabits Casual();
CareerHabits Eager();
CareerHabits Steady();
// Plays `days` days by the rules of the real game, from a new player's record on.
std::vector<CareerDay> LiveThrough(const CareerHabits& habits, int days, int seed);

// Prints the days of the casual, the eager and the steady player as a table. Arguments, with what holds if
// they are left out: days (30), seed (1).
int RunMonthReport(const std::vector<std::string>& arguments);

}  // namespace vexa
