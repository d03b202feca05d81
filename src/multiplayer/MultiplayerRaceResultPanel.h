#pragma once

#include "race/results/ChampionshipRaceResultPanelAI.h"

namespace vexa {

// Fills while the others come in; what everybody gained shows when the room agrees on the result. Without waiting
// for it, the player can go on with what is his.
class MultiplayerRaceResultPanel : public ChampionshipRaceResultPanelAI {
public:
    Ref<Object> GoOnButton;

    void Initialize(std::shared_ptr<RaceObject> raceObject, Action onPanelClose, Action onRestart,
                    Action onNextRace) override;
    void GenerateResultsObject(bool finalResults) override;
    void SwitchToResultsView() override;
    void AllowContinue() override;
    void OnBackPressed() override;
    void GoOn();

    static void Describe(auto& type) {
        ChampionshipRaceResultPanelAI::Describe(type);
        type.Field("GoOnButton", &MultiplayerRaceResultPanel::GoOnButton);
    }

private:
    Routine ShowOnlineResults();
    void ReportRace();

    RoutineHandle _showing;
    bool _isReported = false;
};

}  // namespace vexa
