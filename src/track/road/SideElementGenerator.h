#pragma once

#include "track/build/GeneratorBase.h"

namespace vexa {

// Lays ice, oil or mud on one half of the road, where a segment asks for it.
class SideElementGenerator : public GeneratorBase {
public:
    void Execute(Track& track) override;
};

}  // namespace vexa
