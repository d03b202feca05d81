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
    // The relay that the player wants, whatever the server lists.
    virtual std::optional<Address> Named() { return std::nullopt; }
    // Serves at that address if it is this machine's and nobody else does.
    virtual void Serve(const std::string& host, int port) {}
};

}  // namespace vexa
