#pragma once

#include <string>

#include "core/ports/Port.h"

namespace vexa {

// The game server inside this process, when there is one.
class BuiltInServer : public Port<BuiltInServer> {
public:
    // Starts the server if it isn't running yet, and returns at once. The caller asks again until the result is true.
    // Then there is nothing left to wait for: the server answers, or `Trouble` tells why it never will.
    virtual bool GoOnStarting() { return true; }
    // Why the server can't serve at all; otherwise empty.
    virtual std::string Trouble() const { return ""; }
};

}  // namespace vexa
