#pragma once

#include <string>
#include <vector>

namespace server {

// The countries whose flags the game has, as codes such as "DE".
const std::vector<std::string>& Countries();

}  // namespace server
