#pragma once

#include "race/results/ChampionshipRaceResultPanelAI.h"

namespace vexa {

// The result of an online race. It fills while the others finish. Once the room agrees on the result, it also shows
// what everybody gained. The player can go on with his own gain before that.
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
