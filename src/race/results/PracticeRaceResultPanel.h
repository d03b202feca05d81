#pragma once

#include "engine/ui/text/Text.h"
#include "race/results/RaceResultPanelBase.h"

namespace vexa {

// Opens after a race that counts for nothing. It shows the player's time, and its only button leads back to the menu.
class PracticeRaceResultPanel : public RaceResultPanelBase {
public:
    Ref<Text> InspPlayerTimeDisplay;

    void Initialize(std::shared_ptr<RaceObject> raceObject, Action onPanelClose, Action onRestart,
                    Action onNextRace) override;

    static void Describe(auto& type) {
        type.Field("InspPlayerTimeDisplay", &PracticeRaceResultPanel::InspPlayerTimeDisplay);
    }

private:
    std::shared_ptr<RaceObject> _race;
};

}  // namespace vexa
