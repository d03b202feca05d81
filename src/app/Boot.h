#pragma once

namespace vexa {

// Tells the main controller and the curtain what the rooms above them do during start-up and between scenes.
void ConnectRooms();
// The part of it that cups and races answer.
void ConnectRaces();

}  // namespace vexa
