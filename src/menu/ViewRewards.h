#pragma once

#include "menu/StateMainScreenViewBase.h"

namespace engine {
class Text;
}

namespace vexa {

class DailyObjectiveRewardTrack;
class RewardTrackScroller;

// The page of goals: the next steps of the career by trophies, and the objectives of the day.
class ViewRewards : public StateMainScreenViewBase {
public:
    Ref<RewardTrackScroller> CareerSteps;
    Ref<Object> Objectives;
    Ref<Text> ResetTimer;

    void Refresh() override;
    void OnStateActivated() override;
    void OnChildStateEnded(StateBase& childState) override;

    // Claimable now.
    static int ClaimableCount();

    static void Describe(auto& type) {
        StateMainScreenViewBase::Describe(type);
        type.Field("CareerSteps", &ViewRewards::CareerSteps);
        type.Field("Objectives", &ViewRewards::Objectives);
        type.Field("ResetTimer", &ViewRewards::ResetTimer);
    }

private:
    void ShowObjectives();
    void ClaimCareerStep();
    void Claim(DailyObjectiveRewardTrack& objective);
    Routine CountDown();
};

}  // namespace vexa
