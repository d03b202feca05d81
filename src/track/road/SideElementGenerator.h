#pragma once

#include "track/build/GeneratorBase.h"

namespace vexa {

// Lays ice, oil or mud on the side of the road that a segment names.
class SideElementGenerator : public GeneratorBase {
public:
    void Execute(Track& track) override;

    static void Describe(auto& type) { GeneratorBase::Describe(type); }
};

}  // namespace vexa
