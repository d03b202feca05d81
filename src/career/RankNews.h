#pragma once

#include <string>

namespace vexa {

// What it brings to reach a rank of the career, a line for each thing.
std::string NewsOfRank(int rank);

}  // namespace vexa
