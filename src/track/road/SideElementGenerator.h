#pragma once

#include "track/build/GeneratorBase.h"

namespace vexa {

// Lays ice, oil or mud on that half of the road which a segment names.
class SideElementGenerator : public GeneratorBase {
public:
    void Execute(Track& track) override;

    static void Describe(auto& type) { GeneratorBase::Describe(type); }
};

}  // namespace vexa
