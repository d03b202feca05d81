#pragma once

#include "core/ports/Port.h"

namespace vexa {

// The room in which the player meets others.
class OnlinePlay : public Port<OnlinePlay> {
public:
    // Called when the player goes back to the menu. The others stay in the room.
    virtual void LeaveRoom() {}
};

}  // namespace vexa
