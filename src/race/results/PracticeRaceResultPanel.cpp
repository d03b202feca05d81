#include "race/results/PracticeRaceResultPanel.h"

#include <fmt/format.h>

namespace vexa {

static RegisterComponent<PracticeRaceResultPanel> registered("PracticeRaceResultPanel");

// The panel has no buttons for another try or the next race, so it takes no actions for them.
void PracticeRaceResultPanel::Initialize(std::shared_ptr<RaceObject> raceObject, Action onPanelClose, Action, Action) {
    _race = std::move(raceObject);
    BackToMenuAction = std::move(onPanelClose);
    const auto lapTimes = _race->Results.LapTimesOf(*_race->Player.PlayerCar);
    InspPlayerTimeDisplay->Value = fmt::format("{:g}", lapTimes->TotalTime());  // seconds, as in "83.456"
}

}  // namespace vexa
