#pragma once

#include <string>
#include <vector>

namespace server {

// The pictures from which made-up drivers get theirs. The one that each new player starts with isn't among them.
const std::vector<std::string>& Avatars();

}  // namespace server
