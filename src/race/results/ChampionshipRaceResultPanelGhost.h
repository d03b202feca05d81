/*
 * Declares a results panel that runs by itself once Initialize is called: a routine shows the
 * board, then unlocks the exit.
 */
#pragma once

#include "engine/ui/text/Text.h"
#include "race/results/RaceResultPanelBase.h"
#include "race/results/UIRaceResultsBoard.h"

namespace vexa {

// After a cup's race against ghosts: everybody in the order of their times.
class ChampionshipRaceResultPanelGhost : public RaceResultPanelBase {
public:
    Ref<Text> inspRaceName, inspRaceCounter;
    Ref<UIRaceResultsBoard> inspResultsLeaderboard;
    Ref<Object> InspExitButton;

    // Keeps only `onPanelClose`. The other two actions are dropped, so the inherited restart and
    // next race handlers would merely log.
    void Initialize(std::shared_ptr<RaceObject> raceObject, Action onPanelClose, Action onRestart,
                    Action onNextRace) override;

    static void Describe(auto& type) {
        using P = ChampionshipRaceResultPanelGhost;
        type.Field("inspRaceName", &P::inspRaceName);
        type.Field("inspRaceCounter", &P::inspRaceCounter);
        type.Field("inspResultsLeaderboard", &P::inspResultsLeaderboard);
        type.Field("InspExitButton", &P::InspExitButton);
    }

private:
    // Takes the rows by value, so the routine owns them while it is suspended.
    Routine ShowResults(CupRows results);
    void AllowContinue();
};

}  // namespace vexa
