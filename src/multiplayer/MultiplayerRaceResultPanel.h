#pragma once

#include "race/results/ChampionshipRaceResultPanelAI.h"

namespace vexa {

// Fills while the others come in; what everybody gained shows when the room agrees on the result.
class MultiplayerRaceResultPanel : public ChampionshipRaceResultPanelAI {
public:
    void Initialize(std::shared_ptr<RaceObject> raceObject, Action onPanelClose, Action onRestart,
                    Action onNextRace) override;
    void GenerateResultsObject(bool finalResults) override;
    void SwitchToResultsView() override;

    static void Describe(auto& type) { ChampionshipRaceResultPanelAI::Describe(type); }

private:
    Routine ShowOnlineResults();
    void ReportRace() const;
};

}  // namespace vexa
