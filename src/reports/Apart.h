#pragma once

#include <functional>
#include <string>
#include <vector>

namespace vexa {

// Runs each job in a process of its own, a few at once, and gives what they return in their order; a job that dies
// gives nothing. Only for programs without threads: games that start in there leave nothing behind.
std::vector<std::string> RunApart(const std::vector<std::function<std::string()>>& jobs);

}  // namespace vexa
