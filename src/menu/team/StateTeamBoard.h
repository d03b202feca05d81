#pragma once

#include "core/widgets/LocalizedButton.h"
#include "core/widgets/ProgressBar.h"
#include "engine/ui/Image.h"
#include "engine/ui/text/Text.h"
#include "menu/team/StateTeamViewBase.h"

namespace engine {
class RecyclingList;
}

namespace vexa {

// The team's board: six tasks on which all members work together, each with a reward. A member who has taken all six
// rewards also gets a crate, and then the next board opens for him. A week has three boards of the same tier. The
// higher the tier, the harder the boards.
class StateTeamBoard : public StateTeamViewBase {
public:
    Ref<RecyclingList> Tasks;
    Ref<Object> DefaultView, LockedView;  // for a player with a team, and without one
    Ref<Object> Header;
    Ref<Object> CompletedPanel;  // for a member who has the crates of all boards
    Ref<Object> WaitNextPanel;   // for a member who came in the middle of the week
    Ref<Image> TierIcon, ChestIcon, CompletedTierIcon, NextTierIcon;
    Ref<Text> TierTitle;  // the number of the board in this week, not the tier
    Ref<Text> TimerLabel;
    Ref<ProgressBar> BoardProgress;
    Ref<LocalizedButton> ClaimButton;

    void OnCreated() override;
    void OnStateActivated() override;
    void OnChildStateEnded(StateBase& childState) override;
    void ClaimBoardReward();
    void OnInfoButtonClick();

    static void Describe(auto& type) {
        using S = StateTeamBoard;
        StateTeamViewBase::Describe(type);
        type.Field("Tasks", &S::Tasks);
        type.Field("DefaultView", &S::DefaultView);
        type.Field("LockedView", &S::LockedView);
        type.Field("Header", &S::Header);
        type.Field("CompletedPanel", &S::CompletedPanel);
        type.Field("WaitNextPanel", &S::WaitNextPanel);
        type.Field("TierIcon", &S::TierIcon);
        type.Field("ChestIcon", &S::ChestIcon);
        type.Field("CompletedTierIcon", &S::CompletedTierIcon);
        type.Field("NextTierIcon", &S::NextTierIcon);
        type.Field("TierTitle", &S::TierTitle);
        type.Field("TimerLabel", &S::TimerLabel);
        type.Field("BoardProgress", &S::BoardProgress);
        type.Field("ClaimButton", &S::ClaimButton);
    }

private:
    void UpdateUI();
    Routine KeepUpToDate();
};

}  // namespace vexa
