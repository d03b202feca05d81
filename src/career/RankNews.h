#pragma once

#include <string>

namespace vexa {

// What a rank of the career brings to the player who reaches it, a line for each thing.
std::string NewsOfRank(int rank);

}  // namespace vexa
