#pragma once

#include <optional>
#include <string>

#include "core/ports/Port.h"

namespace vexa {

// Relays besides those that the server lists: one that the player names, and one that the game runs on its own machine.
class Relays : public Port<Relays> {
public:
    struct Address {
        std::string Host;
        int Port = 0;  // of rooms for racing; matchmaking and the chats have the next two
    };
    // The relay that the player has named as he started the game, if any. Those that the server lists aren't used then.
    virtual std::optional<Address> Named() { return std::nullopt; }
    // Starts a relay at that address if the address is this machine's and no relay runs there yet.
    virtual void Serve(const std::string& host, int port) {}
};

}  // namespace vexa
