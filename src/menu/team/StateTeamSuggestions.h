#pragma once

#include "core/widgets/LocalizedButton.h"
#include "engine/ui/text/Text.h"
#include "menu/team/StateTeamViewBase.h"
#include "social/list/UIListScroller.h"

namespace vexa {

// Teams that would take the player in: first those that have invited him, then the strongest. From here he can also
// create a team of his own.
class StateTeamSuggestions : public StateTeamViewBase {
public:
    Ref<UIListScroller> SuggestedTeamsScroller;
    Ref<Text> Notice;
    Ref<LocalizedButton> LastTeam;  // leads back to the team that was looked at last

    void OnCreated() override;
    void OnStateActivated() override;
    void OnChildStateEnded(StateBase& childState) override;
    void EndState() override;
    void OnCreateTeamClicked();
    void OnTeamViewClicked();  // LastTeam was pressed

    static void Describe(auto& type) {
        StateTeamViewBase::Describe(type);
        type.Field("SuggestedTeamsScroller", &StateTeamSuggestions::SuggestedTeamsScroller);
        type.Field("Notice", &StateTeamSuggestions::Notice);
        type.Field("LastTeam", &StateTeamSuggestions::LastTeam);
    }

private:
    void OfferLastTeam();

    int _visit = 0;  // the number of this visit to the page; answers that an earlier visit has asked for are ignored
};

}  // namespace vexa
