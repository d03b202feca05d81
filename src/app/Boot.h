#pragma once

namespace vexa {

// Binds the ports by which each room of the code reaches those above it. Only the first call does something.
void ConnectRooms();

}  // namespace vexa
