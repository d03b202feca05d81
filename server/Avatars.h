#pragma once

#include <string>
#include <vector>

namespace server {

// The names of the avatars that made-up drivers can have: all except the one with which each new player starts.
const std::vector<std::string>& Avatars();

}  // namespace server
