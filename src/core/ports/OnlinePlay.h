#pragma once

#include "core/ports/Port.h"

namespace vexa {

class OnlinePlay : public Port<OnlinePlay> {
public:
    // The player goes back to the menu; the others stay in the room.
    virtual void LeaveRoom() {}
};

}  // namespace vexa
