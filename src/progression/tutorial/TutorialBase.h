#pragma once

#include "core/UseEngine.h"
#include "core/ports/Tutorial.h"

namespace vexa {

// What a stage of a tutorial and its steps have in common: they name the tutorial to which they belong.
class TutorialBase : public Component {
public:
    Tutorials Tutorial = Tutorials::CupStart;

    static void Describe(auto& type) { type.Field("Tutorial", &TutorialBase::Tutorial); }
};

}  // namespace vexa
