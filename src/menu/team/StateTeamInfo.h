#pragma once

#include "core/widgets/LocalizedButton.h"
#include "menu/team/StateTeamViewBase.h"
#include "social/list/UIListScroller.h"

namespace vexa {

class TeamHeader;

// Any team, to be looked at and joined.
class StateTeamInfo : public StateTeamViewBase {
public:
    Ref<TeamHeader> Header;
    Ref<UIListScroller> inspTeamMemberList;
    Ref<LocalizedButton> inspJoinButton;
    Ref<LocalizedButton> inspLeaveButton;  // shown only for the player's own team

    // Chooses the team, before the page opens.
    void Show(const TeamData& team);
    // The team that was chosen last.
    const TeamData& Shown() const { return _cachedTeam; }
    void OnStateActivated() override;
    void EndState() override;
    void OnBackPressed() override {}  // only the page's own button leads back
    void OnJoinTeamButtonClicked();
    void Back() { EndState(); }

    static void Describe(auto& type) {
        StateTeamViewBase::Describe(type);
        type.Field("Header", &StateTeamInfo::Header);
        type.Field("inspTeamMemberList", &StateTeamInfo::inspTeamMemberList);
        type.Field("inspJoinButton", &StateTeamInfo::inspJoinButton);
        type.Field("inspLeaveButton", &StateTeamInfo::inspLeaveButton);
    }

private:
    void Refresh();
    void FetchTeam();

    TeamData _cachedTeam;
    int _visit = 0;  // the number of this visit to the page; answers that an earlier visit has asked for are ignored
};

}  // namespace vexa
