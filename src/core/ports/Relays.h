#pragma once

#include <optional>
#include <string>

#include "core/ports/Port.h"

namespace vexa {

// The relay that this game offers to players on its machine.
class Relays : public Port<Relays> {
public:
    struct Address {
        std::string Host;
        int Port = 0;  // of rooms for racing; matchmaking and the chats have the next two
    };
    // The relay that the player has named at the start, if any: it is used instead of those that the server lists.
    virtual std::optional<Address> Named() { return std::nullopt; }
    // Starts a relay at that address if the address is this machine's and no relay runs there yet.
    virtual void Serve(const std::string& host, int port) {}
};

}  // namespace vexa
