#pragma once

#include "core/UseEngine.h"

namespace vexa {

// Keys for developers, where cheats are on: B ends the race, G boosts while it is held, N gives 1000 trophies.
class CheatKeys : public Component {
public:
    void OnFrame() override;
    void OnFixedStep() override;
};

}  // namespace vexa
