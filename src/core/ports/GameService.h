#pragma once

#include "core/ports/Port.h"

namespace vexa {

// The device's own service for players: its login, achievements and leaderboards.
class GameService : public Port<GameService> {
public:
    // Goes on with the player's earlier login, if there is one. That login may lead to another garage, with other cars
    // and trophies. Then the player may be asked which garage he wants. The game doesn't wait for the outcome.
    virtual void Connect() {}
};

}  // namespace vexa
