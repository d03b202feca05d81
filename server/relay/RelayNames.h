#pragma once

#include <string>

#include "protocol/Limits.h"
#include "server/relay/RelayRooms.h"

namespace server {

// The name of a guest (somebody connected to this relay) as the others read it: one line, and not too long.
std::string ShownName(const std::string& name, std::size_t characters = vexa::Limits::NameCharacters);

// Puts a number behind a guest's name when a member of the room has the same one, or the writer of a chat line that the
// room still keeps: guests name themselves, and nobody shall speak or win as another. `told` is what the guest tells of
// himself. True when his name has changed.
bool TellApart(const RelayRoom& room, const RelayGuest& guest, engine::Json& told);

}  // namespace server
