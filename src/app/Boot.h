#pragma once

namespace vexa {

// Connects the rooms with those above them. Once is enough.
void ConnectRooms();

}  // namespace vexa
