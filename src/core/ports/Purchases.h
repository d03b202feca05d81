#pragma once

#include "core/ports/Port.h"

namespace vexa {

// Buying for money.
class Purchases : public Port<Purchases> {
public:
    // Called once the configuration with the products is there. Nothing waits for its end.
    virtual void Initialize() {}
};

}  // namespace vexa
