#pragma once

#include "race/results/ChampionshipRaceResultPanelAI.h"

namespace vexa {

// The result of an online race. The panel opens when the player has finished, and adds the other drivers as they
// finish. When the race is over for all, it also shows what everybody has gained. The player needn't wait for that: as
// soon as he is paid, a button leads him on to his own gain.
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
    void ReportRace();  // to Analytics

    RoutineHandle _showing;
    bool _isReported = false;
};

}  // namespace vexa
