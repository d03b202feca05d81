#pragma once

#include "core/ports/OnlinePlay.h"
#include "multiplayer/CustomRaceHelper.h"
#include "multiplayer/OnlineRace.h"

namespace vexa {

class RoomPlay : public OnlinePlay {
public:
    void LeaveRoom() override {
        // Friends stay together for the next race, except who gives this one up.
        relay::GameHelper& session = relay::GameHelper::Session();
        const OnlineRace* race = OnlineRace::Current();
        if (!CustomRaceHelper::IsCustomRace || !race || !race->IsPlayerHome()) return session.Leave();
        if (!race->IsOver()) session.UpdateClientData(OnlineRace::HasGone, true);
    }
};

}  // namespace vexa
