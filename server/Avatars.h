#pragma once

#include <string>
#include <vector>

namespace server {

// The pictures that made-up drivers wear: all but the first, which players have until they choose one.
const std::vector<std::string>& Avatars();

}  // namespace server
