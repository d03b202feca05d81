#pragma once

#include <string>
#include <vector>

namespace server {

// The pictures that made-up drivers wear: not the first one, which players have who haven't chosen.
const std::vector<std::string>& Avatars();

}  // namespace server
