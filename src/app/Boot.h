#pragma once

namespace vexa {

// Connects each room with those above it. Called once.
void ConnectRooms();

}  // namespace vexa
