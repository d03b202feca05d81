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
        OnlineRace* race = OnlineRace::Current();
        const bool stays = CustomRaceHelper::IsCustomRace && race && race->IsPlayerHome();
        if (stays && !race->IsOver()) session.UpdateClientData(MemberWords::HasGone, true);
        if (race) race->Leave();
        if (!stays) session.Leave();
    }
};

}  // namespace vexa
