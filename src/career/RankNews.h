#pragma once

#include <string>

namespace vexa {

// What a rank of the career brings to whoever has just reached it, a line for each.
std::string NewsOfRank(int rank);

}  // namespace vexa
