#pragma once

#include "track/build/GeneratorBase.h"

namespace vexa {

// Makes blocks solid: switches on the colliders that they bring along.
class ColliderGenerator : public GeneratorBase {
public:
    void Execute(Track& track) override;
};

}  // namespace vexa
