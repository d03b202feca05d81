#pragma once

#include "core/ports/OnlinePlay.h"
#include "multiplayer/CustomRaceHelper.h"
#include "multiplayer/OnlineRace.h"

namespace vexa {

// How the player leaves an online race: strangers' rooms for good, friends' rooms only until the next race.
class RoomPlay : public OnlinePlay {
public:
    void LeaveRoom() override {
        relay::GameHelper& session = relay::GameHelper::Session();
        OnlineRace* race = OnlineRace::Current();
        // Friends stay together for the next race.
        if (!CustomRaceHelper::IsCustomRace)
            session.Leave();
        else if (race && !race->IsOver())
            session.UpdateClientData(MemberWords::HasGone, true);
        if (race) race->Leave();
    }
};

}  // namespace vexa
