#pragma once

#include "core/ports/Port.h"

namespace vexa {

// Buying for money.
class Purchases : public Port<Purchases> {
public:
    // The configuration with the products is there. Nobody waits for the outcome.
    virtual void Initialize() {}
};

}  // namespace vexa
