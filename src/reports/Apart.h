#pragma once

#include <functional>
#include <string>
#include <vector>

namespace vexa {

// Runs each job in a process of its own, a few at once, and gives their answers in the order of the jobs. A job that
// dies gives an empty answer. May only be called while the program has no other threads. The jobs themselves may start
// threads, and even whole games: all of that ends with the job's process.
std::vector<std::string> RunApart(const std::vector<std::function<std::string()>>& jobs);

}  // namespace vexa
