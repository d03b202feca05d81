#pragma once

#include "track/build/GeneratorBase.h"

namespace vexa {

// Makes the blocks solid that bring their own colliders switched off.
class ColliderGenerator : public GeneratorBase {
public:
    void Execute(Track& track) override;
};

}  // namespace vexa
