#pragma once

#include "career/CupCompetitorData.h"
#include "core/widgets/UICollection.h"
#include "engine/ui/Button.h"
#include "engine/ui/text/Text.h"
#include "race/flow/PreRacePanelBase.h"
#include "race/results/UICompetitorItem.h"

namespace vexa {

// The panel before a cup's race, which lists the drivers. Before the first race the strongest car comes first; before
// later ones the list shows the cup's standings.
class ChampionshipPreRacePanel : public PreRacePanelBase {
public:
    Ref<Object> inspPreRaceInfoPanel;
    std::string inspCompetitorItemPrefab;
    Ref<UICollection> inspCompetitorItemContainer;
    Ref<Button> inspStartCountdownButton;
    Ref<Button> inspAutoPlayButton;  // no template has one yet
    float ResultsDisplayDelay = 0;   // seconds until the list shows
    float AllowContinueDelay = 0;    // seconds from then until the start button shows
    Ref<Text> inspRaceHeader, inspRaceCounter;

    void Initialize(std::shared_ptr<RaceObject> race, RaceCallback onPanelClose) override;
    void ButtonCloseClicked() override;  // closes the panel, and so starts the race
    virtual void AllowContinue();
    void OnButtonAutoPlayClickked();  // lets the game drive the player's car
    void ResetUI();
    void HideButtons();
    void ShowCompetitors();

    static void Describe(auto& type) {
        using P = ChampionshipPreRacePanel;
        type.Field("inspPreRaceInfoPanel", &P::inspPreRaceInfoPanel);
        type.Field("inspCompetitorItemPrefab", &P::inspCompetitorItemPrefab);
        type.Field("inspCompetitorItemContainer", &P::inspCompetitorItemContainer);
        type.Field("inspStartCountdownButton", &P::inspStartCountdownButton);
        type.Field("inspAutoPlayButton", &P::inspAutoPlayButton);
        type.Field("ResultsDisplayDelay", &P::ResultsDisplayDelay);
        type.Field("AllowContinueDelay", &P::AllowContinueDelay);
        type.Field("inspRaceHeader", &P::inspRaceHeader);
        type.Field("inspRaceCounter", &P::inspRaceCounter);
    }

protected:
    void ShowHeader(const TrackData& track);
    UICompetitorItem* AddRow();  // null when the template isn't a row

private:
    void FillList();
};

// The panel before a test drive, mostly on one of the player's own tracks. It lists the drivers without their trophies,
// since a test drive changes nobody's trophies.
class TrackTestPreRacePanel : public ChampionshipPreRacePanel {
public:
    void Initialize(std::shared_ptr<RaceObject> race, RaceCallback onPanelClose) override;

    static void Describe(auto& type) { ChampionshipPreRacePanel::Describe(type); }

private:
    void ShowHeaderOfOwnTrack(const std::string& name);
};

// The panel before hot laps: it lists the drivers whose ghosts are on the track, the fastest first.
class HotLapEventPreRacePanel : public ChampionshipPreRacePanel {
public:
    void Initialize(std::shared_ptr<RaceObject> race, RaceCallback onPanelClose) override;

    static void Describe(auto& type) { ChampionshipPreRacePanel::Describe(type); }
};

}  // namespace vexa
