#pragma once

namespace vexa {

// Connects each room with those above it. Only the first call does something.
void ConnectRooms();

}  // namespace vexa
