#pragma once

#include "server/relay/RelayRooms.h"

namespace server {

// Guests name themselves. Nobody speaks or wins as another who is in the room, or whose lines still stand there: the
// second one's name gets a number. True when it did. `told` is what the guest tells of himself.
bool TellApart(const RelayRoom& room, const RelayGuest& guest, engine::Json& told);

}  // namespace server
