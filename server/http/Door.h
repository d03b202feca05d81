#pragma once

#include <string>

namespace server {

// Why nobody can listen at this port now, in words for whoever starts a server; empty when it is free.
std::string DoorTrouble(const std::string& address, int port);

}  // namespace server
