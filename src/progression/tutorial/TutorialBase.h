#pragma once

#include "core/UseEngine.h"
#include "core/ports/Tutorial.h"

namespace vexa {

// What TutorialStage and TutorialStep have in common: the tutorial to which they belong. A tutorial has a stage of its
// own in each scene where it may start.
class TutorialBase : public Component {
public:
    Tutorials Tutorial = Tutorials::CupStart;

    static void Describe(auto& type) { type.Field("Tutorial", &TutorialBase::Tutorial); }
};

}  // namespace vexa
