#pragma once

#include <string>
#include <vector>

namespace vexa {

// Prints what the chests hold on average, and how a player gets on in a simulated month: a line for each day.
// Arguments, with what holds if they are left out: races a day (15), days (30), seed (1).
int RunEconomyReport(const std::vector<std::string>& arguments);

}  // namespace vexa
