#pragma once

#include <string>

#include "core/ports/Port.h"

namespace vexa {

// The relay inside this process, when there is one.
class Relays : public Port<Relays> {
public:
    // Serves at that address if it is this machine's and nobody else does.
    virtual void Serve(const std::string& host, int port) {}
};

}  // namespace vexa
