#pragma once

#include <string>

#include "protocol/Limits.h"
#include "server/relay/RelayRooms.h"

namespace server {

// The name of a guest (somebody connected to this relay) as the others read it: one line, and not too long.
std::string ShownName(const std::string& name, std::size_t characters = vexa::Limits::NameCharacters);

// Guests name themselves, and nobody shall speak or win as another. So this puts a number behind a guest's name if a
// member of the room already has that name, or if a chat line that the room still keeps is signed with it. `told` is
// what the guest tells of himself, with the name. True when the name has changed.
bool TellApart(const RelayRoom& room, const RelayGuest& guest, engine::Json& told);

}  // namespace server
