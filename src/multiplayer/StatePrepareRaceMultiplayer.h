#pragma once

#include "multiplayer/OnlineRace.h"
#include "race/flow/ChampionshipPreRacePanel.h"
#include "race/flow/StatePrepareRace.h"

namespace vexa {

// Sets up a race against the other members of a room.
class StatePrepareRaceMultiplayer : public StatePrepareRaceAI {
public:
    Ref<OnlineRace> Online;

    void ShowGrid() override;
    // Null when the member has left meanwhile.
    static std::shared_ptr<relay::Player> FindNetworkPlayerForOpponent(const OpponentData& opponent);

    static void Describe(auto& type) {
        StatePrepareRaceAI::Describe(type);
        type.Field("Online", &StatePrepareRaceMultiplayer::Online);
    }
};

// The start list, without a button: the race begins for all when the last player has seen it.
class MultiplayerPreRacePanel : public ChampionshipPreRacePanel {
public:
    void Initialize(std::shared_ptr<RaceObject> race, RaceCallback onPanelClose) override;
    void AllowContinue() override;  // tells the others that this player has seen the list
    void OnLateFrame() override;

private:
    void FillList();

    bool _waitingForReady = false;  // the panel stays open until all players are ready
};

}  // namespace vexa
