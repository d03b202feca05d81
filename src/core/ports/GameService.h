#pragma once

#include "core/ports/Port.h"

namespace vexa {

// The device's own service for players: its login, achievements and leaderboards.
class GameService : public Port<GameService> {
public:
    // Signs in, which may ask the player. Nobody waits for the outcome.
    virtual void Connect() {}
};

}  // namespace vexa
