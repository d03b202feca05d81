#pragma once

#include "core/widgets/LocalizedButton.h"
#include "menu/team/StateTeamViewBase.h"

namespace vexa {

class TeamForm;

// The page on which the leader changes the team, and on which every member can leave it.
class StateTeamSettings : public StateTeamViewBase {
public:
    Ref<TeamForm> Form;
    Ref<Object> inspDefaultView, inspLockedView;               // for a player with a team, and without one
    Ref<Object> inspContainerTeamSettings, inspNothingToEdit;  // for the leader, and for other members
    // Each marks a field that was changed.
    Ref<Object> inspTeamNameIndicator, inspTeamDescriptionIndicator, inspTeamEmblemIndicator, inspTeamTrophyIndicator;
    Ref<Text> inspUpdateCost;
    Ref<LocalizedButton> inspUpdateButton, inspKickInactiveButton;

    void OnCreated() override;
    void OnStateActivated() override;
    void OnTeamRenewed() override;
    void OnUpdateButtonClick();
    void OnKickInactiveButtonClick();

    static void Describe(auto& type) {
        using S = StateTeamSettings;
        StateTeamViewBase::Describe(type);
        type.Field("Form", &S::Form);
        type.Field("inspDefaultView", &S::inspDefaultView);
        type.Field("inspLockedView", &S::inspLockedView);
        type.Field("inspContainerTeamSettings", &S::inspContainerTeamSettings);
        type.Field("inspNothingToEdit", &S::inspNothingToEdit);
        type.Field("inspTeamNameIndicator", &S::inspTeamNameIndicator);
        type.Field("inspTeamDescriptionIndicator", &S::inspTeamDescriptionIndicator);
        type.Field("inspTeamEmblemIndicator", &S::inspTeamEmblemIndicator);
        type.Field("inspTeamTrophyIndicator", &S::inspTeamTrophyIndicator);
        type.Field("inspUpdateCost", &S::inspUpdateCost);
        type.Field("inspUpdateButton", &S::inspUpdateButton);
        type.Field("inspKickInactiveButton", &S::inspKickInactiveButton);
    }

private:
    struct Changes {
        bool Name = false, Description = false, Emblem = false, Trophies = false;
        bool Any() const { return Name || Description || Emblem || Trophies; }
        bool IsPaid() const { return Name || Emblem; }
    };
    Changes FindChanges() const;
    void Refresh();
    void ShowChanges();
    void SendUpdate(const std::string& teamName, bool paid);
};

}  // namespace vexa
