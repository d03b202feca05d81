#pragma once

#include "core/ports/Port.h"

namespace vexa {

// The player's team.
class Teams : public Port<Teams> {
public:
    // Sends what the player has done for the team's tasks since the last time.
    virtual void SendTeamBoardProgress() {}
};

}  // namespace vexa
