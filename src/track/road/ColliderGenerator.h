#pragma once

#include "track/build/GeneratorBase.h"

namespace vexa {

// Makes the pieces of a road solid: switches on the colliders that each TrackBlock brings along.
class ColliderGenerator : public GeneratorBase {
public:
    void Execute(Track& track) override;
};

}  // namespace vexa
