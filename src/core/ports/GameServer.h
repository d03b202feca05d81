#pragma once

#include "core/ports/Port.h"

namespace vexa {

// The game server inside this process, when there is one.
class GameServer : public Port<GameServer> {
public:
    // Asked in each frame before the handshake, which waits for it.
    virtual bool IsUp() { return true; }
};

}  // namespace vexa
