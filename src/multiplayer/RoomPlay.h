#pragma once

#include "core/ports/OnlinePlay.h"
#include "multiplayer/CustomRaceHelper.h"
#include "multiplayer/OnlineRace.h"

namespace vexa {

// When the player goes from a race to the menu, he leaves a room of strangers. In a room of friends he stays, so that
// he can drive in their next race.
class RoomPlay : public OnlinePlay {
public:
    void LeaveRoom() override {
        relay::GameHelper& session = relay::GameHelper::Session();
        OnlineRace* race = OnlineRace::Current();
        if (!CustomRaceHelper::IsCustomRace)
            session.Leave();
        else if (race && !race->IsOver())
            session.UpdateClientData(MemberWords::HasGone, true);  // he has given up this race
        if (race) race->Leave();
    }
};

}  // namespace vexa
