#pragma once

#include "core/widgets/LocalizedButton.h"
#include "engine/ui/Toggle.h"
#include "menu/team/StateTeamViewBase.h"
#include "protocol/TeamRecords.h"

namespace vexa {

class RichTextStringBuilder;
class TeamForm;

// Founds a team, for a fee that is taken once the team exists.
class StateTeamCreation : public StateTeamViewBase {
public:
    Ref<TeamForm> Form;
    Ref<ToggleGroup> AccessLevels;  // their ids are the numbers of TeamAccess
    Ref<LocalizedButton> inspCreateButton;
    Ref<RichTextStringBuilder> inspBuyCoinPrice;  // the fee, with another look when the player can't pay it

    void OnCreated() override;
    void InitializeState(StateBase& mainView) override;
    void OnStateActivated() override;
    void OnCreateButtonClicked();
    void Back() { OnBackPressed(); }

    static void Describe(auto& type) {
        StateTeamViewBase::Describe(type);
        type.Field("Form", &StateTeamCreation::Form);
        type.Field("AccessLevels", &StateTeamCreation::AccessLevels);
        type.Field("inspCreateButton", &StateTeamCreation::inspCreateButton);
        type.Field("inspBuyCoinPrice", &StateTeamCreation::inspBuyCoinPrice);
    }

private:
    void ShowWhetherComplete();
    TeamDTO MakeTeam(const std::string& name) const;
    // Asks the server to found the team. Runs on `view`, so that it goes on when the player leaves this page.
    static Routine Found(Ref<StateTeamCreation> self, Ref<StateTeamView> view, TeamDTO team);

    bool _isFounding = false;  // the server has been asked
};

}  // namespace vexa
