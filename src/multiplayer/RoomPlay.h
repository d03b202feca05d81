#pragma once

#include "core/ports/OnlinePlay.h"
#include "multiplayer/CustomRaceHelper.h"
#include "multiplayer/OnlineRace.h"

namespace vexa {

class RoomPlay : public OnlinePlay {
public:
    void LeaveRoom() override {
        // Friends stay together for the next race, except who leaves this one.
        const OnlineRace* race = OnlineRace::Current();
        if (!CustomRaceHelper::IsCustomRace || !race || !race->IsOver()) relay::GameHelper::Session().Leave();
    }
};

}  // namespace vexa
