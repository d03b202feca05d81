#pragma once

#include "core/ports/OnlinePlay.h"
#include "relay/session/GameHelper.h"

namespace vexa {

class RoomPlay : public OnlinePlay {
public:
    void LeaveRoom() override { relay::GameHelper::Session().Leave(); }
};

}  // namespace vexa
