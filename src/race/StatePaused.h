/*
 * Declares the menu state of a paused race, which gets its race and three callbacks through
 * InitializeState and has a click handler for each of its three buttons. The restart and cancel
 * callbacks receive the race, while the resume callback takes no argument.
 */
#pragma once

#include "career/RaceObject.h"
#include "core/StateBase.h"
#include "engine/Button.h"

namespace vexa {

// The race stands still and is silent under a menu; an online race goes on.
class StatePaused : public StateBase {
public:
    Ref<Button> inspContinueButton, inspRestartButton, inspMenuButton;

    using RaceAction = std::function<void(const std::shared_ptr<RaceObject>&)>;

    void InitializeState(std::shared_ptr<RaceObject> race, RaceAction onRestartRequested,
                         RaceAction onCancelRaceRequested, std::function<void()> onResumeRaceRequested);

    void OnResumeButtonClick();
    void OnRestartButtonClick();
    void OnCancelRaceButtonClick();

    // Asks before the game ends.
    void OnBackPressed() override;
    void OnCreated() override;
    void OnStateActivated() override;
    using StateBase::EndState;
    // This override would hide any other EndState overload of StateBase; the using-declaration
    // above keeps them callable on this class.
    void EndState() override;

    static void Describe(auto& type) {
        StateBase::Describe(type);
        type.Field("inspContinueButton", &StatePaused::inspContinueButton);
        type.Field("inspRestartButton", &StatePaused::inspRestartButton);
        type.Field("inspMenuButton", &StatePaused::inspMenuButton);
    }

private:
    bool StandsStill() const;

    std::shared_ptr<RaceObject> _race;
    RaceAction _onRestartRequested, _onCancelRaceRequested;
    std::function<void()> _onResumeRaceRequested;
};

}  // namespace vexa
