#pragma once

#include <string>

#include "core/ports/Port.h"

namespace vexa {

// The game server inside this process, when there is one.
class BuiltInServer : public Port<BuiltInServer> {
public:
    // True once the server answers. Asked in each frame before the handshake, which waits for it.
    virtual bool IsUp() { return true; }
    // Why the server can't serve at all; empty as long as it may.
    virtual std::string Trouble() const { return ""; }
};

}  // namespace vexa
