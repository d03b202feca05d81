#pragma once

#include <string>
#include <vector>

namespace vexa {

// Prints what each kind of chest holds on average. Then it simulates a player, and prints a line for each of his days.
// `arguments` may give, in this order, the races a day, the number of days and the random seed. Without them the player
// drives 15 races a day for 30 days, with seed 1.
int RunEconomyReport(const std::vector<std::string>& arguments);

}  // namespace vexa
