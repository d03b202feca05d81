#pragma once

#include "core/ports/Port.h"

namespace vexa {

// Buying for money.
class Purchases : public Port<Purchases> {
public:
    // Called at each login, as soon as the configuration with the products is loaded. The login goes on at once, even
    // if the store hasn't answered yet.
    virtual void Initialize() {}
};

}  // namespace vexa
