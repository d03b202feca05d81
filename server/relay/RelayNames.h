#pragma once

#include "server/relay/RelayRooms.h"

namespace server {

// Puts a number behind a guest's name when a member of the room has the same one, or the writer of a line that still
// stands there: guests name themselves, and nobody shall speak or win as another. `told` is what the guest tells of
// himself. True when his name has changed.
bool TellApart(const RelayRoom& room, const RelayGuest& guest, engine::Json& told);

}  // namespace server
