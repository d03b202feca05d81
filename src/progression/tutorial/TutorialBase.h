#pragma once

#include "core/UseEngine.h"
#include "core/ports/Tutorial.h"

namespace vexa {

// What belongs to one of the tutorials.
class TutorialBase : public Component {
public:
    Tutorials Tutorial = Tutorials::CupStart;

    static void Describe(auto& type) { type.Field("Tutorial", &TutorialBase::Tutorial); }
};

}  // namespace vexa
